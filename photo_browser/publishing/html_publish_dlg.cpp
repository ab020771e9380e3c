#include "photo_browser/publishing/html_publish_dlg.h"

#include <algorithm>

#include "KPX5Res_gallery_wizard_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/publish_progress_wnd.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/publishing/wizard_pages.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/graphics/scale.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr int pageMargin = 8; // lies outside of the place for the pages
}

std::string CHtmlPublishDlg::GetTemplateFolder() { return path::join(path::parent(programFolder()), "HTMLPublish"); }

CHtmlPublishDlg::CHtmlPublishDlg(HWND owner, std::vector<std::string> files, KpxContext previews,
                                 std::string templateFolder)
    : CDialog(ids::GalleryWizard, owner)
    , candidates(std::move(files))
    , templateFolder(std::move(templateFolder))
    , previews(previews)
    , host(dialogs())
    , skipsImages(SettingsReadDword(section, "bSkipImageSelectPage", 0)) {}

CHtmlPublishDlg::~CHtmlPublishDlg() = default;

const MessageMap& CHtmlPublishDlg::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        on<WM_SIZE>(&CHtmlPublishDlg::OnSize),
        on<WM_DESTROY>(&CHtmlPublishDlg::OnDestroy),
        command(ids::WizardBack, &CHtmlPublishDlg::OnBack),
        command(ids::WizardNext, &CHtmlPublishDlg::OnNext),
    };
    return map;
}

// ---- the window -----------------------------------------------------------------------------------------------------

bool CHtmlPublishDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    for (const auto make : {MakeImagePage, MakeTemplatePage, MakeOptionsPage, MakeFinishPage})
        sheet.AddPage(*pages.emplace_back(make(*this)));
    sheet.Create(*this);
    ShowWindow(sheet.GetTabControl(), SW_HIDE);
    SetWindowPos(sheet, GetDlgItem(*this, ids::PagesPlace), 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    restorePlace();
    placeSheet();
    ShowButtons();
    if (skipsImages && !candidates.empty()) OnNext();
    return false;
}

void CHtmlPublishDlg::placeSheet() {
    if (!sheet) return;
    const HWND place = GetDlgItem(*this, ids::PagesPlace), line = GetDlgItem(*this, ids::HeadLine),
               description = GetDlgItem(*this, ids::StepDescription);
    ShowWindow(place, SW_HIDE);
    const auto inside = [this](HWND control) {
        RECT rect = GetWindowRect(control);
        MapWindowPoints(nullptr, *this, reinterpret_cast<POINT*>(&rect), 2);
        return rect;
    };
    const RECT own = inside(place), above = inside(line), text = inside(description);
    const int margin = px(pageMargin);
    MoveWindow(sheet, own.left - margin, own.top - margin, own.width() + 2 * margin, own.height() + 2 * margin, true);
    // The head belongs together, and its line reaches the edges.
    SetWindowPos(description, nullptr, text.left, above.top - px(27), 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    MoveWindow(line, 0, above.top - px(5), GetClientRect(*this).right, above.height(), true);
}

void CHtmlPublishDlg::OnSize(int, SIZE) {
    Default();
    placeSheet();
}

void CHtmlPublishDlg::restorePlace() {
    const auto read = [](const char* name) { return SettingsReadInt(section, name, 0, 0, 32768); };
    const RECT least = GetWindowRect(*this);
    const int x = read("iX"), y = read("iY"), width = read("iCX"), height = read("iCY");
    const RECT wanted{x, y, x + std::max<int>(width, least.width()), y + std::max<int>(height, least.height())};
    const RECT screen = GetWorkArea(*this);
    const bool isSeen = wanted.left >= screen.left && wanted.top >= screen.top && wanted.right <= screen.right &&
                        wanted.bottom <= screen.bottom; // the screen may have been another one
    if (x && y && width && height && isSeen)
        MoveWindow(*this, wanted.left, wanted.top, wanted.width(), wanted.height(), true);
}

void CHtmlPublishDlg::OnDestroy() {
    const RECT place = GetWindowRect(*this);
    SettingsWriteInt(section, "iX", place.left);
    SettingsWriteInt(section, "iY", place.top);
    SettingsWriteInt(section, "iCX", place.width());
    SettingsWriteInt(section, "iCY", place.height());
    Default();
}

// ---- steps ----------------------------------------------------------------------------------------------------------

bool CHtmlPublishPage::OnSetActive() {
    wizard.ShowButtons();
    return CSizeablePropertyPage::OnSetActive();
}

void CHtmlPublishDlg::ShowButtons() {
    const CHtmlPublishPage* page = GetPage();
    if (!page) return;
    const int index = sheet.GetPageIndex(*page);
    const bool isLast = index + 1 == sheet.GetPageCount();
    SetDlgItemText(*this, ids::StepTitle, GetAppText(page->GetStep().title));
    SetDlgItemText(*this, ids::StepDescription, GetAppText(page->GetStep().description));
    EnableWindow(GetDlgItem(*this, ids::WizardBack), index > 0);
    SetDlgItemText(*this, ids::WizardNext, GetAppText(isLast ? ids::FinishWizard : ids::NextStep));
    EnableWindow(GetDlgItem(*this, ids::WizardNext), page->CanGoOn());
}

void CHtmlPublishDlg::showPage(int index) {
    if (index < 0 || !sheet.SetActivePage(index)) return;
    ShowButtons();
    if (const HWND first = GetPage()->GetFirstField()) SetFocus(first);
}

void CHtmlPublishDlg::OnBack() { showPage(sheet.GetActiveIndex() - 1); }

void CHtmlPublishDlg::OnNext() {
    CHtmlPublishPage* page = GetPage();
    if (!page || !page->CanGoOn() || !page->OnWizardNext()) return;
    const int next = sheet.GetActiveIndex() + 1;
    if (next == sheet.GetPageCount()) return void(EndDialog(*this, IDOK));
    showPage(next);
}

void CHtmlPublishDlg::SetUpPictures(CPreviewList& list, HWND control) const {
    list.Attach(control);
    list.Setup({.width = 68, .height = 50, .textHeight = 5, .checkBoxes = true}, previews);
    list.SetIconSpacing(90, 85);
}

// ---- galleries ------------------------------------------------------------------------------------------------------

// The window with the bar makes way for a question.
ScriptDialogs CHtmlPublishDlg::dialogs() {
    const auto inFront = [this](const auto& question) {
        if (progress) ShowWindow(*progress, SW_HIDE);
        const auto answer = question(scriptDialogs(*this));
        if (progress) ShowWindow(*progress, SW_SHOW);
        return answer;
    };
    return {[inFront](const std::string& text, const std::string& caption, UINT type) {
                return inFront([&](const ScriptDialogs& user) { return user.ask(text, caption, type); });
            },
            [inFront](const ScriptFileQuestion& file) {
                return inFront([&](const ScriptDialogs& user) { return user.chooseFile(file); });
            }};
}

bool CHtmlPublishDlg::Generate(CGalleryFolder& target, const std::vector<std::string>& pictures) {
    const auto folder = target.Renew();
    if (!folder) {
        AppMessageBox(*this, folder.error().text);
        return false;
    }
    for (const std::string& path : readable)
        host.AllowReading(path);
    CPublishProgressWnd window;
    window.Create(*this, GetWindowText(*this), int(pictures.size()));
    progress = &window;
    host.SetProgress([&](int done, int total) {
        window.SetStatus(std::min(done + 1, total), total, ids::MakingGallery);
        window.SetPosition(done);
        return window.Continue();
    });
    const std::string page = host.CallGenerateAlbum(pictures, parameters, *folder);
    host.SetProgress({});
    progress = nullptr;
    if (window) DestroyWindow(window);
    if (!page.empty()) {
        target.SetStartPage(page);
        return true;
    }
    target.Clear(); // half a gallery may have filled the disk
    const CScriptHost::Problem& problem = host.GetError();
    if (!host.WasCancelled() && !problem.wasShown)
        AppMessageBox(*this, problem.text.empty() ? GetAppText(ids::GalleryFailed) : problem.text);
    return false;
}
