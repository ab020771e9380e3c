// Other programs, as witnesses.
#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

// What a command of the shell says.
inline std::string readByOthers(const std::string& command) {
    FILE* pipe = popen((command + " 2>&1").c_str(), "r");
    std::string text;
    for (int byte; (byte = fgetc(pipe)) != EOF;)
        text += char(byte);
    EXPECT_EQ(pclose(pipe), 0) << command << "\n" << text;
    return text;
}
