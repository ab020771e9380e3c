// Builds the pages with a template's options from its "controls.xml".
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "photo_browser/publishing/option_page.h"
#include "photo_browser/publishing/template_params.h"

struct OptionPageEntry {
    std::string label;
    int depth = 0; // nested pages follow the page that contains them, with a depth larger by 1
    std::unique_ptr<COptionPage> page;
};

// Returns the pages in the order of the text, as hidden children of `host`. Empty if the text can't be read. The
// controls refer to `values`, so the pages must be destroyed first.
std::vector<OptionPageEntry> LoadControlsXml(const std::string& text, HWND host, CTemplateParams& values,
                                             const std::function<void()>& changed);

// "#FF8000" is a colour and returned with red in the low byte, "0x20" is hexadecimal, everything else decimal.
int ParseColorOrNumber(const std::string& text);
// Converts a template's number format for use in fields. Returns `otherwise` if it isn't a text with a single
// conversion of a floating-point number.
std::string SafeNumberFormat(const std::string& format, const std::string& otherwise);
