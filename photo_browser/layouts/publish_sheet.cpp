/*
 * Runs the wizard from the first step to the closing of its window and holds what the steps share:
 * the chosen pictures, the composer with the pages, and the flags that tell whether work could be
 * lost. Run prepares the composer before the dialog opens, and OnInitDialog then adds the steps in
 * the order in which the user meets them. hasHandwork and areKept together decide whether
 * cancelling asks first and whether the end of the session stores a copy. Size and choices go to
 * the settings when the window is destroyed.
 */
#include "photo_browser/layouts/publish_sheet.h"

#include <algorithm>

#include "KPX5Res_page_output_ids.h"
#include "KPX5Res_page_wizard_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/long_wait.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/stored_lengths.h"
#include "photo_browser/editor_views/page_output.h"
#include "photo_browser/files/read_picture.h"
#include "photo_browser/publishing/picture_choice_page.h"
#include "platform/base/path.h"
#include "platform/base/places.h"

namespace ids = KPX5Res_ids;

std::string CPublishSheet::GetTemplateFolder() { return path::join(path::parent(programFolder()), "Publish"); }

CPublishSheet::CPublishSheet(HWND owner, std::vector<std::string> files, CAppContext& context, KpxContext previews,
                             std::string templateFolder)
    : CWizardDlg(ids::PageWizard, owner,
                 {ids::PageStepTitle, ids::PageStepDescription, ids::PageHeadLine, ids::PageStepPlace,
                  ids::PageWizardBack, ids::PageWizardNext})
    , candidates(std::move(files))
    , context(context)
    , previews(previews)
    , templateFolder(std::move(templateFolder))
    , composer(previews)
    , placeMethod(SettingsReadInt(section, "PlaceMethod", inOrder, inOrder, byHand))
    , owner(owner)
    , skipsImages(SettingsReadDword(section, "SkipImageSelectPage", 0)) {}

CPublishSheet::~CPublishSheet() = default;

void CPublishSheet::Run() {
    const auto started = composer.Initialize();
    if (!started) return void(AppMessageBox(owner, started.error().text));
    {
        // The inner block ends this scope as soon as the dialog has closed, before the main frame
        // is called below.
        const ModalScope modal(owner);
        DoModal();
    }
    MainFrameServices* const frame = GetMainFrame();
    // Closing the wizard has brought the browser to the front.
    if (goesOnInEditor && frame) frame->FindGallery({}, nullptr);
}

const MessageMap& CPublishSheet::GetMessageMap() const {
    static const MessageMap map{
        CWizardDlg::GetMessageMap(),
        on<WM_DESTROY>(&CPublishSheet::OnDestroy),
        on<WM_ENDSESSION>(&CPublishSheet::OnEndSession),
        command(ids::PageWizardBack, &CPublishSheet::OnBack),
        command(ids::PageWizardNext, &CPublishSheet::OnNext),
    };
    return map;
}

bool CPublishSheet::OnInitDialog() {
    CDialog::OnInitDialog();
    constexpr CPictureChoicePage::Controls pictures = {{ids::PageImagePage, ids::PageImageStep, ids::PageImageStepText},
                                                       ids::PageImages,
                                                       ids::ChosenPageImages,
                                                       ids::ChooseAllPageImages,
                                                       ids::ChooseNoPageImages,
                                                       ids::SkipPageImages};
    const auto takeFiles = [this](std::vector<std::string> files) { chosen = std::move(files); };
    AddStep(std::make_unique<CPictureChoicePage>(
        *this, pictures, CPictureChoicePage::Choice{candidates, previews, skipsImages, takeFiles}));
    for (const auto make : {MakeTemplateStep, MakePlaceStep, MakePagesStep})
        AddStep(make(*this));
    // Comes before CreateSteps, so that the steps are created in a window that has its final size
    // already.
    restoreSize();
    CreateSteps();
    // Without candidates the wizard stays at the first step, even if the user prefers to skip it.
    if (skipsImages && !candidates.empty()) SkipFirstStep();
    return false;
}

// Asks only if the user has changed pages by hand; others can be made again in a moment.
void CPublishSheet::OnCancel() {
    if (!hasHandwork || areKept || MayLeave()) CWizardDlg::OnCancel();
}

void CPublishSheet::OnEndSession() {
    IVnxDocument* const pages = composer.GetDocument();
    // Nobody can be asked any more when the session ends, so the pages that OnCancel would ask
    // about are stored instead. There may be no document yet.
    if (pages && hasHandwork && !areKept) KeepUnsavedPages(*pages, GetAppText(ids::UnnamedPages));
}

void CPublishSheet::NoteHandwork() {
    // A change after saving or printing makes the pages unsaved again, so both flags have to be
    // set together.
    hasHandwork = true;
    areKept = false;
}

bool CPublishSheet::Save() {
    const std::string file = PublishSave(*this, *composer.GetDocument());
    if (file.empty()) return false;
    composer.NoteSaved(file);
    areKept = true;
    return true;
}

bool CPublishSheet::ReadAhead(const std::string& path) {
    // The composer is told first which picture to expect, and the wait then polls until it is
    // ready. If the user gives up, the empty list withdraws the request; after success it stands,
    // so the caller can place the picture.
    composer.ExpectPictures({path});
    const bool isRead = WaitPatiently(
        *this, {GetAppText(ids::PlacingTitle), ReadingText(path), [&] { return composer.IsReady(path); }});
    if (!isRead) composer.ExpectPictures({});
    return isRead;
}

bool CPublishSheet::MayLeave() {
    // The lambda ends the modal scope before Save opens a dialog of its own. Yes counts only if
    // saving succeeds: if the user cancels the file dialog, Save returns false and the wizard
    // stays open.
    const int answer = [&] {
        const ModalScope modal(*this);
        return ShowMessage(*this, GetAppText(ids::PagesNotKept), GetWindowText(*this), MessageSign::Question,
                           {{IDYES, GetAppText(ids::SavePagesButton)},
                            {IDNO, GetAppText(ids::DropPagesButton)},
                            {IDCANCEL, GetAppText(ids::StayAtPagesButton)}},
                           IDYES, IDCANCEL);
    }();
    return answer == IDNO || (answer == IDYES && Save());
}

// Limits the size to that of the screen, which may be smaller than before, and centres the window.
void CPublishSheet::restoreSize() {
    const auto read = [](const char* name) { return SettingsReadLength(section, name, 0, 0, 32768); };
    const RECT least = GetWindowRect(*this), screen = GetWorkArea(*this);
    // The screen has the last word: with 1500 stored, a dialog of 800 and a screen of 1280, the
    // width is 1280. If nothing is stored, 0 is read and the dialog keeps its own size.
    const int width = std::min<int>(std::max<int>(read("cx"), least.width()), screen.width()),
              height = std::min<int>(std::max<int>(read("cy"), least.height()), screen.height());
    if (width == least.width() && height == least.height()) return;
    MoveWindow(*this, (screen.left + screen.right - width) / 2, (screen.top + screen.bottom - height) / 2, width,
               height, true);
}

void CPublishSheet::OnDestroy() {
    // The window still exists during WM_DESTROY, so its size can be read here for restoreSize to
    // use next time.
    const RECT place = GetWindowRect(*this);
    SettingsWriteLength(section, "cx", place.width());
    SettingsWriteLength(section, "cy", place.height());
    SettingsWriteDword(section, "SkipImageSelectPage", skipsImages);
    SettingsWriteInt(section, "PlaceMethod", placeMethod);
    Default();
}
