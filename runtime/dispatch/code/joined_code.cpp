#include "runtime/dispatch/code/joined_code.h"

#include <cstdio>
#include <dlfcn.h>
#include <fstream>
#include <string>
#include <string_view>

#include "common/background.h"
#include "runtime/dispatch/dispatcher_state.h"
#include "runtime/translated_run.h"

namespace trevask {

extern const char g_codeMark[];  // Written by the build.

namespace {

// What the libraries call has to be in the program, even where nothing else calls it.
[[gnu::used]] constexpr auto* kNeeded = &ReadElsewhere<uint8_t>;

// The mark stands at the very end, so that a library with it is whole. No other is opened: the
// system would read behind the end of one that was cut short.
bool HasOurMark(const std::filesystem::path& library) {
    std::string mark(std::string_view(g_codeMark).size(), '\0');
    std::ifstream file(library, std::ios::binary);
    file.seekg(-static_cast<std::streamoff>(mark.size()), std::ios::end);
    file.read(mark.data(), static_cast<std::streamsize>(mark.size()));
    return file.good() && mark == g_codeMark;
}

std::optional<std::span<const BlockTable>> Open(const std::filesystem::path& library) {
    if (!HasOurMark(library)) {
        std::fprintf(stderr,
                     "trevask: the translated code in %s is damaged or of another release\n",
                     library.c_str());
        return std::nullopt;
    }
    void* const code = dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL);
    // The names of g_blockTables and g_blockTableCount as the compiler writes them.
    void* const tables = code ? dlsym(code, "_ZN7trevask13g_blockTablesE") : nullptr;
    void* const count = code ? dlsym(code, "_ZN7trevask17g_blockTableCountE") : nullptr;
    if (!tables || !count) {
        std::fprintf(stderr, "trevask: cannot use translated code: %s\n", dlerror());
        return std::nullopt;
    }
    return std::span(static_cast<const BlockTable*>(tables), *static_cast<const uint64_t*>(count));
}

}  // namespace

JoiningCode::JoiningCode(const std::filesystem::path& library)
    : opened(ostrel::InBackground([library] { return Open(library); })) {}

bool JoiningCode::GoOn() {
    constexpr size_t kPlacesInAFrame = 200;
    if (!intake && !ostrel::IsReady(opened)) return false;
    return TakeIn(kPlacesInAFrame);
}

void JoiningCode::Finish() { TakeIn(SIZE_MAX); }

bool JoiningCode::TakeIn(size_t places) {
    if (!intake) {
        const Code code = opened.get();
        isRefused = !code;
        intake.emplace(code.value_or(std::span<const BlockTable>()));
    }
    return intake->TakeIn(*g_dispatcher, places);
}

}  // namespace trevask
