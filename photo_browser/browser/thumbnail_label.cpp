/*
 * Draws a name centred in its place, shortened until it fits. Text is measured with whatever font
 * is selected into the device context, so DrawLabel selects the interface font before it calls
 * ShortenLabel; any other caller has to do the same with its own font. The selection's background
 * and the dotted focus frame are drawn around this step, the first before clipping and the second
 * last.
 */
#include "photo_browser/browser/thumbnail_label.h"

#include "interface/lines_and_frames.h"
#include "photo_browser/base/skin.h"
#include "platform/base/text.h"
#include "platform/classes/device_contexts.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"

namespace {
constexpr size_t longestEnding = 4;

int widthOf(HDC dc, std::string_view text) {
    SIZE size;
    GetTextExtentPoint(dc, text, &size);
    return size.cx;
}

// Sets every second pixel of the outline.
void drawDottedFrame(HDC dc, const RECT& frame, COLORREF color) {
    // RECT excludes its right and bottom edges, so the last pixels of the outline lie one further
    // in.
    const int right = frame.right - 1, bottom = frame.bottom - 1;
    for (int x = frame.left; x <= right; x += 2) {
        SetPixel(dc, x, frame.top, color);
        SetPixel(dc, x, bottom, color);
    }
    const int shift = (frame.width() + frame.height()) % 2;
    for (int y = frame.top; y <= bottom; y += 2) {
        SetPixel(dc, frame.left, y, color);
        if (y + shift <= bottom) SetPixel(dc, right, y + shift, color);
    }
}
} // namespace

std::string ShortenLabel(HDC dc, std::string text, int width) {
    // The comparison is strict: a text exactly as wide as the limit is shortened too.
    if (widthOf(dc, text) < width) return text;
    std::string ending = "...";
    // Takes at most longestEnding steps back from the end of the extension: "jpg" is kept whole
    // and gives "...jpg", while "numbers" gives "...bers". A text without a dot, or with nothing
    // after it, gets the plain "...".
    if (const size_t dot = text.rfind('.'); dot != std::string::npos) {
        const std::string_view extension = std::string_view(text).substr(dot + 1);
        size_t begin = extension.size();
        for (size_t taken = 0; begin > 0 && taken < longestEnding; ++taken)
            begin = previousBorder(extension, begin);
        ending += extension.substr(begin);
    }
    const int room = width - widthOf(dc, ending);
    size_t fits = 0;
    // Only a first estimate for the beginning. The loop below measures beginning and ending joined
    // together and drops characters from the end until the whole is narrower than the limit.
    if (room > 0) GetTextExtentExPoint(dc, text, room, &fits, nullptr, nullptr);
    for (text.resize(fits); !text.empty(); text.resize(previousBorder(text, text.size())))
        if (widthOf(dc, text + ending) < width) return text + ending;
    // Not even one character of the beginning fits. The ending stands alone if it is narrower than
    // the limit, which is what room > 0 says.
    return room > 0 ? ending : std::string();
}

void DrawLabel(HDC dc, const RECT& place, std::string text, const LabelState& state) {
    const bool isSelected = state.selection != Style::Selection::None;
    // Has to happen before the clip is set, because the background reaches one pixel beyond place
    // on the right and at the bottom.
    if (isSelected) // extends to the cell's frame
        Style::row(dc, {place.left, place.top, place.right + 1, place.bottom + 1}, state.selection, 0);
    // Restores the clip, font, colour and alignment on return, so that the caller's device context
    // is unchanged for the next cell.
    const SavedState saved(dc);
    IntersectClipRect(dc, place.left, place.top, place.right, place.bottom);
    SelectObject(dc, GetInterfaceFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextAlign(dc, TA_CENTER);
    SetTextColor(dc, isSelected ? Style::rowText(state.selection) : state.color);
    // With TA_CENTER the x coordinate is the middle of the text. The limit is px(4) less than the
    // place, which leaves about px(2) free on either side.
    TextOut(dc, place.left + place.width() / 2, place.top + px(3),
            ShortenLabel(dc, std::move(text), place.width() - px(4)));
    if (state.focused) drawDottedFrame(dc, grown(place, -1), Style::rowText(state.selection));
}
