/*
 * Prints developers' messages with an explicit length, because a string_view needn't end with a
 * null character.
 */
#include "platform/base/debug.h"

#include <cstdio>
#include <cstdlib>

void OutputDebugString(std::string_view text) {
    if (std::getenv("SUITE_DEBUG")) std::fprintf(stderr, "%.*s\n", int(text.size()), text.data());
}
