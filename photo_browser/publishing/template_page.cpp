// The second step: the user chooses a template.
#include "KPX5Res_gallery_wizard_ids.h"
#include "interface/hyper_link.h"
#include "interface/template_preview.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/publishing/html_publish_dlg.h"
#include "photo_browser/publishing/template_rows.h"
#include "photo_browser/publishing/wizard_pages.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/associations.h"

namespace ids = KPX5Res_ids;

namespace {
class CHtmlPublishTemplatePage : public CHtmlPublishPage {
public:
    explicit CHtmlPublishTemplatePage(CHtmlPublishDlg& wizard)
        : CHtmlPublishPage({ids::GalleryTemplatePage, ids::TemplateStep, ids::TemplateStepText}, wizard) {}

    // CWizardDlg asks this whenever it updates its buttons and again before it leaves the page, so
    // Next needs a selected template.
    bool CanGoOn() const override { return chosen(); }
    HWND GetFirstField() const override { return list; }
    bool OnWizardNext() override;

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnCategory() { showCategory(); }
    void OnItemChanged(const NMLISTVIEW& change);
    void OnMoreTemplates();
    void showCategory();
    void showChosen();
    // ShowTemplates() stores a CTemplatePackage with each item, which makes the cast valid. The
    // callers take null to mean that no template is selected.
    CTemplatePackage* chosen() const {
        return static_cast<CTemplatePackage*>(list.GetItemObject(list.GetSelectedItem()));
    }

    // Holds the packages to which the items of the list and, after a successful Next,
    // wizard.package point. Filling it anew would need both to be reset.
    CTemplateList templates;
    CComboBox categories;
    CPreviewList list;
    CTemplatePreview preview;
    CHyperLink more;
    // True while showCategory() replaces the items; OnItemChanged() then ignores the notifications
    // this causes.
    bool isFilling = false;
};

const MessageMap& CHtmlPublishTemplatePage::GetMessageMap() const {
    static const MessageMap map{
        CHtmlPublishPage::GetMessageMap(),
        notice(CBN_SELCHANGE, ids::TemplateCategory, &CHtmlPublishTemplatePage::OnCategory),
        notify(LVN_ITEMCHANGED, ids::GalleryTemplates, &CHtmlPublishTemplatePage::OnItemChanged),
        command(ids::MoreTemplates, &CHtmlPublishTemplatePage::OnMoreTemplates),
    };
    return map;
}

bool CHtmlPublishTemplatePage::OnInitDialog() {
    const CWaitCursor busy;
    categories.Attach(GetDlgItem(*this, ids::TemplateCategory));
    preview.Attach(GetDlgItem(*this, ids::TemplatePicture));
    more.ModifyLinkStyle(0, LinkTellsParent);
    more.Attach(GetDlgItem(*this, ids::MoreTemplates));
    list.Attach(GetDlgItem(*this, ids::GalleryTemplates));
    list.Setup({.width = 68, .height = 50, .textHeight = 9});
    list.SetIconSpacing(90, 85);
    templates.Fill(wizard.templateFolder, "*.kht");
    for (const std::string& category : templates.categories)
        categories.AddString(category);
    categories.SetCurSel(categories.GetCount() - 1); // the last category contains all templates
    // Selecting an entry by program sends no CBN_SELCHANGE, so the list has to be filled
    // explicitly.
    showCategory();
    return CHtmlPublishPage::OnInitDialog();
}

// Deleting, inserting and selecting items would update the description and preview again and
// again. They are updated once at the end instead, which also covers a category without templates,
// where no item gets selected.
void CHtmlPublishTemplatePage::showCategory() {
    isFilling = true;
    ShowTemplates(list, templates, categories.GetText(categories.GetCurSel()));
    isFilling = false;
    showChosen();
}

void CHtmlPublishTemplatePage::OnItemChanged(const NMLISTVIEW& change) {
    // The exclusive or leaves the bits that have changed. From focused (1) to focused and selected
    // (3) gives 2, the selection bit; from 2 to 3 gives 1, a mere change of focus, which is
    // ignored.
    if (!isFilling && (change.uNewState ^ change.uOldState) & LVIS_SELECTED) showChosen();
}

void CHtmlPublishTemplatePage::showChosen() {
    CTemplatePackage* package = chosen();
    SetDlgItemText(*this, ids::AboutTemplate, package ? package->GetDescription() : "");
    preview.SetImage(package ? package->GetPreview() : 0);
    // Makes the wizard call CanGoOn() again, as the selection may have appeared or gone.
    wizard.ShowButtons();
}

void CHtmlPublishTemplatePage::OnMoreTemplates() {
    if (auto opened = openFiles({wizard.templateFolder}); !opened) AppMessageBox(*this, opened.error().text);
}

bool CHtmlPublishTemplatePage::OnWizardNext() {
    CTemplatePackage* package = chosen();
    if (!package) return false;
    if (package == wizard.package) return true; // its script is loaded already
    const CWaitCursor busy;
    // Cleared before anything can fail. Otherwise, after a failed attempt, going back to the
    // former template would take the shortcut above although its script may no longer be the one
    // in the host.
    wizard.package = nullptr;
    const std::string folder = package->ExtractAll();
    // Setup() runs only if unpacking returned a folder. The message below is left out if the host
    // has already shown its error itself.
    if (folder.empty() || !wizard.host.Setup(folder)) {
        if (folder.empty() || !wizard.host.GetError().wasShown)
            AppMessageBox(*this, folder.empty() ? GetAppText(ids::TemplateNotUnpacked) : wizard.host.GetError().text);
        return false;
    }
    wizard.package = package;
    // Reached only after the script was loaded, so a failed attempt leaves these marks as they
    // were. Choosing the same template again returns earlier and marks nothing as changed.
    wizard.templateChanged = wizard.imagesChanged = true;
    wizard.preview.MarkStale();
    wizard.album.MarkStale();
    return true;
}
} // namespace

std::unique_ptr<CWizardPage> MakeTemplatePage(CHtmlPublishDlg& wizard) {
    return std::make_unique<CHtmlPublishTemplatePage>(wizard);
}
