// disc-code DISC: prints the folder that the game program looks for the disc's translated code in,
// and this release, for tools/translate. The folder is empty where the system has no place for it.
// Where there is no such disc, nothing but the reason.
#include <cstdio>

#include "common/version.h"
#include "port/disc/code_folder.h"
#include "port/disc/disc_files.h"

int main(int argc, char** argv) {
    port::DiscFiles disc;
    if (argc != 2 || !disc.Open(argv[1])) {
        std::fprintf(stderr, "Cannot read '%s' as a Saturn disc image\n", argc > 1 ? argv[1] : "");
        return 1;
    }
    std::printf("%s\n%s\n", port::CodeFolder(disc).c_str(), ostrel::kVersion);
    return 0;
}
