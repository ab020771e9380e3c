/*
 * Keeps the slide show options in the settings and turns them into the parameters of a show.
 * Loading and saving run through the same exchange(), where StoredSettings decides the direction,
 * so a new option needs one line there to be both read and written. Loading first fills in the
 * defaults, because each read falls back on the value already present.
 */
#include "photo_browser/shell/slide_show_settings.h"

#include <cmath>

#include "KPX5Res_slide_show_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/skin.h"

namespace {
constexpr const char* section = "Dialogs\\Slideshow";
constexpr UINT pointerRest = 1000;

// Reads or writes values, so that loading and saving share one list of them. When reading, each value must contain its
// default.
class StoredSettings {
public:
    explicit StoredSettings(bool saves)
        : saves(saves) {}

    void flag(const std::string& name, bool& value) const {
        if (saves)
            SettingsWriteDword(section, name, value);
        else
            value = SettingsReadDword(section, name, value) != 0;
    }
    // Enums, colours and the font's numeric fields all pass through int. Limits are used only when
    // reading; saving writes the value as it is.
    template <typename Number>
    void number(const std::string& name, Number& value, int least = 0, int most = 0) const {
        if (saves)
            SettingsWriteInt(section, name, int(value));
        else
            value = Number(SettingsReadInt(section, name, int(value), least, most));
    }
    void text(const std::string& name, std::string& value) const {
        if (saves)
            SettingsWriteString(section, name, value);
        else
            value = SettingsReadString(section, name, value);
    }
    void seconds(const std::string& name, float& value) const {
        if (saves)
            SettingsWriteFloat(section, name, value);
        else
            value = SettingsReadFloat(section, name, value, 0.1F, 60);
    }

    // letter: prefix of the names that the caption's font has in the settings.
    void font(const std::string& letter, LOGFONT& font) const {
        // The letter "H" gives names such as "HFontName" and "HFontSize".
        const std::string start = letter + "Font";
        text(start + "Name", font.lfFaceName);
        number(start + "Size", font.lfHeight);
        number(start + "Charset", font.lfCharSet);
        number(start + "Weight", font.lfWeight);
        number(start + "Italic", font.lfItalic);
        number(start + "Underline", font.lfUnderline);
        number(start + "StrikeOut", font.lfStrikeOut);
    }
    void caption(const std::string& name, SlideCaptionParams& caption) const {
        // The plain name holds the text, and the other names extend it: "Header",
        // "HeaderWndAlign", "HeaderTxtAlign".
        text(name, caption.text);
        number(name + "WndAlign", caption.place, 0, 2);
        number(name + "TxtAlign", caption.alignment, 0, 2);
        // Only the first letter marks the font's names, "H" or "F", so another caption would need
        // a different initial.
        font(name.substr(0, 1), caption.font);
        // The greatest colour with three bytes for red, green and blue.
        number(name + "BgColor", caption.ground, 0, 0xFFFFFF);
        number(name + "FgColor", caption.color, 0, 0xFFFFFF);
    }

private:
    const bool saves;
};

// These names are the stored format. After renaming one, values that users have saved under the
// old name would no longer be found, and the default would apply.
void exchange(const StoredSettings& stored, SlideShowSettings& settings) {
    stored.seconds("Time", settings.seconds);
    stored.number("Manual", settings.advances, 0, 1);
    stored.number("ShowFiles", settings.scope, 0, 2);
    stored.flag("ShowBitmap", settings.bitmaps);
    stored.flag("ShowVector", settings.drawings);
    stored.flag("ShowVideo", settings.films);
    stored.flag("ShowSound", settings.sounds);
    stored.flag("HideCursor", settings.hidesPointer);
    SlideShowParams& show = settings.show;
    stored.flag("Loop", show.loop);
    stored.flag("Rmb", show.rightClickGoesBack);
    stored.flag("PlayImageAudio", show.sound);
    stored.flag("ShowPreviewPane", show.stripShown);
    stored.flag("Info", show.header.shown);
    stored.flag("InfoFooter", show.footer.shown);
    stored.caption("Header", show.header);
    stored.caption("Footer", show.footer);
}

SlideCaptionParams usualCaption(bool shown, const std::string& text) {
    SlideCaptionParams caption{
        .shown = shown, .text = text, .ground = GetSysColor(COLOR_INFOBK), .color = GetSysColor(COLOR_INFOTEXT)};
    // Fills the caption's font in place, so the caption has to exist first.
    GetFontInfo(GetInterfaceFont(), &caption.font);
    return caption;
}
} // namespace

bool SlideShowSettings::Shows(int type) const {
    // Animated GIFs follow the option for films, not the one for bitmaps. A type that isn't listed
    // is not shown.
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

SlideShowParams SlideShowSettings::GetParams() const {
    SlideShowParams params = show;
    // Seconds become milliseconds, rounded to the nearest instead of cut off: 2.5 gives 2500. With
    // manual advance the delay is 0, whatever time is stored.
    params.advanceDelay = advances ? UINT(std::lround(seconds * 1000)) : 0;
    params.cursorHideDelay = hidesPointer ? pointerRest : 0;
    return params;
}

SlideShowSettings LoadSlideShowSettings() {
    // These defaults must be complete before exchange() reads, or a missing entry would leave a
    // caption without its usual text, font and colours.
    SlideShowSettings settings;
    settings.show.sound = true;
    settings.show.header = usualCaption(true, "({II}/{IC}) {NAME}.{EXT}");
    settings.show.footer = usualCaption(false, GetAppText(KPX5Res_ids::SlideFooterText));
    exchange(StoredSettings(false), settings);
    return settings;
}

// Takes a copy because exchange() needs a changeable object for both directions.
void SaveSlideShowSettings(SlideShowSettings settings) { exchange(StoredSettings(true), settings); }
