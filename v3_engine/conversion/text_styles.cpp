// Converts text styles to those of the drawing library.
#include <fmt/format.h>

#include "common/drawing/files.h"
#include "drawing/objects/character_sets.h"
#include "drawing/objects/style_transport.h"
#include "platform/base/text.h"
#include "v3_engine/conversion/conversion.h"

// Letters with the style's own colour: it is sent as a solid fill, and -1 means no outline.
int32_t V3Conversion::SendFont(const CV3TextStyle& style) {
    CV3Fill fill;
    fill.kind = CV3Fill::solid;
    fill.color = style.color;
    return SendFont(style, SendFill(fill), -1);
}

int32_t V3Conversion::SendFont(const CV3TextStyle& style, int32_t fill, int32_t pen) {
    using Font = tagVNXFONTSTYLEDATA;
    const LOGFONT font = style.GetFont(0);
    const uint32_t flags = (style.IsBold() ? Font::bold : 0u) | (font.lfItalic ? Font::italic : 0u) |
                           (font.lfUnderline ? Font::underline : 0u) | (font.lfStrikeOut ? Font::strikeOut : 0u);
    // Text in the system's default code page takes the user's character set instead of the one
    // stored in the font.
    const int charSet = style.GetCodePage() == CP_ACP ? KmfGetUserDefaultCharSet() : font.lfCharSet;
    // The ids of fill and pen are part of the key, so one font in two colours gives two styles.
    // The word at the start separates these keys from those of paragraphs.
    const std::string key =
        fmt::format("font {} {} {} {} {} {}", font.lfFaceName, flags, style.size, charSet, fill, pen);
    return once(key, [&](int32_t& id) {
        styleTransportFont(&id, &file, target, 0, font.lfFaceName, flags, style.size, charSet, fill, pen);
    });
}

int32_t V3Conversion::SendParagraph(const CV3TextStyle& style, int32_t font) {
    using Paragraph = tagVNXPARAGRAPHSTYLEDATA;
    constexpr std::pair<uint32_t, uint32_t> alignments[] = {{CV3TextStyle::right, Paragraph::right},
                                                            {CV3TextStyle::justified, Paragraph::justified},
                                                            {CV3TextStyle::centered, Paragraph::centred}};
    // Stays left for every alignment that isn't in the table.
    uint32_t alignment = Paragraph::left;
    for (const auto& [own, sent] : alignments)
        if (style.GetAlignment() == own) alignment = sent;
    constexpr float hundredth = 0.01f;
    // From percent to a factor: 120 becomes 1.2.
    const float spacing = style.lineSpacing * hundredth;
    return once(fmt::format("paragraph {} {} {}", alignment, spacing, font),
                [&](int32_t& id) { styleTransportParagraph(&id, &file, target, 0, alignment, spacing, font); });
}

// Doesn't go through `once`, so equal texts are sent each time. The result is -1 if no id is
// given.
int32_t V3Conversion::SendText(std::string_view letters, int32_t paragraph) {
    int32_t id = -1;
    styleTransportText(&id, &file, target, 0, letters, paragraph);
    return id;
}
