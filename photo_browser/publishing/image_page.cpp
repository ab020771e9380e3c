// The first step: which of the pictures the gallery shows.
#include "KPX5Res_gallery_wizard_ids.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/publishing/html_publish_dlg.h"
#include "photo_browser/publishing/wizard_pages.h"
#include "platform/base/path.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
// Item i of the list is candidate i of the wizard. OnWizardNext() relies on that to turn marks
// back into paths, so the list must not be sorted or filtered.
class CHtmlPublishImagePage : public CHtmlPublishPage {
public:
    explicit CHtmlPublishImagePage(CHtmlPublishDlg& wizard)
        : CHtmlPublishPage({ids::GalleryImagePage, ids::ImageStep, ids::ImageStepText}, wizard) {}

    // The answer changes with the marks, so showCount() has the wizard update its buttons each
    // time.
    bool CanGoOn() const override { return images.CountMarked() > 0; }
    bool OnWizardNext() override;

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    // Serves both directions of the exchange; what the user has ticked reaches the wizard only
    // with UpdateData() in OnWizardNext().
    void DoDataExchange(CDataExchange& data) override { DDX_Check(data, ids::SkipImagePage, wizard.skipsImages); }
    void markAll(int mark);
    void OnMarkAll() { markAll(1); }
    void OnMarkNone() { markAll(0); }
    void OnMarkChanged() { showCount(); }
    void showCount();

    CPreviewList images;
};

const MessageMap& CHtmlPublishImagePage::GetMessageMap() const {
    static const MessageMap map{
        CHtmlPublishPage::GetMessageMap(),
        on<MSG_PREVIEW_LIST>(&CHtmlPublishImagePage::OnMarkChanged),
        command(ids::MarkAllImages, &CHtmlPublishImagePage::OnMarkAll),
        command(ids::MarkNoImages, &CHtmlPublishImagePage::OnMarkNone),
    };
    return map;
}

bool CHtmlPublishImagePage::OnInitDialog() {
    wizard.SetUpPictures(images, GetDlgItem(*this, ids::GalleryImages));
    // Added in the order of the candidates and marked from the start, so going on at once takes
    // them all.
    for (const std::string& file : wizard.candidates)
        images.AddFile(path::fileName(file), file, 1);
    images.StartLoading();
    showCount();
    return CHtmlPublishPage::OnInitDialog();
}

void CHtmlPublishImagePage::markAll(int mark) {
    for (int i = 0; i < images.GetItemCount(); ++i)
        images.SetItemMark(i, mark);
    showCount();
}

void CHtmlPublishImagePage::showCount() {
    SetDlgItemText(*this, ids::MarkedImages,
                   formatText(GetAppText(ids::ImagesMarked), {images.CountMarked(), images.GetItemCount()}));
    wizard.ShowButtons();
}

// Collects the marked paths in the order of the candidates: marks 1, 0, 1 on a, b, c give a, c. If
// that equals the former choice, nothing becomes stale and finished galleries can be used again.
bool CHtmlPublishImagePage::OnWizardNext() {
    std::vector<std::string> chosen;
    for (size_t i = 0; i < wizard.candidates.size(); ++i)
        if (images.GetItemMark(int(i))) chosen.push_back(wizard.candidates[i]);
    if (chosen != wizard.selected) {
        wizard.selected = std::move(chosen);
        wizard.imagesChanged = true;
        wizard.preview.MarkStale();
        wizard.album.MarkStale();
    }
    // Has to come before the setting is written, which would otherwise get the old state of the
    // check box.
    UpdateData(Exchange::Save);
    SettingsWriteDword(CHtmlPublishDlg::section, "bSkipImageSelectPage", wizard.skipsImages);
    return true;
}
} // namespace

std::unique_ptr<CHtmlPublishPage> MakeImagePage(CHtmlPublishDlg& wizard) {
    return std::make_unique<CHtmlPublishImagePage>(wizard);
}
