// Output of other programs about the files that tests have written.
#pragma once

#include <cstdio>
#include <string>

inline std::string outputOf(const std::string& command) {
    std::string text;
    std::FILE* pipe = popen(command.c_str(), "r");
    char part[4096];
    while (pipe && std::fgets(part, sizeof part, pipe))
        text += part;
    if (pipe) pclose(pipe);
    return text;
}
