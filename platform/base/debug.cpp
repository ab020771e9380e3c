#include "platform/base/debug.h"

#include <cstdio>
#include <cstdlib>

void OutputDebugString(std::string_view text) {
    static const bool wanted = std::getenv("SUITE_DEBUG") != nullptr;
    if (wanted) std::fprintf(stderr, "%.*s\n", int(text.size()), text.data());
}

std::string formatMessage(std::string_view text, const std::vector<std::string>& values) {
    std::string result;
    for (size_t at = 0; at < text.size(); ++at) {
        char next = text[at] == '%' && at + 1 < text.size() ? text[at + 1] : '\0';
        if (next == '%') {
            result += '%';
            ++at;
        } else if (next >= '1' && next <= '9' && size_t(next - '1') < values.size()) {
            result += values[size_t(next - '1')];
            ++at;
        } else {
            result += text[at];
        }
    }
    return result;
}
