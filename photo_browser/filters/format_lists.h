// Combo boxes whose entries have codes.
#pragma once

#include <vector>

#include "platform/base/types.h"

struct CodeEntry {
    UINT text;
    int code;
};

// Fills the list and selects the entry `wanted`, else `otherwise`, else the first one. Returns its code. Without
// entries the list is disabled, and `wanted` is returned.
int FillCodes(HWND list, const std::vector<CodeEntry>& entries, int wanted, int otherwise = -1);
int ChosenCode(HWND list, int missing);
