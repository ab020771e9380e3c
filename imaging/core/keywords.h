// Sets of keywords as handles, for programs that can't exchange C++ strings. A set contains each keyword once, ignoring
// case, in the order of insertion. A set may be used by one thread at a time. Handle and position 0 mean none.
#pragma once

#include <cstdint>

#pragma GCC visibility push(default)

extern "C" {
int KblCreateKeywordSet();
int KblDeleteKeywordSet(int& set); // also sets the caller's handle to 0
int KblAddKeyword(int set, const char* keyword);
int KblRemoveKeyword(int set, const char* keyword);
int KblClearKeywordSet(int set);
unsigned long KblGetKeywordCount(int set);
// A position is valid until its keyword is removed.
unsigned long KblGetKeywordPos(int set, const char* keyword);
unsigned long KblGetFirstKeywordPos(int set);
unsigned long KblGetNextKeywordPos(int set, unsigned long position);
const char* KblGetKeywordAtPos(int set, unsigned long position); // the text belongs to the set
}

#pragma GCC visibility pop
