// For tests: a temporary folder, with access to its files by name.
#pragma once

#include <gtest/gtest.h>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

class TestFiles : public testing::Test {
protected:
    std::string at(const std::string& name) const { return path::join(folder.path, name); }
    // Creates missing parent folders, so names like "a/b.txt" work. A failed ASSERT leaves only
    // this method, and the test goes on.
    void write(const std::string& name, std::string_view text) const {
        ASSERT_TRUE(createFolders(path::parent(at(name))));
        ASSERT_TRUE(replaceFile(at(name), text));
    }
    // Returns "-" for a file that can't be read, to tell it from an empty one.
    std::string read(const std::string& name) const { return readTextFile(at(name)).valueOr({"-"}); }

    TestFolder folder;
};
