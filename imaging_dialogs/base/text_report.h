// What a window shows, as plain text to paste elsewhere: titles, and lines of two columns.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

class TextReport {
public:
    void AddTitle(std::string_view title); // between dashes, with a free line below
    void AddLine(std::string_view label, std::string_view value);
    void AddControls(HWND dialog, int label, int value); // what they show
    void AddFreeLine() { text += "\r\n"; }
    const std::string& GetText() const { return text; }

private:
    std::string text;
};
