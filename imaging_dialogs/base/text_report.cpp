/*
 * Builds the report in one string, padding titles and labels to fixed widths.
 */
#include "imaging_dialogs/base/text_report.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
constexpr size_t lineWidth = 80, labelWidth = 24;

std::string filled(std::string text, size_t width, char with) {
    // min() keeps the unsigned difference from wrapping: a label of 30 characters in 24 columns
    // gets 0 fill characters, not a huge number.
    return text.append(width - std::min(width, codePointCount(text)), with);
}
} // namespace

void TextReport::AddTitle(std::string_view title) {
    text += filled("---- " + std::string(title) + " ", lineWidth, '-') + "\r\n\r\n";
}

void TextReport::AddLine(std::string_view label, std::string_view value) {
    text += filled(std::string(label), labelWidth, ' ').append("\t").append(value) + "\r\n";
}

void TextReport::AddControls(HWND dialog, int label, int value) {
    std::string name = GetDlgItemText(dialog, label);
    // Drops the `&` that marks the access key.
    if (const size_t mark = name.find('&'); mark != name.npos) name.erase(mark, 1);
    AddLine(name, GetDlgItemText(dialog, value));
}
