#pragma once

#include <optional>

#include "port/core/options.h"

namespace port {

// Reads the whole command line from left to right. A value means that the program ends now, with
// that exit status.
std::optional<int> ReadCommandLine(int argc, char** argv, Options& options);

void PrintUsage(const char* program);

}  // namespace port
