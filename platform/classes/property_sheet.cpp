/*
 * Connects page and sheet objects with the platform's property sheet. create() describes each
 * added page by its template and a callback, which creates the page's window when the sheet asks
 * for it. Afterwards the sheet sends its PSN_ notifications to the page, where OnNotify() turns
 * them into virtual calls and their results into answers. Sheet and page objects must outlive the
 * window, since the callbacks keep pointers to them.
 */
#include "platform/classes/property_sheet.h"

#include <algorithm>

#include "platform/classes/modal_run.h"

// ---- pages ------------------------------------------------------------------------------------------------------

CPropertyPage::CPropertyPage(UINT templateId, std::string caption, HMODULE module)
    : CDialog(templateId, nullptr, module)
    , caption(std::move(caption)) {}

CPropertyPage::CPropertyPage(DialogTemplate description, HMODULE module)
    : CDialog(std::move(description), nullptr, module) {}

void CPropertyPage::PrepareTemplate(DialogTemplate& description) {
    description.flags |= DialogTemplate::Page;
    if (!caption.empty()) description.title = caption;
}

CPropertySheet* CPropertyPage::GetSheet() const { return objectOf<CPropertySheet>(GetParent(*this)); }

void CPropertyPage::SetModified(bool changed) {
    SendMessage(GetParent(*this), changed ? PSM_CHANGED : PSM_UNCHANGED, WPARAM(HWND(*this)));
}

bool CPropertyPage::OnApply() {
    OnOK();
    return true;
}

Answer CPropertyPage::OnNotify(NMHDR& notice) {
    // Notifications of the page's own controls come this way too and are left to CDialog.
    if (notice.hwndFrom != GetParent(*this)) return CDialog::OnNotify(notice);
    switch (notice.code) {
    case PSN_SETACTIVE: return OnSetActive() ? 0 : -1;
    // Here and for PSN_QUERYCANCEL, true means refusal, so the results are inverted; PSN_SETACTIVE
    // refuses with -1.
    case PSN_KILLACTIVE: return !OnKillActive();
    case PSN_APPLY: return OnApply() ? PSNRET_NOERROR : PSNRET_INVALID;
    case PSN_QUERYCANCEL: return !OnQueryCancel();
    case PSN_RESET: OnReset(); return 0;
    }
    return CDialog::OnNotify(notice);
}

// ---- sheets -----------------------------------------------------------------------------------------------------

CPropertySheet::CPropertySheet(std::string caption, HWND owner, int firstPage)
    : caption(std::move(caption))
    , owner(owner)
    , firstPage(firstPage) {}

void CPropertySheet::AddPage(CPropertyPage& page) { pages.push_back(&page); }

const MessageMap& CPropertySheet::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_INITDIALOG>(&CPropertySheet::OnInit),
    };
    return map;
}

bool CPropertySheet::OnInit() {
    // The original procedure goes first, since OnInitDialog() may use the tabs and the first page.
    Default();
    return OnInitDialog();
}

bool CPropertySheet::create(HWND parent, UINT moreFlags) {
    PROPSHEETHEADER header;
    header.dwFlags = flags | moreFlags;
    header.hwndParent = parent;
    header.pszCaption = caption;
    header.nStartPage = firstPage;
    for (CPropertyPage* page : pages) {
        auto description = page->description();
        if (!description) return false;
        const auto createPage = [this, page](HWND sheet) -> HWND {
            if (!page->Create(sheet)) return nullptr;
            // Called after Create(), so that the handler finds the page's window; a page that
            // couldn't be created isn't reported.
            OnPageCreated(GetPageIndex(*page));
            return *page;
        };
        header.pages.push_back({.description = std::move(*description), .create = createPage});
    }
    createWith([&] { return CreatePropertySheet(header); });
    return *this != nullptr;
}

bool CPropertySheet::Create(HWND parent) {
    if (!create(parent, PSH_CHILD)) return false;
    // Shows the sheet without activating it, so that the surrounding dialog stays active.
    ShowWindow(*this, SW_SHOWNA);
    return true;
}

int CPropertySheet::DoModal() {
    // Without an owner, the active window takes its place. If the sheet can't be created,
    // runModal() returns -1 instead of IDOK or IDCANCEL.
    return runModal(
        *this, [this] { return create(owner ? owner : GetActiveWindow(), 0); }, RunPropertySheet);
}

bool CPropertySheet::PreTranslateMessage(MSG& message) { return translateDialogKeys(*this, message); }

CPropertyPage* CPropertySheet::GetPage(int index) const {
    // GetActiveIndex() gives -1 without a page, and that ends in null here.
    return index >= 0 && index < GetPageCount() ? pages[size_t(index)] : nullptr;
}

int CPropertySheet::GetPageIndex(const CPropertyPage& page) const {
    auto found = std::ranges::find(pages, &page);
    return found == pages.end() ? -1 : int(found - pages.begin());
}

CPropertyPage* CPropertySheet::GetActivePage() const {
    return *this ? objectOf<CPropertyPage>(HWND(SendMessage(*this, PSM_GETCURRENTPAGEHWND))) : nullptr;
}

int CPropertySheet::GetActiveIndex() const {
    CPropertyPage* page = GetActivePage();
    return page ? GetPageIndex(*page) : -1;
}
