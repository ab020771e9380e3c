/*
 * Paints the elements of the interface from a few primitives: rounded shapes, solid rectangles,
 * icons and single lines of text. Each element maps its state to theme colours by a fixed
 * priority, usually with disabled first, and then draws from the outside to the inside, so later
 * shapes cover the middle of earlier ones. Nothing is remembered between calls. Where fonts, pens
 * or text settings of the device context are changed, they are put back before returning.
 */
#include "platform/windows/style.h"

#include <algorithm>

#include "Platform_pictures_ids.h"
#include "look_tokens.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"

namespace {
int radius() { return px(look::lineRadius); }
} // namespace

void Style::arrow(HDC dc, const RECT& area, Arrow direction, COLORREF color) {
    // Indexed by the value of Arrow, so the order must match that enum: Down, Up, Left, Right.
    constexpr UINT signs[] = {Platform_ids::ArrowDown, Platform_ids::ArrowUp, Platform_ids::ArrowLeft,
                              Platform_ids::ArrowRight};
    UINT sign = signs[int(direction)];
    SIZE size = iconSize(sign);
    icon(dc, area.left + (area.width() - size.cx) / 2, area.top + (area.height() - size.cy) / 2, sign, color);
}

// ---- buttons and fields -----------------------------------------------------------------------------------------

void Style::button(HDC dc, const RECT& rect, const LookState& state) {
    const Theme& colors = theme();
    // Disabled wins over the default button, and that wins over the normal look; buttonText() uses
    // the same order, so text and ground fit together.
    if (state.disabled) {
        frameRounded(dc, rect, radius(), colors[Color::ButtonShadow], colors[Color::ButtonDisabled]);
    } else if (state.isDefault) {
        // A pressed default button goes back to the plain accent, which sets it apart from the hot
        // one.
        Color ground = state.hot && !state.pressed ? Color::AccentHot : Color::Highlight;
        fillRounded(dc, rect, radius(), colors[ground]);
        // The ring lies inside the edge. Its radius shrinks by the same distance, which keeps the
        // corners parallel.
        if (state.focused)
            frameRounded(dc, grown(rect, -px(look::lineFocus)), radius() - px(look::lineFocus),
                         colors[Color::HighlightText], colors[ground]);
    } else {
        Color ground = state.pressed ? Color::ButtonPressed : state.hot ? Color::ButtonHot : Color::Button;
        frameRounded(dc, rect, radius(), colors[state.focused ? Color::Highlight : Color::ButtonBorder],
                     colors[ground]);
        // The frame above is already in the highlight colour; a second one directly inside it
        // doubles the line without changing the outer size.
        if (state.focused)
            frameRounded(dc, grown(rect, -px(1)), radius() - px(1), colors[Color::Highlight], colors[ground]);
    }
}

COLORREF Style::buttonText(const LookState& state) {
    return themeColor(state.disabled    ? Color::TextDisabled
                      : state.isDefault ? Color::HighlightText
                                        : Color::ButtonText);
}

void Style::field(HDC dc, const RECT& rect, const LookState& state) {
    // One line colour has to show several states: an error hides the focus, and a disabled field
    // shows neither.
    Color line = state.disabled  ? Color::ButtonShadow
                 : state.error   ? Color::Error
                 : state.focused ? Color::Highlight
                                 : Color::FieldBorder;
    frameRounded(dc, rect, radius(), themeColor(line), themeColor(state.disabled ? Color::Face : Color::Field));
}

COLORREF Style::fieldText(const LookState& state) {
    return themeColor(state.disabled ? Color::TextDisabled : Color::WindowText);
}

// An empty box is a frame on a light or pressed ground; On and Mixed fill the box with the accent
// and put a sign on it.
void Style::checkMark(HDC dc, int x, int y, MarkState mark, const LookState& state, int size) {
    const Theme& colors = theme();
    if (!size) size = px(look::check);
    RECT box{x, y, x + size, y + size};
    if (mark == MarkState::Off) {
        Color line = state.disabled  ? Color::ButtonShadow
                     : state.focused ? Color::Highlight
                     : state.hot     ? Color::ButtonText
                                     : Color::CheckBorder;
        frameRounded(dc, box, radius(), colors[line], colors[state.pressed ? Color::ButtonPressed : Color::Field]);
        return;
    }
    Color ground = state.disabled ? Color::ButtonBorder : state.hot ? Color::AccentHot : Color::Highlight;
    fillRounded(dc, box, radius(), colors[ground]);
    // Fills the box a second time with a contrasting line, since the accent ground alone would not
    // show the focus.
    if (state.focused) frameRounded(dc, box, radius(), colors[Color::ButtonText], colors[ground]);
    if (mark == MarkState::On) {
        icon(dc, x + px(1), y + px(1), Platform_ids::CheckSign, colors[Color::HighlightText]);
    } else {
        // The sign for Mixed is a bar through the middle. For a box of 14 pixels at y = 0 and
        // unscaled lengths, it covers rows 6 and 7 and columns 4 to 9.
        int middle = y + size / 2;
        FillSolidRect(dc, {x + px(4), middle - px(1), x + size - px(4), middle + px(1)}, colors[Color::HighlightText]);
    }
}

void Style::radioMark(HDC dc, int x, int y, bool on, const LookState& state) {
    const Theme& colors = theme();
    int size = px(look::check);
    RECT box{x, y, x + size, y + size};
    if (on) {
        Color ground = state.disabled ? Color::ButtonBorder : state.hot ? Color::AccentHot : Color::Highlight;
        // Rings are made of stacked discs: the larger one is drawn first and stays visible as a
        // border around the smaller one. The dot is inset by 4 on each side, so a mark of 14
        // pixels has a dot of 6 when unscaled.
        fillCircle(dc, box, colors[state.focused ? Color::ButtonText : ground]);
        if (state.focused) fillCircle(dc, grown(box, -px(1)), colors[ground]);
        fillCircle(dc, grown(box, -px(4)), colors[Color::HighlightText]);
        return;
    }
    Color line = state.disabled  ? Color::ButtonShadow
                 : state.focused ? Color::Highlight
                 : state.hot     ? Color::ButtonText
                                 : Color::CheckBorder;
    // The same trick for the empty mark: a disc in the line colour, then the ground one pixel
    // further in.
    fillCircle(dc, box, colors[line]);
    fillCircle(dc, grown(box, -px(1)), colors[state.pressed ? Color::ButtonPressed : Color::Field]);
}

// ---- sliders, bars, tabs ----------------------------------------------------------------------------------------

void Style::slider(HDC dc, const RECT& track, const RECT& thumb, const LookState& state) {
    const Theme& colors = theme();
    fillRounded(dc, track, px(1), colors[state.disabled ? Color::ButtonShadow : Color::SliderTrack]);
    Color color = state.disabled ? Color::SliderTrack : state.focused ? Color::Highlight : Color::SliderThumb;
    fillRounded(dc, thumb, px(2), colors[color]);
    // Covers the middle of the highlighted thumb again, which leaves a focus ring of
    // lineSelection.
    if (state.focused && !state.disabled)
        fillRounded(dc, grown(thumb, -px(look::lineSelection)), 1, colors[Color::SliderThumb]);
}

void Style::progress(HDC dc, const RECT& rect, int filled) {
    fillRounded(dc, rect, px(look::lineRadiusBar), themeColor(Color::ProgressGround));
    if (filled <= 0) return;
    RECT done = rect;
    // At least two radii wide, so that both round ends fit even for a tiny value, but never beyond
    // the bar. With a radius of 3, filled = 1 is drawn 6 pixels wide.
    done.right = std::min(rect.right, rect.left + std::max(filled, 2 * px(look::lineRadiusBar)));
    fillRounded(dc, done, px(look::lineRadiusBar), themeColor(Color::Highlight));
}

void Style::scrollThumb(HDC dc, const RECT& bar, const RECT& thumb, bool vertical, bool hot) {
    // The ground is painted even without a thumb, so an old thumb disappears when the content
    // fits.
    FillSolidRect(dc, bar, themeColor(Color::Window));
    if (thumb.empty()) return;
    RECT shape = thumb;
    int width = px(look::scrollThumb);
    // The thumb comes in over the whole width of the bar and is narrowed across its direction
    // only; its start and end along the bar stay. In a bar of 12 pixels, a width of 6 starts at 3.
    if (vertical) {
        shape.left = bar.left + (bar.width() - width) / 2;
        shape.right = shape.left + width;
    } else {
        shape.top = bar.top + (bar.height() - width) / 2;
        shape.bottom = shape.top + width;
    }
    // Half of the width as radius makes the ends semicircles.
    fillRounded(dc, shape, width / 2, themeColor(hot ? Color::ScrollThumbHot : Color::ScrollThumb));
}

void Style::tab(HDC dc, const RECT& rect, const RECT& textArea, std::string_view caption, bool open,
                const LookState& state) {
    Color color = state.disabled ? Color::TextDisabled : open || state.hot ? Color::ButtonText : Color::TextQuiet;
    text(dc, textArea, caption, themeColor(color), DT_CENTER);
    // The mark of the open tab runs along the whole tab, including the part beside textArea.
    if (open)
        FillSolidRect(dc, {rect.left, rect.bottom - px(look::lineSelection), rect.right, rect.bottom},
                      themeColor(Color::Highlight));
}

void Style::frame(HDC dc, const RECT& rect, COLORREF color) {
    int width = px(look::lineWidth);
    FillSolidRect(dc, {rect.left, rect.top, rect.right, rect.top + width}, color);
    FillSolidRect(dc, {rect.left, rect.bottom - width, rect.right, rect.bottom}, color);
    // The sides leave out the rows of the upper and lower lines, so no pixel is painted twice.
    FillSolidRect(dc, {rect.left, rect.top + width, rect.left + width, rect.bottom - width}, color);
    FillSolidRect(dc, {rect.right - width, rect.top + width, rect.right, rect.bottom - width}, color);
}

void Style::edge(HDC dc, const RECT& rect, bool raised) {
    COLORREF above = themeColor(raised ? Color::ButtonHighlight : Color::ButtonShadow);
    COLORREF below = themeColor(raised ? Color::ButtonShadow : Color::ButtonHighlight);
    int width = px(look::lineWidth);
    FillSolidRect(dc, {rect.left, rect.top, rect.right, rect.top + width}, above);
    FillSolidRect(dc, {rect.left, rect.top, rect.left + width, rect.bottom}, above);
    // Drawn after the upper and left lines, so the lower left and upper right corners take the
    // colour of this pair.
    FillSolidRect(dc, {rect.left, rect.bottom - width, rect.right, rect.bottom}, below);
    FillSolidRect(dc, {rect.right - width, rect.top, rect.right, rect.bottom}, below);
}

void Style::line(HDC dc, const RECT& rect) { FillSolidRect(dc, rect, themeColor(Color::ButtonShadow)); }

void Style::sizeGrip(HDC dc, const RECT& corner) {
    HPEN pen = CreatePen(PS_SOLID, 1, themeColor(Color::ButtonHighlight));
    HPEN old = SelectObject(dc, pen);
    // Diagonals of growing length, each from the bottom line up to the right edge. LineTo leaves
    // out its end point, so the last pixel lies at right - 2.
    for (int length = px(4); length <= px(12); length += px(4)) {
        MoveToEx(dc, corner.right - 2 - length, corner.bottom - 2);
        LineTo(dc, corner.right - 1, corner.bottom - 3 - length);
    }
    // The pen must be out of the device context before it is deleted.
    SelectObject(dc, old);
    DeleteObject(pen);
}

void Style::toolTip(HDC dc, const RECT& rect, COLORREF ground) {
    FillSolidRect(dc, rect, ground);
    frame(dc, rect, themeColor(Color::WindowBorder));
}

// ---- the caption of dialogs -------------------------------------------------------------------------------------

RECT Style::closeButtonRect(const RECT& caption) {
    // The button is centred vertically: in a caption 32 pixels high and unscaled, it starts 4
    // below the top. caption() uses the same rectangle to end the title before it.
    int width = px(28), height = px(24), y = caption.top + (caption.height() - height) / 2;
    return {caption.right - width - px(5), y, caption.right - px(5), y + height};
}

void Style::caption(HDC dc, const RECT& rect, std::string_view title, bool active) {
    FillSolidRect(dc, rect, themeColor(Color::Caption));
    HFONT old = SelectObject(dc, GetStrongInterfaceFont());
    RECT area{rect.left + px(look::spaceMargin), rect.top, closeButtonRect(rect).left, rect.bottom};
    // DT_NOPREFIX shows an ampersand in a title as it is, and does not turn it into an underline.
    text(dc, area, title, themeColor(active ? Color::CaptionText : Color::InactiveCaptionText), DT_NOPREFIX);
    SelectObject(dc, old);
}

void Style::closeButton(HDC dc, const RECT& rect, const LookState& state) {
    // At rest no ground is drawn, and the caption shows through.
    if (state.pressed || state.hot)
        fillRounded(dc, rect, radius(), themeColor(state.pressed ? Color::CaptionPressed : Color::CaptionHot));
    SIZE size = iconSize(Platform_ids::CloseSign);
    icon(dc, rect.left + (rect.width() - size.cx) / 2, rect.top + (rect.height() - size.cy) / 2,
         Platform_ids::CloseSign, themeColor(state.disabled ? Color::IconDisabled : Color::Icon));
}

// ---- rows -------------------------------------------------------------------------------------------------------

void Style::row(HDC dc, const RECT& rect, Selection selection, COLORREF ground) {
    // Indexed by Selection. The first entry just fills the place of None, for which the caller's
    // ground is used.
    constexpr Color colors[] = {Color::Window, Color::Highlight, Color::SelectionQuiet};
    FillSolidRect(dc, rect, selection == Selection::None ? ground : themeColor(colors[int(selection)]));
}

COLORREF Style::rowText(Selection selection, bool disabled) {
    if (disabled) return themeColor(Color::TextDisabled);
    // Text on the quiet selection keeps the normal colour, as only the focused one has the strong
    // highlight behind it.
    return themeColor(selection == Selection::Focused ? Color::HighlightText : Color::WindowText);
}

void Style::focusFrame(HDC dc, const RECT& rect, COLORREF dots) {
    auto dot = [&](int x, int y) {
        // The parity of the coordinates decides, not a counter, so the pattern continues evenly
        // around the corners.
        if ((x + y) % 2 == 0) FillSolidRect(dc, {x, y, x + 1, y + 1}, dots);
    };
    for (int x = rect.left; x < rect.right; ++x)
        dot(x, rect.top), dot(x, rect.bottom - 1);
    // The corners already belong to the horizontal lines.
    for (int y = rect.top + 1; y < rect.bottom - 1; ++y)
        dot(rect.left, y), dot(rect.right - 1, y);
}

void Style::text(HDC dc, const RECT& rect, std::string_view text, COLORREF color, UINT format) {
    int mode = SetBkMode(dc, TRANSPARENT);
    COLORREF old = SetTextColor(dc, color);
    // DrawText takes a pointer to a rectangle it may change, so it gets a copy.
    RECT area = rect;
    // An absolute path is shortened in the middle, which keeps its last name readable.
    if (text.starts_with('/')) format |= DT_PATH_ELLIPSIS;
    DrawText(dc, text, &area, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | format);
    SetTextColor(dc, old);
    SetBkMode(dc, mode);
}
