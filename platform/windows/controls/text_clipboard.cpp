/*
 * Passes plain text to and from the host's clipboard as unconverted bytes. Both directions use the
 * same list of format names.
 */
#include "platform/windows/controls/text_clipboard.h"

#include <algorithm>
#include <iterator>

#include "platform/windows/host.h"

namespace {
// We write the first format; other programs also offer the older ones.
const char* const textFormats[] = {"text/plain;charset=utf-8", "UTF8_STRING", "text/plain", "STRING", "TEXT"};

struct TextData : HostData {
    std::string text;
    std::vector<std::string> formats() const override { return {std::begin(textFormats), std::end(textFormats)}; }
    // The same bytes are delivered whichever format is requested.
    std::vector<uint8_t> data(const std::string&) const override { return {text.begin(), text.end()}; }
};
} // namespace

std::string clipboardText() {
    auto data = host().clipboard();
    if (!data) return {};
    auto offered = data->formats();
    // The order of our list decides, not that of the offer.
    for (const char* format : textFormats) {
        if (std::find(offered.begin(), offered.end(), format) == offered.end()) continue;
        auto bytes = data->data(format);
        return {bytes.begin(), bytes.end()};
    }
    return {};
}

void setClipboardText(const std::string& text) {
    // Shared ownership lets the host keep the text after this function has returned.
    auto data = std::make_shared<TextData>();
    data->text = text;
    host().setClipboard(std::move(data));
}
