// The last step: the pages are printed, saved, exported or edited.
#include <map>
#include <utility>

#include "KPX5Res_page_wizard_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/editor_views/page_output.h"
#include "photo_browser/layouts/publish_sheet.h"
#include "photo_browser/shell/missing_component_dialog.h"

namespace ids = KPX5Res_ids;

namespace {
class CPublishFinish : public CPublishPage {
public:
    explicit CPublishFinish(CPublishSheet& wizard)
        : CPublishPage({ids::PageFinishPage, ids::PageFinishStep, ids::PageFinishStepText}, wizard) {}

    bool OnWizardNext() override { return wizard.areKept || wizard.MayLeave(); }

private:
    const MessageMap& GetMessageMap() const override;
    bool OnSetActive() override {
        for (const auto& [label, offer] : std::exchange(offers, {}))
            SetDlgItemText(*this, label, offer);
        return CPublishPage::OnSetActive();
    }
    // If the user has arranged pages, printing only some of them doesn't count as keeping them.
    void OnPrint() {
        const PrintedPages printed =
            PublishPrint(*this, GetAppText(ids::PageJobTitle), *wizard.composer.GetDocument(), nullptr);
        if (printed == PrintedPages::Some && wizard.hasHandwork && !wizard.areKept)
            tell(ids::AboutPrinting, ids::PagesPrinted);
        else
            keep(printed != PrintedPages::None, ids::AboutPrinting, ids::PagesPrinted);
    }
    void OnSave() { keep(wizard.Save(), ids::AboutSavingPages, ids::PagesSaved); }
    void OnExport() {
        if (HasFilterSupport(*this, wizard.context))
            keep(PublishExportPdf(*this, *wizard.composer.GetDocument()), ids::AboutExportingPages, ids::PagesExported);
    }
    void keep(bool isDone, int label, UINT doneText) {
        if (!isDone) return;
        wizard.areKept = true;
        tell(label, doneText);
    }
    // Shows the result in the line beside the button, since nothing else tells that it has worked.
    void tell(int label, UINT doneText) {
        offers.emplace(label, GetDlgItemText(*this, label));
        SetDlgItemText(*this, label, GetAppText(doneText));
    }
    void OnEdit();

    std::map<int, std::string> offers; // original texts of the changed labels
};

const MessageMap& CPublishFinish::GetMessageMap() const {
    static const MessageMap map{
        CPublishPage::GetMessageMap(),
        command(ids::PrintPages, &CPublishFinish::OnPrint),
        command(ids::SavePages, &CPublishFinish::OnSave),
        command(ids::ExportPages, &CPublishFinish::OnExport),
        command(ids::EditPages, &CPublishFinish::OnEdit),
    };
    return map;
}

// If the editor doesn't open the pages, the user knows why, and the wizard stays.
void CPublishFinish::OnEdit() {
    wizard.goesOnInEditor = wizard.composer.OpenInEditor(wizard.context);
    if (wizard.goesOnInEditor)
        EndDialog(wizard, IDOK);
    else
        SetForegroundWindow(wizard); // the editor may have come to the front
}

} // namespace

std::unique_ptr<CWizardPage> MakePagesStep(CPublishSheet& wizard) { return std::make_unique<CPublishFinish>(wizard); }
