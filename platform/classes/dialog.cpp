#include "platform/classes/dialog.h"

#include "platform/classes/failures.h"
#include "platform/classes/wait_cursor.h"
#include "platform/classes/win_app.h"

namespace {

// Tab and letters move through the whole dialog, not only through a page of it.
bool standsInDialog(HWND window) {
    while (GetWindowLong(window, GWL_STYLE) & WS_CHILD)
        if (window = GetParent(window); GetClassName(window) == "Dialog") return true;
    return false;
}

// The user can act while a dialog asks him, whatever the program was busy with.
class WaitPause {
public:
    WaitPause() { setWaitCursors(0); }
    ~WaitPause() { setWaitCursors(waits); }

private:
    int waits = waitCursors();
};

} // namespace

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

bool CDialog::Create(HWND parent) {
    HMODULE library = module ? module : GetResourceModule();
    if (const UINT* id = std::get_if<UINT>(&source)) {
        auto description = LoadDialogTemplate(library, *id);
        if (!description) return false;
        source = std::move(*description);
    }
    createWith(
        [&] { return CreateDialogIndirectParam(std::get<DialogTemplate>(source), library, parent, nullptr, 0); });
    return *this != nullptr;
}

int CDialog::DoModal() {
    WaitPause pause;
    if (!Create(owner ? owner : GetActiveWindow())) return -1;
    HWND dialog = *this;
    modal = true;
    auto result = RunModalDialog(dialog, [](MSG& message) {
        bool used = false;
        return !guarded([&] { used = GetApp() ? GetApp()->PreTranslateMessage(message) : preTranslate(message); }) ||
               used;
    });
    DestroyWindow(dialog);
    return int(result);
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

bool CDialog::PreTranslateMessage(MSG& message) {
    // A modal dialog's own loop looks at the keys.
    return !modal && !standsInDialog(*this) && IsDialogMessage(*this, message);
}

bool CDialog::OnInitDialog() {
    UpdateData(Exchange::Load);
    return true;
}

void CDialog::OnOK() {
    if (UpdateData(Exchange::Save)) EndDialog(*this, IDOK);
}

void CDialog::OnCancel() { EndDialog(*this, IDCANCEL); }
