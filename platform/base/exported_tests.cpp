/*
 * Tests that exported() passes on a result or gives the failure value, and that each exception
 * leaves one line in stderr naming its function.
 */
#include "platform/base/exported.h"

#include <cstdlib>
#include <stdexcept>

#include <gtest/gtest.h>

namespace {
int countPages(bool isSound) {
    return exported([&] { return isSound ? 3 : throw std::out_of_range("no such page"); }, -1);
}
// A thrown int has no what(), so the test checks only how this note begins.
void closePage() {
    exported([] { throw 7; });
}
} // namespace

TEST(Exported, failuresAreNotedWithTheirFunction) {
    setenv("SUITE_DEBUG", "1", true);
    testing::internal::CaptureStderr();
    EXPECT_EQ(countPages(true), 3);
    EXPECT_EQ(countPages(false), -1);
    closePage();
    const std::string notes = testing::internal::GetCapturedStderr();
    unsetenv("SUITE_DEBUG");
    EXPECT_NE(notes.find("countPages(bool) failed: no such page\n"), std::string::npos) << notes;
    EXPECT_NE(notes.find("closePage() failed: "), std::string::npos) << notes;
    // Three calls, two notes: the successful one adds none.
    EXPECT_EQ(std::ranges::count(notes, '\n'), 2) << notes;
}
