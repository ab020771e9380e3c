// Corrects a photograph while the user sees it before and after. Each change starts anew from the source, in the
// background, and drops what was still being made.
#pragma once

#include "imaging_dialogs/base/imaging_dialog.h"
#include "imaging_dialogs/corrections/color_balance_wheel.h"
#include "imaging_dialogs/corrections/correction_chain.h"
#include "imaging_dialogs/corrections/luminance_bar.h"
#include "imaging_dialogs/corrections/palette_image_wnd.h"
#include "interface/number_edit.h"
#include "platform/base/latest_request.h"
#include "platform/classes/choice_controls.h"

#pragma GCC visibility push(default)

extern "C" int KxlDlgsFilter1(HIMAGE image);

#pragma GCC visibility pop

class CAutoCorrectDlg : public CImagingDialog {
public:
    explicit CAutoCorrectDlg(HIMAGE source); // changed by OK alone

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    Answer OnCommand(UINT id, int code, HWND control) override;
    void OnSlider(int code);
    void OnKelvin(UINT id);
    void OnBalanceTones(UINT id);
    void OnReset();
    void OnStep(WPARAM run, LPARAM text);

    void setUpControls();
    void disableAll();
    void showSettings(const Corrections& settings);
    Corrections readSettings() const;
    void recompute();
    void showResult(Result<OwnedImage> made);
    bool apply();
    void showStatus(UINT text);

    const HIMAGE source;
    OwnedImage result; // none: the source itself
    Corrections used;  // for what is shown or on its way
    CPaletteImageWnd before, after;
    CColorBalanceWheel wheel;
    CLuminanceBar luminance;
    CNumberEdit fromKelvin, toKelvin;
    CComboBox methods;
    CSliderCtrl sharpness, strength, darkAmount, saturation;
    LatestRequest request;
    WPARAM run = 0;
    bool isReady = false;       // the controls are the user's now
    bool endsWhenReady = false; // OK was pressed before the last change could be seen
};
