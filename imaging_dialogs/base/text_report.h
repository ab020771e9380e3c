// The content of a window as plain text for the clipboard: titles, and lines with two columns.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

class TextReport {
public:
    void AddTitle(std::string_view title); // between dashes, followed by an empty line
    void AddLine(std::string_view label, std::string_view value);
    void AddControls(HWND dialog, int label, int value); // adds the texts of two controls
    void AddFreeLine() { text += "\r\n"; }
    const std::string& GetText() const { return text; }

private:
    std::string text;
};
