// Lists of keywords that programs hand around without sharing a string class. A set keeps each keyword once, without
// regard to case, in the order of adding. One thread at a time may use a set. 0 is no set and no position.
#pragma once

#include <cstdint>

#pragma GCC visibility push(default)

extern "C" {
int KblCreateKeywordSet();
int KblDeleteKeywordSet(int& set); // clears the caller's handle
int KblAddKeyword(int set, const char* keyword);
int KblRemoveKeyword(int set, const char* keyword);
int KblClearKeywordSet(int set);
unsigned long KblGetKeywordCount(int set);
// A position stays valid until its keyword is removed.
unsigned long KblGetKeywordPos(int set, const char* keyword);
unsigned long KblGetFirstKeywordPos(int set);
unsigned long KblGetNextKeywordPos(int set, unsigned long position);
const char* KblGetKeywordAtPos(int set, unsigned long position); // the set's own text
}

#pragma GCC visibility pop
