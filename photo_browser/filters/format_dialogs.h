// Dialogs for the format in which new pictures are saved: scans, screenshots, downloads.
#pragma once

#include "photo_browser/filters/format_page.h"

// The format page in a dialog of its own.
class CFormatSettingsDialog : public CDialog {
public:
    explicit CFormatSettingsDialog(HWND owner, const tagKxlFormatInfo& record = {.format = pngFormat});
    tagKxlFormatInfo record; // shown at the start and changed by OK, like the next ones
    int depth = 24, palette = 0, dithering = 2;

private:
    bool OnInitDialog() override;
    void OnOK() override;

    CFormatPage page;
};

// A few options of one format. Flags: one of 1, 2, 4, 8 and 16 for the compression (16 is JPEG, with a quality),
// combined with 0x40 for CMYK colours and 0x80 for interlaced files.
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
