#include "runtime/host_slots.h"

#include <utility>

namespace trevask {
namespace {

DiscFileReader g_discFileReader;
DiscFileReader g_extraDiscFileReader;
DiscFileLister g_discFileLister;
DiscSectorReader g_discSectorReader;
PadReader g_padReader;

}  // namespace

void SetDiscFileReader(DiscFileReader reader) { g_discFileReader = std::move(reader); }
void SetExtraDiscFileReader(DiscFileReader reader) { g_extraDiscFileReader = std::move(reader); }
void SetDiscFileLister(DiscFileLister lister) { g_discFileLister = std::move(lister); }
void SetDiscSectorReader(DiscSectorReader reader) { g_discSectorReader = std::move(reader); }
void SetPadReader(PadReader reader) { g_padReader = std::move(reader); }

bool ReadDiscFile(const std::string& name, std::vector<uint8_t>& out) {
    return g_discFileReader && g_discFileReader(name, out);
}

bool ReadExtraDiscFile(const std::string& name, std::vector<uint8_t>& out) {
    return g_extraDiscFileReader && g_extraDiscFileReader(name, out);
}

std::vector<std::string> DiscFileNames(bool extra) {
    return g_discFileLister ? g_discFileLister(extra) : std::vector<std::string>();
}

bool ReadDiscSector(uint32_t sector, uint8_t* buffer) {
    return g_discSectorReader && g_discSectorReader(sector, buffer);
}

uint16_t ReadPad(int port) { return g_padReader ? g_padReader(port) : 0; }

}  // namespace trevask
