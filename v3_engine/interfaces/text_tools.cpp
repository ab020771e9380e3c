#include "v3_engine/interfaces/text_tools.h"

#include <map>

#include "platform/base/text.h"
#include "v3_engine/document/document_data.h"

std::optional<std::string> toBytes(std::string text, CV3TextStyle& style) {
    const auto encoded = [&](const CV3TextStyle& with) -> std::optional<std::string> {
        std::string bytes = fromUtf8(text, with.GetCodePage());
        if (with.ToLetters(bytes) != text) return std::nullopt;
        return bytes;
    };
    if (auto bytes = encoded(style)) return bytes;
    constexpr uint8_t charsets[] = {0, 238, 204, 161, 162, 186}; // western, central, Cyrillic, Greek, Turkish, Baltic
    for (const uint8_t charset : charsets) {
        CV3TextStyle other = style;
        other.font.charset = charset;
        auto bytes = encoded(other);
        if (!bytes) continue;
        style = other;
        return bytes;
    }
    return std::nullopt;
}

void setTextColor(CV3ParaText& text, COLORREF color) {
    CV3TextContent content = text.GetContent();
    std::map<uint32_t, CV3TextStyleUse> colored; // by the old handles
    for (CV3TextChar& character : content.characters) {
        const CV3TextStyle* style = character.GetStyle();
        if (!style) continue;
        CV3TextStyleUse& use = colored[character.style.GetHandle()];
        if (!use.GetHandle()) {
            CV3TextStyle changed = *style;
            changed.color = CV3Color(color);
            use = addTextStyle(text.GetDocument()->GetTextStyles(), changed);
        }
        character.style = use;
    }
    text.SetContent(std::move(content), nullptr);
}
