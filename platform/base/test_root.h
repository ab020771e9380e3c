// Runs tests of commands that might do damage in a root file system of their own. The system and the project are
// read-only there, everything else is a small memory disk that vanishes after the test, and the process runs as a user
// without rights and without a network.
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
constexpr char testRootTwin[] = "/tmp/jail/home"; // the home folder, mounted a second time inside a folder of the user

#pragma GCC visibility push(default)

// Checks what the process can access, without relying on the environment variable.
bool standsInTestRoot();
// Runs this test program again in such a root and returns its exit code; an error if the system doesn't allow it.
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
