/*
 * Measures the letters of a font once and shares the result between texts and threads.
 * CV3FontMetrics::Of looks for the font in a common table and calls `measure` if it is missing.
 */
#include "v3_engine/document/text_metrics.h"

#include <map>
#include <mutex>
#include <new>

#include "platform/base/text.h"
#include "platform/graphics/gdi.h"

CV3MeasuringFont::CV3MeasuringFont(const CV3TextStyle& style, LONG height)
    : dc(CreateCompatibleDC(nullptr))
    , font(CreateFontIndirect(style.GetFont(height))) {
    if (!dc) throw std::bad_alloc();
    SelectObject(dc, font);
}
CV3MeasuringFont::~CV3MeasuringFont() {
    // The context goes first, because GDI can't properly delete a font that is still selected into
    // one.
    DeleteDC(dc);
    DeleteObject(font);
}

namespace {
std::shared_ptr<const CV3FontMetrics> measure(const CV3TextStyle& style) {
    const CV3MeasuringFont font(style, CV3FontMetrics::measuringHeight);
    TEXTMETRIC text;
    GetTextMetrics(font.GetDC(), &text);
    const auto metrics = std::make_shared<CV3FontMetrics>();
    metrics->height = text.tmHeight;
    metrics->descent = text.tmDescent;
    for (size_t byte = 0; byte < metrics->widths.size(); ++byte) {
        // What a byte means depends on the style's character set, so it is converted to a letter
        // before it is measured.
        const std::string letter = style.ToLetters(std::string(1, char(byte)));
        size_t at = 0;
        char32_t code = nextCodePoint(letter, at);
        if (code < ' ' || code == 0xFFFD) code = ' '; // the byte stands for no letter
        ABC width;
        GetCharABCWidths(font.GetDC(), code, code, &width);
        metrics->widths[byte] = {width.abcA, int32_t(width.abcB), width.abcC};
    }
    return metrics;
}
} // namespace

std::shared_ptr<const CV3FontMetrics> CV3FontMetrics::Of(const CV3TextStyle& style) {
    using Key = std::tuple<std::string, LONG, bool, UINT>;
    static std::mutex lock;
    static std::map<Key, std::shared_ptr<const CV3FontMetrics>> known;
    constexpr size_t most = 200; // number of fonts, of all drawings that were opened
    const Key key(style.fontName, style.font.weight, style.font.italic != 0, style.GetCodePage());
    // Held while measuring too, so threads that ask for the same new font don't measure it twice.
    const std::lock_guard guard(lock);
    if (const auto found = known.find(key); found != known.end()) return found->second;
    // Callers that still hold metrics keep them alive through their shared pointers.
    if (known.size() >= most) known.clear();
    // The right side is evaluated first, so an exception in `measure` leaves no null entry behind.
    return known[key] = measure(style);
}
