// A temporary folder that is deleted at the end of a test.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

#include "platform/base/places.h"

struct TestFolder {
    TestFolder()
        : path(tempPath() + "suite-XXXXXX") {
        if (!mkdtemp(path.data())) std::abort();
    }
    ~TestFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
    }
    TestFolder(const TestFolder&) = delete;
    TestFolder& operator=(const TestFolder&) = delete;
    std::string path;
};
