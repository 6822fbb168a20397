#pragma once

#include <functional>
#include <optional>

#include "port/core/options.h"

namespace port {

// Takes an option that isn't the port's own, with its arguments, which moves `index` on. False when
// it doesn't know the option either.
using OtherOptions = std::function<bool(int argc, char** argv, int& index)>;

// Reads the whole command line from left to right. A value means that the program ends now, with
// that exit status.
std::optional<int> ReadCommandLine(int argc, char** argv, Options& options,
                                   const OtherOptions& others = {});

void PrintUsage(const char* program);

}  // namespace port
