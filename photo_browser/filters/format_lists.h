// Combo boxes whose entries stand for codes.
#pragma once

#include <vector>

#include "platform/base/types.h"

struct CodeEntry {
    UINT text;
    int code;
};

// Chooses the code that is wanted, else the other one, else the first, and gives it. Without entries the list is
// disabled, and the wish stays.
int FillCodes(HWND list, const std::vector<CodeEntry>& entries, int wanted, int otherwise = -1);
int ChosenCode(HWND list, int missing);
