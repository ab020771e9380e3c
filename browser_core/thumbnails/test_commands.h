// Other programs, whose results tests compare with the library's.
#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

// Returns the output of a shell command.
inline std::string readByOthers(const std::string& command) {
    FILE* pipe = popen((command + " 2>&1").c_str(), "r");
    std::string text;
    for (int byte; (byte = fgetc(pipe)) != EOF;)
        text += char(byte);
    EXPECT_EQ(pclose(pipe), 0) << command << "\n" << text;
    return text;
}
