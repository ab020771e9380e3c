// The last step: the pages are printed, saved, exported, or edited further.
#include "KPX5Res_page_wizard_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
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
        return CPublishPage::OnSetActive();
    }
    void OnPrint() {
        keep(PublishPrint(*this, GetAppText(ids::PageJobTitle), *wizard.composer.GetDocument(), nullptr));
    }
    void OnSave() { keep(wizard.Save()); }
    void OnExport() {
        if (HasFilterSupport(*this, wizard.context)) keep(PublishExportPdf(*this, *wizard.composer.GetDocument()));
    }
    void keep(bool isDone) {
        isKept |= isDone;
        wizard.hasHandwork &= !isDone;
    }
    void OnEdit();

    bool isKept = false; // the pages as they are now are somewhere else as well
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

void CPublishFinish::OnEdit() {
    if (wizard.composer.OpenInEditor(wizard.context)) return void(EndDialog(wizard, IDOK));
    SetForegroundWindow(wizard); // the editor may have come over it
    AppMessageBoxId(*this, ids::EditorRefusedPages);
}

} // namespace

std::unique_ptr<CWizardPage> MakePagesStep(CPublishSheet& wizard) { return std::make_unique<CPublishFinish>(wizard); }
