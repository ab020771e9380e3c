/*
 * Fills the controls from the caller's options, passes changes on to the placement control as they
 * happen, and copies everything back when the dialog ends. Only OnOK() and OnPageSettings() call
 * keepValues(), so a cancelled dialog leaves the options as they were.
 */
#include "photo_browser/previews/print_placement_dialog.h"

#include "KPX5Res_previews_ids.h"
#include "photo_browser/base/application.h"
#include "platform/graphics/scale.h"

namespace ids = KPX5Res_ids;

CPrintPlacementDialog::CPrintPlacementDialog(HWND parent, HIMAGE image, const PaperSize& paper,
                                             PlacementOptions& options)
    : CDialog(ids::PrintPlacementDialog, parent)
    , image(image)
    , paper(paper)
    , options(options) {
    // Done before DoModal() creates the controls, since Windows can't create a control whose class
    // isn't registered.
    CPlacementWnd::RegisterPlacementClass();
}

const MessageMap& CPrintPlacementDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        command(ids::KeepPrintProportions, &CPrintPlacementDialog::OnKeepProportions),
        command(ids::PrintFileName, &CPrintPlacementDialog::OnCaption),
        notice(CBN_SELCHANGE, ids::CaptionPosition, &CPrintPlacementDialog::OnPosition),
        notice(CBN_SELCHANGE, ids::CaptionAlign, &CPrintPlacementDialog::OnAlign),
        command(ids::ResetPrintPlacement, &CPrintPlacementDialog::OnReset),
        command(ids::PrintSettings, &CPrintPlacementDialog::OnPageSettings),
    };
    return map;
}

void CPrintPlacementDialog::DoDataExchange(CDataExchange& data) {
    DDX_Control(data, ids::PrintPlacement, placement);
    DDX_Control(data, ids::KeepPrintProportions, keepProportions);
    DDX_Control(data, ids::PrintFileName, caption);
    DDX_Control(data, ids::CaptionPosition, position);
    DDX_Control(data, ids::CaptionAlign, align);
}

bool CPrintPlacementDialog::OnInitDialog() {
    CDialog::OnInitDialog();
    placement.SetPaper(paper);
    placement.SetOptions(options);
    placement.SetImage(image);
    // The picture is fitted into the stored placement. If their shapes differ, reset the placement; otherwise it would
    // become smaller with each print.
    const RECT kept = options.placement, fitted = placement.GetRect();
    // Suppose 400 x 300 is stored, the picture fits as 400 x 267 and px(4) is 4: 700 exceeds 671,
    // so the placement is reset. The tolerance keeps rounding from doing that.
    if (kept.width() + kept.height() > fitted.width() + fitted.height() + px(4)) placement.ResetPlacement();
    // The order of the texts gives the indices their meaning: 1 is "below" for captionBelow,
    // OnPosition() and keepValues(). The alignment is likewise stored as a bare index.
    for (const UINT text : {ids::CaptionAbove, ids::CaptionBelow})
        position.AddString(GetAppText(text));
    for (const UINT text : {ids::CaptionLeft, ids::CaptionCentred, ids::CaptionRight})
        align.AddString(GetAppText(text));
    keepProportions.SetCheck(options.keepProportions);
    caption.SetCheck(options.captionOn);
    position.SetCurSel(options.captionBelow);
    align.SetCurSel(options.captionAlign);
    // Has to follow SetCheck(), because it reads the state of the check box.
    enableCaption();
    return true;
}

void CPrintPlacementDialog::enableCaption() {
    for (const int id : {ids::CaptionPosition, ids::CaptionAlignLabel, ids::CaptionAlign})
        EnableWindow(GetDlgItem(*this, id), caption.GetCheck());
}

void CPrintPlacementDialog::OnKeepProportions() { placement.SetKeepProportions(keepProportions.GetCheck()); }

void CPrintPlacementDialog::OnCaption() {
    enableCaption();
    placement.SetCaption(caption.GetCheck());
}

// GetRect() is kept here, not GetPlacement(), as OnInitDialog() compares the stored rectangle with
// GetRect() next time.
void CPrintPlacementDialog::keepValues() {
    options = {.keepProportions = keepProportions.GetCheck() != 0,
               .captionOn = caption.GetCheck() != 0,
               .captionBelow = position.GetCurSel() == 1,
               .captionAlign = align.GetCurSel(),
               .placement = placement.GetRect()};
}

// Leaves `result` unset; just the options survive, so that the dialog can be opened again with
// them.
void CPrintPlacementDialog::OnPageSettings() {
    keepValues();
    EndDialog(*this, PageSettings);
}

void CPrintPlacementDialog::OnOK() {
    keepValues();
    result = placement.GetPlacement();
    CDialog::OnOK();
}
