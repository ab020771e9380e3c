// All colours and sizes of the user interface. A skin sets its colours with setTheme(), and all windows get
// WM_SYSCOLORCHANGE.
#pragma once

#include <array>
#include <optional>
#include <string_view>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

// First the colours that skin.ini names, in its order; then those that only the platform's own controls use.
enum class Color {
    Face,
    ButtonHighlight,
    ButtonShadow,
    ButtonText,
    CaptionText,
    InactiveCaptionText,
    InfoBackground,
    InfoText,
    Window,
    WindowText,
    Menu,
    MenuText,
    Highlight,
    HighlightText,
    Gutter,
    Caption,
    CaptionHot,
    CaptionPressed,
    Icon,
    IconQuiet,
    IconDisabled,
    Folder,
    TextQuiet,
    TextDisabled,
    Field,
    FieldBorder,
    CheckBorder,
    Button,
    ButtonHot,
    ButtonPressed,
    ButtonBorder,
    ButtonDisabled,
    MenuLine,
    WindowBorder,
    ScrollThumb,
    ScrollThumbHot,
    SliderTrack,
    SliderThumb,
    Guide,
    AccentHot,
    SelectionQuiet,
    ProgressGround,
    Error,
    Warning,
    Success,
    Count
};

struct Theme {
    std::array<COLORREF, size_t(Color::Count)> colors{};
    COLORREF operator[](Color color) const { return colors[size_t(color)]; }
};

const Theme& theme();
void setTheme(const Theme& theme);
Theme darkTheme();
Theme lightTheme();
// Calculates the colours that a skin doesn't define from the first 14.
void mixMissingColors(Theme& theme, const std::array<bool, size_t(Color::Count)>& given);
std::optional<Color> colorByName(std::string_view tokenName); // for names such as "COLOR_3DFACE" and "field-border"
COLORREF themeColor(Color color);
HBRUSH themeBrush(Color color); // shared: never delete it

// The numbers of colours for GetSysColor().
enum SysColor : int {
    COLOR_SCROLLBAR = 0,
    COLOR_BACKGROUND = 1,
    COLOR_ACTIVECAPTION = 2,
    COLOR_INACTIVECAPTION = 3,
    COLOR_MENU = 4,
    COLOR_WINDOW = 5,
    COLOR_WINDOWFRAME = 6,
    COLOR_MENUTEXT = 7,
    COLOR_WINDOWTEXT = 8,
    COLOR_CAPTIONTEXT = 9,
    COLOR_HIGHLIGHT = 13,
    COLOR_HIGHLIGHTTEXT = 14,
    COLOR_3DFACE = 15,
    COLOR_BTNFACE = 15,
    COLOR_BTNSHADOW = 16,
    COLOR_GRAYTEXT = 17,
    COLOR_BTNTEXT = 18,
    COLOR_INACTIVECAPTIONTEXT = 19,
    COLOR_BTNHILIGHT = 20,
    COLOR_BTNHIGHLIGHT = 20,
    COLOR_3DDKSHADOW = 21,
    COLOR_3DLIGHT = 22,
    COLOR_INFOTEXT = 23,
    COLOR_INFOBK = 24
};
COLORREF GetSysColor(int index);
HBRUSH GetSysColorBrush(int index);

#pragma GCC visibility pop
