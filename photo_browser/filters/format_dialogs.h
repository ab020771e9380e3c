// In which format pictures are saved that come from elsewhere: scans, the screen, downloads.
#pragma once

#include "photo_browser/filters/format_page.h"

// The format page by itself.
class CFormatSettingsDialog : public CDialog {
public:
    explicit CFormatSettingsDialog(HWND owner, int format = pngFormat);
    tagKxlFormatInfo record; // after OK, as the next
    int depth = 24, palette = 0, dithering = 2;

private:
    bool OnInitDialog() override;
    void OnOK() override;

    const int format; // that it starts with
    CFormatPage page;
};

// The few options of one format. Flags: one of 1, 2, 4, 8 and 16, the last with a quality; 0x40 and 0x80 by themselves.
class CFormatOptionsDialog : public CDialog {
public:
    CFormatOptionsDialog(HWND owner, unsigned offered, unsigned flags, int quality);
    unsigned flags;
    int quality;

private:
    bool OnInitDialog() override;
    void OnOK() override;

    const unsigned offered;
    CNumberEdit field;
};
