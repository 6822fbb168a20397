#include "port/disc/disc_files.h"

#include <gtest/gtest.h>

#include "common/files.h"
#include "tests/support/disc_writer.h"

namespace {

using Bytes = std::vector<uint8_t>;

TEST(DiscFiles, FindsFilesByBareName) {
    const ostrel::TemporaryFile iso("disc-files-", ".iso");
    const support::Disc disc{support::PlainBootArea(),
                             {{"ZERO.BIN", Bytes(5000, 7)}, {"DATA/BACK/SELECT.BIN", Bytes(10, 3)}},
                             {}};
    ASSERT_TRUE(support::WriteIso(disc, iso.Path()));

    port::DiscFiles files;
    ASSERT_TRUE(files.Open(iso.Path()));
    Bytes bytes;
    ASSERT_TRUE(files.ReadFirstFile(bytes));
    EXPECT_EQ(bytes, Bytes(5000, 7));
    ASSERT_TRUE(files.Read("select.bin", bytes));
    EXPECT_EQ(bytes, Bytes(10, 3));
}

}  // namespace
