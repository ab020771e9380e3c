#include "interface/focus_controls.h"

#include "interface/test_ground.h"
#include "platform/windows/theme.h"

namespace {
// It has a groove with a plain thumb on the toolbar's colour, and doesn't take the focus.
TEST(FlatSlider, LooksLikeItsBar) {
    ControlGround ground;
    CFlatSlider slider;
    slider.CWnd::Create(ground, 1, {10, 10, 210, 40}, WS_CHILD | WS_VISIBLE);
    slider.SetRange(0, 100);
    slider.SetPos(100);
    MemoryHost& desktop = memoryHost();
    RECT groove, thumb;
    SendMessage(slider, TBM_GETCHANNELRECT, 0, LPARAM(&groove));
    const auto shown = [&](bool flat) {
        slider.flat = flat;
        InvalidateRect(slider);
        desktop.pump();
        SendMessage(slider, TBM_GETTHUMBRECT, 0, LPARAM(&thumb));
        return std::vector{desktop.pixel(slider, {1, 1}), desktop.pixel(slider, {groove.left + 20, groove.top}),
                           desktop.pixel(slider, {groove.left + 20, groove.top + 1}),
                           desktop.pixel(slider, {(thumb.left + thumb.right) / 2, (thumb.top + thumb.bottom) / 2})};
    };
    const std::vector flat{GetSysColor(COLOR_BTNFACE), GetSysColor(COLOR_3DDKSHADOW), GetSysColor(COLOR_BTNHIGHLIGHT),
                           GetSysColor(COLOR_BTNFACE)};
    EXPECT_NE(shown(false), flat);
    EXPECT_EQ(shown(true), flat);

    SetFocus(ground);
    SetFocus(slider);
    EXPECT_EQ(GetFocus(), HWND(ground));
}
} // namespace
