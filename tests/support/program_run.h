// Runs the game program as a player's command line does.
#pragma once

#include <cstdlib>
#include <string>
#include <sys/wait.h>

#include "common/files.h"
#include "tests/support/temporary_folder.h"

namespace support {

struct ProgramRun {
    int status = -1;  // -1 = it did not end by itself.
    std::string output, errors;
};

// `settings` are environment variables as a shell takes them: "A=1 B=2".
inline ProgramRun RunKorvane(const std::string& arguments, const std::string& settings = "") {
    const TemporaryFolder folder;
    const std::string output = folder / "output", errors = folder / "errors";
    const std::string command =
        settings + " '" KORVANE_PROGRAM "' " + arguments + " >'" + output + "' 2>'" + errors + "'";
    const int result = std::system(command.c_str());
    return {WIFEXITED(result) ? WEXITSTATUS(result) : -1, ostrel::ReadTextFile(output).value_or(""),
            ostrel::ReadTextFile(errors).value_or("")};
}

}  // namespace support
