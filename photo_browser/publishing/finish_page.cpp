// The last step: shows, saves or uploads the gallery.
#include <algorithm>
#include <map>
#include <memory>
#include <utility>

#include "KPX5Res_gallery_wizard_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/long_wait.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/publishing/html_publish_dlg.h"
#include "photo_browser/publishing/wizard_pages.h"
#include "photo_browser/transfer/upload.h"
#include "platform/base/file.h"
#include "platform/base/file_stamp.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/failure_reason.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
class CHtmlPublishFinishPage : public CHtmlPublishPage {
public:
    explicit CHtmlPublishFinishPage(CHtmlPublishDlg& wizard)
        : CHtmlPublishPage({ids::GalleryFinishPage, ids::FinishStep, ids::FinishStepText}, wizard) {}

private:
    const MessageMap& GetMessageMap() const override;
    bool OnSetActive() override {
        if (!offer.empty()) SetDlgItemText(*this, ids::AboutSaving, std::exchange(offer, {}));
        return CHtmlPublishPage::OnSetActive();
    }
    void OnOpen();
    void OnSave();
    void OnUpload() {
        if (makeAlbum()) isKept |= UploadFolder(*this, wizard.album.GetFolder());
    }
    bool OnWizardNext() override;
    bool makeAlbum();
    std::string findReplaced(const std::string& folder) const;

    // Of the pictures in the present gallery.
    std::map<std::string, FileStamp> stamps;
    bool isKept = false; // whether the present gallery was saved or uploaded
    std::string offer;   // the original text beside "Save", while that tells where the gallery was copied
};

const MessageMap& CHtmlPublishFinishPage::GetMessageMap() const {
    static const MessageMap map{
        CHtmlPublishPage::GetMessageMap(),
        command(ids::OpenGallery, &CHtmlPublishFinishPage::OnOpen),
        command(ids::SaveGallery, &CHtmlPublishFinishPage::OnSave),
        command(ids::UploadGallery, &CHtmlPublishFinishPage::OnUpload),
    };
    return map;
}

// The user may have corrected a picture since the gallery was made. One that has gone meanwhile stays in it.
bool CHtmlPublishFinishPage::makeAlbum() {
    for (const std::string& file : wizard.selected)
        if (const auto now = FileStamp::of(file); now && std::exchange(stamps[file], *now) != *now)
            wizard.album.MarkStale();
    isKept = isKept && wizard.album.IsCurrent();
    return wizard.MakeAlbum();
}

// Asks before the gallery is lost, since users may think that this button saves it.
bool CHtmlPublishFinishPage::OnWizardNext() {
    if (isKept && wizard.album.IsCurrent()) return true;
    const ModalScope modal(*this);
    return ShowMessage(*this, GetAppText(ids::GalleryNotUsed), GetWindowText(wizard), MessageSign::Question,
                       {{IDYES, GetAppText(ids::LeaveGallery)}, {IDCANCEL, GetAppText(ids::StayAtGallery)}}, IDCANCEL,
                       IDCANCEL) == IDYES;
}

void CHtmlPublishFinishPage::OnOpen() {
    if (!makeAlbum()) return;
    if (const auto shown = wizard.album.Show(); !shown) AppMessageBox(*this, shown.error().text);
}

// Returns a name that the gallery and the folder have in common, or "".
std::string CHtmlPublishFinishPage::findReplaced(const std::string& folder) const {
    const auto names = wizard.album.GetTopEntries();
    const auto isThere = [&](const std::string& name) { return bool(fileInfo(path::join(folder, name))); };
    const auto found = std::ranges::find_if(names, isThere);
    return found == names.end() || path::sameFile(folder, wizard.album.GetFolder()) ? "" : path::fileName(*found);
}

void CHtmlPublishFinishPage::OnSave() {
    std::string folder = SettingsReadString(CHtmlPublishDlg::section, "cLastPath", homeFolder());
    // The gallery's files would lie among the user's folders.
    if (folder == homeFolder()) folder = path::join(folder, GetWindowText(wizard));
    // Galleries are saved beside each other, not inside.
    if (!BrowseForFolder(*this, ids::SaveGalleryTitle, folder, FolderShown::Around)) return;
    SettingsWriteString(CHtmlPublishDlg::section, "cLastPath", folder);
    if (!makeAlbum()) return;
    const std::string name = displayText(path::fileName(folder)), replaced = findReplaced(folder);
    const std::string question = formatText(GetAppText(ids::ReplaceInFolder), {name, replaced});
    if (!replaced.empty() && AppMessageBox(*this, question, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES)
        return;
    const auto copied = std::make_shared<Result<void>>();
    const bool isWhole =
        WorkPatiently(*this, {.caption = GetWindowText(wizard), .status = GetAppText(ids::CopyingGallery)},
                      [copied, gallery = wizard.album.GetFolder(), folder](const std::stop_token& stop) {
                          *copied = CGalleryFolder::Copy(gallery, folder, stop);
                      });
    isKept |= isWhole && *copied;
    if (isWhole && *copied) {
        if (offer.empty()) offer = GetDlgItemText(*this, ids::AboutSaving);
        SetDlgItemText(*this, ids::AboutSaving, formatText(GetAppText(ids::GalleryCopied), {name}));
        return;
    }
    std::string message =
        isWhole ? formatText(GetAppText(ids::GalleryNotCopied), {FailureReason(copied->error())}) : "";
    if (!replaced.empty())
        message += (message.empty() ? "" : "\n\n") + formatText(GetAppText(ids::GalleriesMixed), {name});
    if (!message.empty()) AppMessageBox(*this, message);
}
} // namespace

std::unique_ptr<CWizardPage> MakeFinishPage(CHtmlPublishDlg& wizard) {
    return std::make_unique<CHtmlPublishFinishPage>(wizard);
}
