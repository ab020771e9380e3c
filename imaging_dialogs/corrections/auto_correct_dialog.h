// Corrects a photograph and shows it before and after the correction. Each change of the settings cancels the running
// calculation and starts a new one from the source image in the background.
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
    explicit CAutoCorrectDlg(HIMAGE source); // `source` is only changed by OK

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
    OwnedImage result; // null if it is the same as `source`
    Corrections used;  // the settings of the shown result, or of the one that is being calculated
    CPaletteImageWnd before, after;
    CColorBalanceWheel wheel;
    CLuminanceBar luminance;
    CNumberEdit fromKelvin, toKelvin;
    CComboBox methods;
    CSliderCtrl sharpness, strength, darkAmount;
    LatestRequest request;
    WPARAM run = 0;
    bool isReady = false; // false while the dialog changes its controls itself
    // OK was pressed while the result was being calculated: close the dialog when it is ready.
    bool endsWhenReady = false;
};
