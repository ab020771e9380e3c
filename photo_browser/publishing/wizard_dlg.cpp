/*
 * Runs a wizard as a property sheet whose tabs are hidden, so that the steps change only through
 * the dialog's buttons. CreateSteps() puts the added pages into the sheet and lays it over a
 * placeholder control. After that OnNext() and OnBack() ask the current page for permission and
 * ShowPage() switches to the other one. ShowButtons() derives title, description and buttons from
 * the active page, so it has to run whenever the page or its answer to CanGoOn() changes.
 */
#include "photo_browser/publishing/wizard_dlg.h"

#include "KPX5Res_gallery_wizard_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/browser/picture_files.h"
#include "photo_browser/previews/preview_list.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/edit.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr int pageMargin = 8; // the pages are larger than their place by this margin
}

bool CWizardPage::OnSetActive() {
    dialog.ShowButtons();
    return CSizeablePropertyPage::OnSetActive();
}

CWizardDlg::~CWizardDlg() = default;

const MessageMap& CWizardDlg::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(), on<WM_SIZE>(&CWizardDlg::OnSize)};
    return map;
}

void CWizardDlg::CreateSteps() {
    for (const auto& page : pages)
        sheet.AddPage(*page);
    sheet.Create(*this);
    ShowWindow(sheet.GetTabControl(), SW_HIDE);
    // Puts the sheet right behind the placeholder in the order of windows, which is also the order
    // of the Tab key. Its place is set by the next call.
    SetWindowPos(sheet, GetDlgItem(*this, controls.pages), 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    placeSheet();
    ShowButtons();
}

void CWizardDlg::SkipFirstStep() {
    // Set before the step changes, so that ShowButtons() still names the files left out on the
    // second step. The first page is asked as usual and can refuse, in which case it stays
    // visible.
    firstShown = 1;
    OnNext();
}

void CWizardDlg::placeSheet() {
    // WM_SIZE can arrive before CreateSteps() has created the sheet.
    if (!sheet) return;
    const HWND place = GetDlgItem(*this, controls.pages), line = GetDlgItem(*this, controls.line),
               description = GetDlgItem(*this, controls.description);
    ShowWindow(place, SW_HIDE);
    const auto inside = [this](HWND control) {
        RECT rect = GetWindowRect(control);
        // Converts the two corners of the rectangle from screen to client coordinates of the
        // dialog, which MoveWindow() expects for child windows.
        MapWindowPoints(nullptr, *this, reinterpret_cast<POINT*>(&rect), 2);
        return rect;
    };
    const RECT own = inside(place), above = inside(line), text = inside(description);
    const int margin = px(pageMargin);
    // With a margin of 8 pixels, a place 400 wide that starts at 100 gives a sheet 416 wide that
    // starts at 92.
    MoveWindow(sheet, own.left - margin, own.top - margin, own.width() + 2 * margin, own.height() + 2 * margin, true);
    // Keeps the heading together and extends its line to the edges of the dialog.
    SetWindowPos(description, nullptr, text.left, above.top - px(27), 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    MoveWindow(line, 0, above.top - px(5), GetClientRect(*this).right, above.height(), true);
}

void CWizardDlg::OnSize(int, SIZE) {
    Default();
    placeSheet();
}

void CWizardDlg::ShowButtons() {
    const CWizardPage* page = getPage();
    if (!page) return;
    const int index = sheet.GetPageIndex(*page);
    const bool isLast = index + 1 == sheet.GetPageCount();
    SetDlgItemText(*this, controls.title, GetAppText(page->GetStep().title));
    // The files left out are named up to the first step shown, not on the later ones.
    const std::string unused = leftOut.empty() || index > firstShown ? "" : " " + LeftOutText(leftOut, 4);
    SetDlgItemText(*this, controls.description, GetAppText(page->GetStep().description) + unused);
    EnableWindow(GetDlgItem(*this, controls.back), index > 0);
    SetDlgItemText(*this, controls.next, GetAppText(isLast ? ids::FinishWizard : ids::NextStep));
    EnableWindow(GetDlgItem(*this, controls.next), page->CanGoOn());
}

void CWizardDlg::ShowPage(int index) {
    // Back on the first step asks for index -1, which is ignored here.
    if (index < 0 || !sheet.SetActivePage(index)) return;
    ShowButtons();
    const HWND first = getPage()->GetFirstField();
    if (!first) return;
    SetFocus(first);
    // Selects the text, so that typing replaces it, like after pressing Tab.
    if (SendMessage(first, WM_GETDLGCODE) & DLGC_HASSETSEL) SendMessage(first, EM_SETSEL, 0, -1);
}

void CWizardDlg::OnBack() {
    CWizardPage* page = getPage();
    if (page && page->OnWizardBack()) ShowPage(sheet.GetActiveIndex() - 1);
}

void CWizardDlg::OnNext() {
    CWizardPage* page = getPage();
    // Enter also leads here through OnOK(), so CanGoOn() is checked again rather than left to the
    // disabled button. OnWizardNext() comes last, as it may do the work of the step.
    if (!page || !page->CanGoOn() || !page->OnWizardNext()) return;
    const int next = sheet.GetActiveIndex() + 1;
    // The sheet counts from 0: with 4 pages, the step after index 3 would be 4, so the wizard
    // ends.
    if (next == sheet.GetPageCount()) return void(EndDialog(*this, IDOK));
    ShowPage(next);
}

void CWizardDlg::SetUpPictures(CPreviewList& list, HWND control, KpxContext previews, bool checkBoxes) {
    list.Attach(control);
    list.Setup({.width = 68, .height = 50, .textHeight = 5, .checkBoxes = checkBoxes}, previews);
    list.SetIconSpacing(90, 85);
}
