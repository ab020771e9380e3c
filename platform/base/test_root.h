// A root of its own for tests of commands that may be wrong. The system and the project can only be read there; all
// else is a little memory that goes with the test. A user without rights and without a network runs there.
//
//     TEST(Commands, ChangeOnlyWhatTheySay) {
//         if (!isInTestRoot()) return; // the test has run there, and this one has its result
//         ...
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "platform/base/result.h"

constexpr char testRootHome[] = "/home/tester";   // empty, the user's own
constexpr char testRootCard[] = "/media/CARD";    // empty too, a disk of its own
constexpr char testRootTwin[] = "/tmp/jail/home"; // the home folder once more, in a folder of the user

#pragma GCC visibility push(default)

// Looks at what can be reached, not at what somebody has said.
bool standsInTestRoot();
// Runs this program there once more and gives its exit code; an error where such a root is forbidden.
Result<int> runInTestRoot(const std::string& argument);

#pragma GCC visibility pop

inline bool isInTestRoot() {
    if (standsInTestRoot()) return true;
    const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
    const auto exitCode = runInTestRoot(std::string("--gtest_filter=") + test.test_suite_name() + "." + test.name());
    if (exitCode)
        EXPECT_EQ(*exitCode, 0) << "in a root of its own";
    else
        [&] { GTEST_SKIP() << exitCode.error().text; }();
    return false;
}
