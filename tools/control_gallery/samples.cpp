// Shows states that depend on the pointer or the focus at the same time. They are drawn by the functions of the
// controls.
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/style.h"
#include "tools/control_gallery/specimens.h"

namespace {
using Draw = void (*)(HDC, const RECT&);

// Paints controls in states that are hard to hold with the pointer, such as hot or pressed, as
// child windows with a fixed look. A window of the class registered at the end carries the name of
// a sample as its window text. On WM_PAINT the procedure looks this text up in the table and lets
// the matching function draw over the whole client area. The table entries build their state from
// four flags, in the order hot, pressed, focused, default. The class has to be registered before a
// window of it is created.
LookState state(bool hot, bool pressed, bool focused, bool isDefault) {
    LookState result;
    result.hot = hot;
    result.pressed = pressed;
    result.focused = focused;
    result.isDefault = isDefault;
    return result;
}

void button(HDC dc, const RECT& rect, const LookState& state) {
    Style::button(dc, rect, state);
    Style::text(dc, {rect.left, rect.top + px(1), rect.right, rect.bottom}, "Apply", Style::buttonText(state),
                DT_CENTER);
}

// Name and remark both run to the right edge of the row. The remark starts 192 - 26 = 166 units
// after the name, so a longer name would run into it.
void row(HDC dc, const RECT& rect, Style::Selection selection, std::string_view name, std::string_view remark) {
    Style::row(dc, rect, selection, themeColor(Color::Window));
    COLORREF color = Style::rowText(selection);
    Style::text(dc, {rect.left + px(26), rect.top, rect.right, rect.bottom}, name, color);
    Style::text(dc, {rect.left + px(192), rect.top, rect.right, rect.bottom}, remark, color);
}

// The names are keys: a window finds its entry by its text, so a renamed entry needs the same
// change where the window is created. The lambdas capture nothing and thus convert to plain
// function pointers.
constexpr struct {
    std::string_view name;
    Draw draw;
} samples[] = {
    {"button hot", [](HDC dc, const RECT& rect) { button(dc, rect, state(true, false, false, false)); }},
    {"button pressed", [](HDC dc, const RECT& rect) { button(dc, rect, state(true, true, false, false)); }},
    {"button focus", [](HDC dc, const RECT& rect) { button(dc, rect, state(false, false, true, false)); }},
    {"default hot", [](HDC dc, const RECT& rect) { button(dc, rect, state(true, false, false, true)); }},
    {"default focus", [](HDC dc, const RECT& rect) { button(dc, rect, state(false, false, true, true)); }},
    {"field focus",
     [](HDC dc, const RECT& rect) {
         Style::field(dc, rect, state(false, false, true, false));
         Style::text(dc, {rect.left + px(8), rect.top, rect.right, rect.bottom}, "Last light",
                     themeColor(Color::WindowText));
     }},
    {"row focused",
     [](HDC dc, const RECT& rect) {
         row(dc, rect, Style::Selection::Focused, "DSC_2041.jpg", "selected, list has the focus");
     }},
    {"row quiet",
     [](HDC dc, const RECT& rect) {
         row(dc, rect, Style::Selection::Quiet, "DSC_2042.jpg", "selected, focus elsewhere");
     }},
};

LRESULT procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_PAINT) return DefWindowProc(window, message, wParam, lParam);
    PAINTSTRUCT paint;
    HDC dc = BeginPaint(window, &paint);
    RECT area;
    GetClientRect(window, &area);
    // Filled before the lookup, so a window whose text matches no entry shows the plain face
    // colour.
    FillSolidRect(dc, area, themeColor(Color::Face));
    SelectObject(dc, GetInterfaceFont());
    std::string name = GetWindowText(window);
    for (const auto& sample : samples)
        if (sample.name == name) sample.draw(dc, area);
    EndPaint(window, paint);
    return 0;
}
} // namespace

void registerSamples() {
    WNDCLASS windowClass;
    windowClass.lpfnWndProc = procedure;
    windowClass.hCursor = LoadCursor(StockCursor::Arrow);
    windowClass.lpszClassName = "LookSample";
    RegisterClass(windowClass);
}
