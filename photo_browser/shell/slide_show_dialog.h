// Lets the user choose the pictures and options of a slide show. OK stores them in the settings.
#pragma once

#include <array>

#include "interface/color_button.h"
#include "interface/image_button.h"
#include "interface/number_edit.h"
#include "photo_browser/shell/slide_show_settings.h"
#include "platform/classes/dialog.h"

class CSlideshowDialog : public CDialog {
public:
    explicit CSlideshowDialog(HWND owner);
    SlideShowSettings settings;

private:
    struct CaptionControls;
    static const CaptionControls captionControls[2];
    struct Caption { // one for the header and one for the footer
        SlideCaptionParams& params;
        CImageButton places;
        CColorButton ground;
    };

    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;
    void OnOK() override;
    Answer OnCommand(UINT id, int code, HWND control) override;
    void enableCaptions();
    void insertPlace(size_t caption);
    void chooseFont(size_t caption);

    CNumberEdit seconds;
    std::array<Caption, 2> captions{{{settings.show.header, {}, {}}, {settings.show.footer, {}, {}}}};
};
