#include "port/window/screen/crt_geometry.h"

#include <cstdlib>
#include <gtest/gtest.h>

#include "tests/support/temporary_folder.h"

namespace ostrel::sdl {
namespace {

TEST(CrtGeometryFile, HoldsThreeStepsEitherWay) {
    struct Case {
        const char* text;
        CrtGeometry geometry;
    };
    for (const Case& c : {Case{"", {}}, Case{"width=12\ndown = -15\n", {10, 0, -10}},
                          Case{"# a comment\n\n  across = 3 \r\nheight = 4\n", {0, 3, 0}},
                          Case{"widths = 5\nwidth = 1\nwidth = 2", {2, 0, 0}},
                          Case{"width = x\nacross\ndown = 99999999999999", {0, 0, 10}}}) {
        EXPECT_EQ(ReadCrtGeometry(c.text), c.geometry) << c.text;
    }
}

TEST(CrtGeometryFile, IsReadAsItWasWritten) {
    const support::TemporaryFolder folder;
    for (const char* home : {"XDG_DATA_HOME", "HOME"}) {
        setenv(home, folder.path.c_str(), 1);
    }
    EXPECT_EQ(LoadCrtGeometry(), CrtGeometry());
    const CrtGeometry chosen = {-10, 0, 7};
    SaveCrtGeometry(chosen);
    EXPECT_EQ(LoadCrtGeometry(), chosen);
}

}  // namespace
}  // namespace ostrel::sdl
