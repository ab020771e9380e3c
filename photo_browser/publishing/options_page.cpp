// The third step: the options of the template, with a preview of a few pictures.
#include <algorithm>

#include "KPX5Res_gallery_wizard_ids.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/template_package.h"
#include "photo_browser/previews/preview_list.h"
#include "photo_browser/publishing/controls_xml.h"
#include "photo_browser/publishing/html_publish_dlg.h"
#include "photo_browser/publishing/wizard_pages.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/choice_controls.h"

namespace ids = KPX5Res_ids;

namespace {
enum class Start { Stored, Proposed }; // the values from last time, or those that the template proposes

// Shows one option page at a time, on the place of a hidden control; the selector chooses which.
// The pages share one set of values, so what was entered on one page is kept while another is
// shown. A change only marks the preview and the album as stale. The wizard gets the values in
// takeValues(), when the user leaves the step or asks for a preview.
class CHtmlPublishOptionsPage : public CHtmlPublishPage {
public:
    explicit CHtmlPublishOptionsPage(CHtmlPublishDlg& wizard)
        : CHtmlPublishPage({ids::GalleryOptionsPage, ids::OptionsStep, ids::OptionsStepText}, wizard) {}

    bool OnSetActive() override;
    bool OnWizardNext() override;
    bool OnWizardBack() override { return OnWizardNext(); } // keeps what was typed
    // Without a start, GetNextDlgTabItem() finds the first field with a tab stop. A template
    // without options has no pages, hence the null.
    HWND GetFirstField() const override {
        return pages.empty() ? nullptr : GetNextDlgTabItem(*pages.front().page, nullptr, false);
    }

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnSize(int kind, SIZE client);
    void OnSelector() { showPage(); }
    void OnMarkChanged();
    void OnPreview();
    void OnDefaults() { buildPages(Start::Proposed); }

    void fillImages();
    void buildPages(Start start);
    void showPage();
    void valueChanged();
    void takeValues();

    CComboBox selector;
    CPreviewList images;
    CTemplateParams values;
    std::vector<OptionPageEntry> pages; // declared after the values, so that they are destroyed first
};

const MessageMap& CHtmlPublishOptionsPage::GetMessageMap() const {
    static const MessageMap map{
        CHtmlPublishPage::GetMessageMap(),
        on<WM_SIZE>(&CHtmlPublishOptionsPage::OnSize),
        on<MSG_PREVIEW_LIST>(&CHtmlPublishOptionsPage::OnMarkChanged),
        notice(CBN_SELCHANGE, ids::OptionSelector, &CHtmlPublishOptionsPage::OnSelector),
        command(ids::PreviewGallery, &CHtmlPublishOptionsPage::OnPreview),
        command(ids::TemplateDefaults, &CHtmlPublishOptionsPage::OnDefaults),
    };
    return map;
}

bool CHtmlPublishOptionsPage::OnInitDialog() {
    selector.Attach(GetDlgItem(*this, ids::OptionSelector));
    wizard.SetUpPictures(images, GetDlgItem(*this, ids::PreviewImages), wizard.previews, true);
    // This control only marks the area for the option pages. Hidden windows keep their rectangle,
    // which showPage() reads.
    ShowWindow(GetDlgItem(*this, ids::OptionPlace), SW_HIDE);
    return CHtmlPublishPage::OnInitDialog();
}

bool CHtmlPublishOptionsPage::OnSetActive() {
    // Both flags are cleared as they are read, so returning to this step without new pictures or
    // another template keeps the marks and the entered values.
    if (std::exchange(wizard.imagesChanged, false)) fillImages();
    if (std::exchange(wizard.templateChanged, false)) buildPages(Start::Stored);
    return CHtmlPublishPage::OnSetActive();
}

void CHtmlPublishOptionsPage::fillImages() {
    // At least one picture is marked, even if the template asks for none. With a count of 3 the
    // first three are marked, since the number of items is read before each file is added.
    const int marked = std::max(wizard.package->GetPreviewImageCount(), 1);
    images.StopLoading();
    images.DeleteAllItems();
    // Item i must belong to wizard.selected[i], because OnPreview() finds the marked files by
    // index.
    for (const std::string& file : wizard.selected)
        images.AddFile(path::fileName(file), file, images.GetItemCount() < marked);
    images.FitNames(98);
    images.StartLoading();
    OnMarkChanged();
}

void CHtmlPublishOptionsPage::OnMarkChanged() {
    wizard.preview.MarkStale();
    EnableWindow(GetDlgItem(*this, ids::PreviewGallery), images.CountMarked() > 0);
}

// ---- pages of options -----------------------------------------------------------------------------------------------

void CHtmlPublishOptionsPage::buildPages(Start start) {
    // The pages go before the values that they were built on, as in the destructor.
    pages.clear();
    values.Clear();
    selector.ResetContent();
    const std::string controls = path::findInFolder(wizard.host.GetTemplateFolder(), "controls.xml");
    values.SetFile(wizard.package->GetSettingsFile(), start == Start::Stored ? "default" : "");
    // A file that can't be read counts as an empty text.
    pages = LoadControlsXml(readTextFile(controls).valueOr({}), *this, values, [this] { valueChanged(); });
    // From here on both starts use the same name, so that takeValues() saves to where
    // Start::Stored loads from, even after the proposed values were chosen.
    values.SetFile(wizard.package->GetSettingsFile(), "default");
    // Each level is indented by four spaces, so an entry of depth 2 starts with eight. The depth
    // must not be negative, as it is converted to an unsigned size.
    for (const OptionPageEntry& entry : pages)
        selector.AddString(std::string(size_t(entry.depth) * 4, ' ') + entry.label);
    selector.SetCurSel(0);
    EnableWindow(selector, !pages.empty());
    // Proposed values replace the user's without a change in any field, so the results are marked
    // as stale here.
    if (start == Start::Proposed) valueChanged();
    showPage();
}

void CHtmlPublishOptionsPage::showPage() {
    const int chosen = selector.GetCurSel();
    RECT place = GetWindowRect(GetDlgItem(*this, ids::OptionPlace));
    // Converts both corners from screen to client coordinates, which MoveWindow() expects for a
    // child window.
    MapWindowPoints(nullptr, *this, reinterpret_cast<POINT*>(&place), 2);
    for (int i = 0; i < int(pages.size()); ++i) {
        const HWND page = *pages[size_t(i)].page;
        if (i == chosen) MoveWindow(page, place.left, place.top, place.width(), place.height(), true);
        ShowWindow(page, i == chosen ? SW_SHOWNA : SW_HIDE);
    }
}

void CHtmlPublishOptionsPage::OnSize(int, SIZE) {
    Default();
    // The size can change before OnInitDialog() has attached the selector. There are no pages to
    // place then.
    if (selector) showPage();
}

void CHtmlPublishOptionsPage::valueChanged() {
    wizard.preview.MarkStale();
    wizard.album.MarkStale();
}

void CHtmlPublishOptionsPage::takeValues() {
    wizard.parameters = values.BuildScript();
    wizard.readable = values.GetChosenPaths();
    (void)values.SaveAll(); // if they can't be stored, they are still used for this gallery
}

bool CHtmlPublishOptionsPage::OnWizardNext() {
    takeValues();
    return true;
}

void CHtmlPublishOptionsPage::OnPreview() {
    // A preview that is still current is shown again without generating it. Changed values and
    // changed marks both make it stale.
    if (!wizard.preview.IsCurrent()) {
        // Must come before Generate(), so that the wizard has the values as they are now in the
        // fields.
        takeValues();
        std::vector<std::string> marked;
        for (size_t i = 0; i < wizard.selected.size(); ++i)
            if (images.GetItemMark(int(i))) marked.push_back(wizard.selected[i]);
        if (!wizard.Generate(wizard.preview, marked)) return;
    }
    if (auto shown = wizard.preview.Show(); !shown) AppMessageBox(*this, shown.error().text);
}
} // namespace

std::unique_ptr<CWizardPage> MakeOptionsPage(CHtmlPublishDlg& wizard) {
    return std::make_unique<CHtmlPublishOptionsPage>(wizard);
}
