#include "platform/base/debug.h"

#include <cstdio>
#include <cstdlib>

void OutputDebugString(std::string_view text) {
    static const bool wanted = std::getenv("SUITE_DEBUG") != nullptr;
    if (wanted) std::fprintf(stderr, "%.*s\n", int(text.size()), text.data());
}
