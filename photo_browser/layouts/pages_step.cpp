// The last step: the pages are printed, saved, exported, or edited further.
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

    bool OnWizardNext() override { return isKept || wizard.MayLeave(); }

private:
    const MessageMap& GetMessageMap() const override;
    bool OnSetActive() override {
        isKept = false;
        for (const auto& [label, offer] : std::exchange(offers, {}))
            SetDlgItemText(*this, label, offer);
        return CPublishPage::OnSetActive();
    }
    // A test print of a few pages doesn't keep those that the user has arranged himself.
    void OnPrint() {
        const PrintedPages printed =
            PublishPrint(*this, GetAppText(ids::PageJobTitle), *wizard.composer.GetDocument(), nullptr);
        if (printed == PrintedPages::Some && wizard.hasHandwork)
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
        isKept = true;
        wizard.hasHandwork = false;
        tell(label, doneText);
    }
    // The line beside the button says that it worked, else nobody sees it.
    void tell(int label, UINT doneText) {
        offers.emplace(label, GetDlgItemText(*this, label));
        SetDlgItemText(*this, label, GetAppText(doneText));
    }
    void OnEdit();

    bool isKept = false;               // the pages as they are now are somewhere else as well
    std::map<int, std::string> offers; // what stood there before, by label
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

// The editor has told why it doesn't take them, or the user wants to go on with what is open there.
void CPublishFinish::OnEdit() {
    wizard.goesOnInEditor = wizard.composer.OpenInEditor(wizard.context);
    if (wizard.goesOnInEditor)
        EndDialog(wizard, IDOK);
    else
        SetForegroundWindow(wizard); // the editor may have come over it
}

} // namespace

std::unique_ptr<CWizardPage> MakePagesStep(CPublishSheet& wizard) { return std::make_unique<CPublishFinish>(wizard); }
