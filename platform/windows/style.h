// Draws all elements of the user interface. All controls, menus, scroll bars and dialogs use these functions. Only for
// the main thread. Colours come from the theme, lengths from look_tokens.h.
#pragma once

#include <string_view>

#include "platform/base/types.h"
#include "platform/windows/theme.h"

#pragma GCC visibility push(default)

struct LookState {
    bool hot = false, pressed = false, focused = false, disabled = false;
    bool isDefault = false; // the default button of a dialog
    bool error = false;     // a field with invalid content
};

enum class MarkState { Off, On, Mixed };
enum class Arrow { Down, Up, Left, Right };

class Style {
public:
    // ---- shapes with smooth corners ----
    static void fillRounded(HDC dc, const RECT& rect, int radius, COLORREF color);
    static void frameRounded(HDC dc, const RECT& rect, int radius, COLORREF line, COLORREF ground);
    static void fillCircle(HDC dc, const RECT& rect, COLORREF color);

    // ---- icons from the platform's resources ----
    static void icon(HDC dc, int x, int y, UINT sign, COLORREF color); // an id of Platform_pictures_ids.h
    static SIZE iconSize(UINT sign);
    static void arrow(HDC dc, const RECT& area, Arrow direction, COLORREF color); // 8 x 8, centred in the area

    // ---- elements ----
    static void button(HDC dc, const RECT& rect, const LookState& state);
    static COLORREF buttonText(const LookState& state);
    static void field(HDC dc, const RECT& rect, const LookState& state);
    static COLORREF fieldText(const LookState& state);
    // Size 0: 14 x 14.
    static void checkMark(HDC dc, int x, int y, MarkState mark, const LookState& state, int size = 0);
    static void radioMark(HDC dc, int x, int y, bool on, const LookState& state);
    static void slider(HDC dc, const RECT& track, const RECT& thumb, const LookState& state);
    static void progress(HDC dc, const RECT& rect, int filled); // filled: width of the filled part in pixels
    static void scrollThumb(HDC dc, const RECT& bar, const RECT& thumb, bool vertical, bool hot);
    // textArea: the tab without its icon
    static void tab(HDC dc, const RECT& rect, const RECT& textArea, std::string_view text, bool open,
                    const LookState& state);
    static void line(HDC dc, const RECT& rect);                  // a thin separator
    static void frame(HDC dc, const RECT& rect, COLORREF color); // a thin rectangle along the inner edge
    static void edge(HDC dc, const RECT& rect, bool raised);     // a thin line with a lighter one above or below it
    static void sizeGrip(HDC dc, const RECT& corner);
    static void toolTip(HDC dc, const RECT& rect, COLORREF ground);
    static void caption(HDC dc, const RECT& rect, std::string_view title, bool active);
    static void closeButton(HDC dc, const RECT& rect, const LookState& state);
    static RECT closeButtonRect(const RECT& caption);

    // ---- rows of lists, trees and menus ----
    enum class Selection { None, Focused, Quiet };
    static void row(HDC dc, const RECT& rect, Selection selection, COLORREF ground);
    static COLORREF rowText(Selection selection, bool disabled = false);
    static void focusFrame(HDC dc, const RECT& rect, COLORREF dots); // drawn inside of the rectangle

    // One line of text, vertically centred. If it is too long, it gets an ellipsis; paths keep their last name.
    static void text(HDC dc, const RECT& rect, std::string_view text, COLORREF color, UINT drawTextFormat = 0);
};

HMODULE platformResources(); // contains the texts and icons of the controls

#pragma GCC visibility pop
