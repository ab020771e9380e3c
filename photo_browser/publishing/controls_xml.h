// Builds the pages of a template's options from its "controls.xml".
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "photo_browser/publishing/option_page.h"
#include "photo_browser/publishing/template_params.h"

struct OptionPageEntry {
    std::string label;
    int depth = 0; // a page within another one stands behind it, one deeper
    std::unique_ptr<COptionPage> page;
};

// In the order of the text, hidden, as children of the host. None when the text can't be read. Their values belong to
// the store, so the pages must go first.
std::vector<OptionPageEntry> LoadControlsXml(const std::string& text, HWND host, CTemplateParams& values,
                                             const std::function<void()>& changed);

// "#FF8000" is a colour with red in the low byte, "0x20" hexadecimal, the rest decimal.
int ParseColorOrNumber(const std::string& text);
// A template's format for numbers as fields take it. It must be a text with one conversion of a floating number.
std::string SafeNumberFormat(const std::string& format, const std::string& otherwise);
