#include "platform/classes/dialog.h"

#include "platform/classes/failures.h"
#include "platform/classes/modal_run.h"
#include "platform/classes/win_app.h"
#include "platform/windows/dialogs/dialog_window.h"

bool translateModal(MSG& message) {
    bool used = false;
    return !guarded([&] { used = GetApp() ? GetApp()->PreTranslateMessage(message) : preTranslate(message); }) || used;
}

bool translateDialogKeys(HWND dialog, MSG& message) {
    for (HWND each = dialog; GetWindowLong(each, GWL_STYLE) & WS_CHILD;)
        if (each = GetParent(each); GetClassName(each) == "Dialog") return false;
    return IsDialogMessage(dialog, message);
}

CDialog::CDialog(UINT templateId, HWND owner, HMODULE module)
    : source(templateId)
    , owner(owner)
    , module(module) {}

CDialog::CDialog(DialogTemplate description, HWND owner, HMODULE module)
    : source(std::move(description))
    , owner(owner)
    , module(module) {}

const MessageMap& CDialog::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_INITDIALOG>(&CDialog::OnInitDialog),
        command(IDOK, &CDialog::OnOK),
        command(IDCANCEL, &CDialog::OnCancel),
    };
    return map;
}

HMODULE CDialog::resources() const { return module ? module : GetResourceModule(); }

std::optional<DialogTemplate> CDialog::description() {
    const UINT* id = std::get_if<UINT>(&source);
    auto made = id ? LoadDialogTemplate(resources(), *id) : std::get<DialogTemplate>(source);
    if (made) PrepareTemplate(*made);
    return made;
}

SIZE CDialog::GetNaturalSize() {
    const auto built = description();
    return built ? dialogSize(*built) : SIZE{};
}

bool CDialog::Create(HWND parent) {
    auto built = description();
    if (!built) return false;
    createWith([&] { return CreateDialogIndirectParam(*built, resources(), parent, nullptr, 0); });
    return *this != nullptr;
}

int CDialog::DoModal() {
    return runModal(
        *this, [this] { return Create(owner ? owner : GetActiveWindow()); }, RunModalDialog);
}

bool CDialog::UpdateData(Exchange direction) {
    CDataExchange data(*this, direction);
    try {
        DoDataExchange(data);
        return true;
    } catch (const ExchangeFailed&) {
        return false;
    }
}

bool CDialog::PreTranslateMessage(MSG& message) { return translateDialogKeys(*this, message); }

bool CDialog::OnInitDialog() {
    UpdateData(Exchange::Load);
    return true;
}

void CDialog::OnOK() {
    if (UpdateData(Exchange::Save)) EndDialog(*this, IDOK);
}

void CDialog::OnCancel() { EndDialog(*this, IDCANCEL); }
