/*
 * Runs the wizard for web galleries: it keeps what the pages share, remembers the window's place
 * and has a script write galleries into temporary folders. The picture step hands its choice to
 * take(), which marks preview and album stale, so that MakeAlbum() calls Generate() again.
 * Generate() renews the folder, runs the script under a progress window and keeps the result only
 * if the script names a first page. Questions that the script asks meanwhile go through dialogs(),
 * which finds the progress window in a shared pointer.
 */
#include "photo_browser/publishing/html_publish_dlg.h"

#include <algorithm>

#include "KPX5Res_gallery_wizard_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/publish_progress_wnd.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/publishing/picture_choice_page.h"
#include "photo_browser/publishing/wizard_pages.h"
#include "platform/base/path.h"
#include "platform/base/places.h"

namespace ids = KPX5Res_ids;

std::string CHtmlPublishDlg::GetTemplateFolder() { return path::join(path::parent(programFolder()), "HTMLPublish"); }

// The dialogs given to host only capture this. The pointer to the progress window is initialised
// after host, so no question may be asked before the constructor has ended.
CHtmlPublishDlg::CHtmlPublishDlg(HWND owner, std::vector<std::string> files, KpxContext previews,
                                 std::string templateFolder)
    : CWizardDlg(
          ids::GalleryWizard, owner,
          {ids::StepTitle, ids::StepDescription, ids::HeadLine, ids::PagesPlace, ids::WizardBack, ids::WizardNext})
    , candidates(std::move(files))
    , templateFolder(std::move(templateFolder))
    , previews(previews)
    , host(dialogs())
    , skipsImages(SettingsReadDword(section, "bSkipImageSelectPage", 0)) {}

CHtmlPublishDlg::~CHtmlPublishDlg() = default;

const MessageMap& CHtmlPublishDlg::GetMessageMap() const {
    static const MessageMap map{
        CWizardDlg::GetMessageMap(),
        on<WM_DESTROY>(&CHtmlPublishDlg::OnDestroy),
        command(ids::WizardBack, &CHtmlPublishDlg::OnBack),
        command(ids::WizardNext, &CHtmlPublishDlg::OnNext),
    };
    return map;
}

// ---- the window -----------------------------------------------------------------------------------------------------

bool CHtmlPublishDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    constexpr CPictureChoicePage::Controls pictures = {{ids::GalleryImagePage, ids::ImageStep, ids::ImageStepText},
                                                       ids::GalleryImages,
                                                       ids::MarkedImages,
                                                       ids::MarkAllImages,
                                                       ids::MarkNoImages,
                                                       ids::SkipImagePage};
    const auto takeFiles = [this](std::vector<std::string> files) { take(std::move(files)); };
    AddStep(std::make_unique<CPictureChoicePage>(
        *this, pictures, CPictureChoicePage::Choice{candidates, previews, skipsImages, takeFiles}));
    for (const auto make : {MakeTemplatePage, MakeOptionsPage, MakeFinishPage})
        AddStep(make(*this));
    restorePlace();
    CreateSteps();
    // Without candidates the picture step stays, even if the user wanted to skip it.
    if (skipsImages && !candidates.empty()) SkipFirstStep();
    return false;
}

// The setting is written even if the choice is the same. The early return then keeps galleries
// that are still current, so going back and forth without a change costs nothing.
void CHtmlPublishDlg::take(std::vector<std::string> chosen) {
    SettingsWriteDword(section, "bSkipImageSelectPage", skipsImages);
    if (chosen == selected) return;
    selected = std::move(chosen);
    imagesChanged = true;
    preview.MarkStale();
    album.MarkStale();
}

void CHtmlPublishDlg::restorePlace() {
    const auto read = [](const char* name) { return SettingsReadInt(section, name, 0, 0, 32768); };
    const RECT least = GetWindowRect(*this);
    const int x = read("iX"), y = read("iY"), width = read("iCX"), height = read("iCY");
    // The saved size counts only where it exceeds the present one: with 600 x 400 now and 500 x
    // 450 saved, the window gets 600 x 450.
    const RECT wanted{x, y, x + std::max<int>(width, least.width()), y + std::max<int>(height, least.height())};
    const RECT screen = GetWorkArea(*this);
    // The whole window must fit: on a work area from 0 to 1280, a window saved at 900 with a width
    // of 600 would end at 1500, so it stays where it is.
    const bool isSeen = wanted.left >= screen.left && wanted.top >= screen.top && wanted.right <= screen.right &&
                        wanted.bottom <= screen.bottom; // the screen may be smaller than before
    if (x && y && width && height && isSeen)
        MoveWindow(*this, wanted.left, wanted.top, wanted.width(), wanted.height(), true);
}

// The window still has its place during WM_DESTROY, so this is the last chance to read it.
void CHtmlPublishDlg::OnDestroy() {
    const RECT place = GetWindowRect(*this);
    SettingsWriteInt(section, "iX", place.left);
    SettingsWriteInt(section, "iY", place.top);
    SettingsWriteInt(section, "iCX", place.width());
    SettingsWriteInt(section, "iCY", place.height());
    Default();
}

// ---- galleries ------------------------------------------------------------------------------------------------------

// The progress window is hidden during questions.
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

// Renew() deletes the former gallery first, so after a failure there is no old one to fall back
// on.
bool CHtmlPublishDlg::Generate(CGalleryFolder& target, const std::vector<std::string>& pictures) {
    const auto folder = target.Renew();
    if (!folder) {
        AppMessageBox(*this, folder.error().text);
        return false;
    }
    for (const std::string& path : readable)
        host.AllowReading(path);
    std::string page;
    {
        CPublishProgressWnd window;
        window.Create(*this, GetWindowText(*this), int(pictures.size()));
        progress = &window;
        // The callback refers to the local window, so it's taken from the host before the block
        // ends. The status counts from 1: with 3 pictures, done = 0 shows 1 of 3, and done = 3
        // still shows 3 of 3.
        host.SetProgress([&](int done, int total) {
            window.SetStatus(std::min(done + 1, total), total, ids::MakingGallery);
            window.SetPosition(done);
            return window.Continue();
        });
        page = host.CallGenerateAlbum(pictures, parameters, *folder);
        host.SetProgress({});
        // From here on, dialogs() must not touch the window, which is destroyed at the end of the
        // block.
        progress = nullptr;
    }
    if (!page.empty()) {
        target.SetStartPage(page);
        return true;
    }
    target.Clear(); // an incomplete gallery may have filled the disk
    // Silent after a cancel or if the user has already seen the problem; a problem without a text
    // gets the general message.
    const CScriptHost::Problem& problem = host.GetError();
    if (!host.WasCancelled() && !problem.wasShown)
        AppMessageBox(*this, problem.text.empty() ? GetAppText(ids::GalleryFailed) : problem.text);
    return false;
}
