// Lets the user place a picture on the page before it is printed, with an optional caption.
#pragma once

#include "interface/placement_wnd.h"
#include "platform/classes/basic_controls.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/dialog.h"

class CPrintPlacementDialog : public CDialog {
public:
    // Result of DoModal(): the options were stored, and the user wants to change the page settings.
    static constexpr int PageSettings = 6;

    // The options are written when the dialog ends with IDOK or PageSettings.
    CPrintPlacementDialog(HWND parent, HIMAGE image, const PaperSize& paper, PlacementOptions& options);
    RECT GetResult() const { return result; } // valid after IDOK; in units of the paper

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    void DoDataExchange(CDataExchange& data) override;
    void OnKeepProportions();
    void OnCaption();
    void OnPosition() { placement.SetCaptionBelow(position.GetCurSel() == 1); }
    void OnAlign() { placement.SetCaptionAlign(align.GetCurSel()); }
    void OnReset() { placement.ResetPlacement(); }
    void OnPageSettings();
    void enableCaption();
    void keepValues();

    const HIMAGE image;
    const PaperSize paper;
    PlacementOptions& options;
    RECT result;
    CPlacementWnd placement;
    CButton keepProportions, caption;
    CComboBox position, align;
};
