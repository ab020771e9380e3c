// How everything is drawn that is part of the look: one function for each element, used by all controls, menus, scroll
// bars and dialogs. Main thread only. Colours come from the theme, lengths from look_tokens.h.
#pragma once

#include <string_view>

#include "platform/base/types.h"
#include "platform/windows/theme.h"

#pragma GCC visibility push(default)

struct LookState {
    bool hot = false, pressed = false, focused = false, disabled = false;
    bool isDefault = false; // the button that Enter presses
    bool error = false;     // a field whose content is refused
};

enum class MarkState { Off, On, Mixed };
enum class Arrow { Down, Up, Left, Right };

class Style {
public:
    // ---- shapes with smooth corners ----
    static void fillRounded(HDC dc, const RECT& rect, int radius, COLORREF color);
    static void frameRounded(HDC dc, const RECT& rect, int radius, COLORREF line, COLORREF ground);
    static void fillCircle(HDC dc, const RECT& rect, COLORREF color);

    // ---- signs: icons of the platform's own resources ----
    static void icon(HDC dc, int x, int y, UINT sign, COLORREF color); // an id of Platform_pictures_ids.h
    static SIZE iconSize(UINT sign);
    static void arrow(HDC dc, const RECT& area, Arrow direction, COLORREF color); // 8 x 8 in the middle of the area

    // ---- elements ----
    static void button(HDC dc, const RECT& rect, const LookState& state);
    static COLORREF buttonText(const LookState& state);
    static void field(HDC dc, const RECT& rect, const LookState& state);
    static COLORREF fieldText(const LookState& state);
    static void checkMark(HDC dc, int x, int y, MarkState mark, const LookState& state, int size = 0); // 0: 14 x 14
    static void radioMark(HDC dc, int x, int y, bool on, const LookState& state);
    static void slider(HDC dc, const RECT& track, const RECT& thumb, const LookState& state);
    static void progress(HDC dc, const RECT& rect, int filled); // filled: pixels from the left
    static void scrollThumb(HDC dc, const RECT& bar, const RECT& thumb, bool vertical, bool hot);
    // textArea: the part of the tab beside its picture
    static void tab(HDC dc, const RECT& rect, const RECT& textArea, std::string_view text, bool open,
                    const LookState& state);
    static void line(HDC dc, const RECT& rect);                  // a thin dividing line
    static void frame(HDC dc, const RECT& rect, COLORREF color); // a thin square line inside the rectangle
    static void edge(HDC dc, const RECT& rect, bool raised);     // a thin line, lighter above or below
    static void sizeGrip(HDC dc, const RECT& corner);
    static void toolTip(HDC dc, const RECT& rect, COLORREF ground);
    static void caption(HDC dc, const RECT& rect, std::string_view title, bool active);
    static void closeButton(HDC dc, const RECT& rect, const LookState& state);
    static RECT closeButtonRect(const RECT& caption);

    // ---- rows of lists, trees and menus ----
    enum class Selection { None, Focused, Quiet };
    static void row(HDC dc, const RECT& rect, Selection selection, COLORREF ground);
    static COLORREF rowText(Selection selection, bool disabled = false);
    static void focusFrame(HDC dc, const RECT& rect, COLORREF dots); // inside the rectangle

    // One line of text in the middle of the height, shortened with dots where it doesn't fit.
    static void text(HDC dc, const RECT& rect, std::string_view text, COLORREF color, UINT drawTextFormat = 0);
};

HMODULE platformResources(); // texts and signs of the controls themselves

#pragma GCC visibility pop
