// Where on the paper a picture is printed, and whether its name stands with it.
#pragma once

#include "interface/placement_wnd.h"
#include "platform/classes/basic_controls.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/dialog.h"

class CPrintPlacementDialog : public CDialog {
public:
    static constexpr int PageSettings = 6; // from DoModal(): the values are kept, and the printer's page is asked for

    // The options are read at the start, and written when the dialog ends with IDOK or PageSettings.
    CPrintPlacementDialog(HWND parent, HIMAGE image, const PaperSize& paper, PlacementOptions& options);
    RECT GetResult() const { return result; } // in units of the paper, after IDOK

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
