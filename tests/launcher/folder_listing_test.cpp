#include "launcher/core/folder_listing.h"

#include <gtest/gtest.h>

#include "common/files.h"
#include "tests/support/temporary_folder.h"

namespace {

using launcher::FolderEntry;

TEST(FolderListing, ShowsFoldersAndWhatThePatternNames) {
    const support::TemporaryFolder folder;
    for (const char* const name : {"Game.CHD", "game.cue", "b.iso", "notes.txt", ".hidden.chd",
                                   "README", "chd", "Discs/a.iso"}) {
        std::filesystem::create_directories((folder / name).parent_path());
        ASSERT_TRUE(ostrel::ReplaceFile(folder / name, std::string_view("x")));
    }
    std::filesystem::create_directory(folder / "backup");
    std::filesystem::create_directory_symlink(folder / "Discs", folder / "Link");
    std::filesystem::create_symlink(folder / "nowhere", folder / "gone.chd");

    const std::vector<FolderEntry> discs = {
        {"backup", true},    {"Discs", true},     {"Link", true},     {"b.iso", false},
        {"Game.CHD", false}, {"game.cue", false}, {"gone.chd", false}};
    EXPECT_EQ(discs, launcher::list_folder(folder / "", "CHD;cue;iso"));
    EXPECT_EQ(10u, launcher::list_folder(folder / "", "chd;*").size());
    EXPECT_EQ(0u, launcher::list_folder(folder / "nowhere", "*").size());
}

TEST(FolderListing, NamesEachFolderInOneWay) {
    EXPECT_EQ("/a/b", launcher::plain_folder("/a//c/../b/"));
    EXPECT_EQ("/", launcher::plain_folder("/"));
}

}  // namespace
