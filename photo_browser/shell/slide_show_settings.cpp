#include "photo_browser/shell/slide_show_settings.h"

#include <cmath>

#include "KPX5Res_slide_show_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/skin.h"

namespace {
constexpr const char* section = "Dialogs\\Slideshow";
constexpr UINT pointerRest = 1000;

bool readFlag(const std::string& name, bool missing) { return SettingsReadDword(section, name, missing); }

SlideSide readSide(const std::string& name) {
    return SlideSide(SettingsReadInt(section, name, int(SlideSide::Middle), 0, 2));
}

COLORREF readColor(const std::string& name, int skinColor) {
    return COLORREF(SettingsReadInt(section, name, int(GetSysColor(skinColor)), 0, 0xFFFFFF));
}

// letter: what the names of the caption's font begin with.
LOGFONT readFont(const std::string& letter) {
    LOGFONT font;
    GetFontInfo(GetInterfaceFont(), &font);
    const auto number = [&](const char* name, int missing) {
        return SettingsReadInt(section, letter + "Font" + name, missing);
    };
    font.lfFaceName = SettingsReadString(section, letter + "FontName", font.lfFaceName);
    font.lfHeight = number("Size", font.lfHeight);
    font.lfCharSet = BYTE(number("Charset", font.lfCharSet));
    font.lfWeight = number("Weight", font.lfWeight);
    font.lfItalic = number("Italic", font.lfItalic);
    font.lfUnderline = number("Underline", font.lfUnderline);
    font.lfStrikeOut = number("StrikeOut", font.lfStrikeOut);
    return font;
}

SlideCaptionParams readCaption(const std::string& name, bool shown, const std::string& text) {
    return {.shown = shown,
            .text = SettingsReadString(section, name, text),
            .place = readSide(name + "WndAlign"),
            .alignment = readSide(name + "TxtAlign"),
            .font = readFont(name.substr(0, 1)),
            .ground = readColor(name + "BgColor", COLOR_INFOBK),
            .color = readColor(name + "FgColor", COLOR_INFOTEXT)};
}
} // namespace

bool SlideShowSettings::Shows(int type) const {
    switch (type) {
    case KpxBitmap: return bitmaps;
    case KpxDrawing: return drawings;
    case KpxAnimatedGif:
    case KpxFlic:
    case KpxVideo: return films;
    case KpxAudio: return sounds;
    default: return false;
    }
}

SlideShowSettings LoadSlideShowSettings() {
    const bool advances = SettingsReadInt(section, "Manual", 0, 0, 1);
    const float seconds = SettingsReadFloat(section, "Time", 5, 0.1F, 60);
    return {.scope = SlideScope(SettingsReadInt(section, "ShowFiles", int(SlideScope::Folder), 0, 2)),
            .bitmaps = readFlag("ShowBitmap", true),
            .drawings = readFlag("ShowVector", true),
            .films = readFlag("ShowVideo", true),
            .sounds = readFlag("ShowSound", true),
            .show = {.loop = readFlag("Loop", false),
                     .advanceDelay = advances ? UINT(std::lround(seconds * 1000)) : 0,
                     .cursorHideDelay = readFlag("HideCursor", true) ? pointerRest : 0,
                     .rightClickGoesBack = readFlag("Rmb", false),
                     .sound = readFlag("PlayImageAudio", true),
                     .stripShown = readFlag("ShowPreviewPane", false),
                     .header = readCaption("Header", readFlag("Info", true), "({II}/{IC}) {NAME}.{EXT}"),
                     .footer = readCaption("Footer", readFlag("InfoFooter", false),
                                           GetAppText(KPX5Res_ids::SlideFooterText))}};
}
