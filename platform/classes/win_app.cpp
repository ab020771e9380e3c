#include "platform/classes/win_app.h"

#include "platform/base/memory_block.h"
#include "platform/base/message_queue.h"
#include "platform/base/work_queue.h"
#include "platform/classes/failures.h"
#include "platform/shell/volumes.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/modal_loop.h"

namespace {
CWinApp* application = nullptr;
HMODULE resources = nullptr;
} // namespace

CWinApp* GetApp() { return application; }
HMODULE GetResourceModule() { return resources; }
void SetResourceModule(HMODULE module) { resources = module; }

CWinApp::CWinApp() {
    application = this;
    SetIdleHook([this](int count) {
        bool more = false;
        guarded([&] { more = OnIdle(count); });
        return more;
    });
}

CWinApp::~CWinApp() {
    SetIdleHook({});
    application = nullptr;
}

int CWinApp::Main(int count, const char* const* given) {
    shareFreeMemory();
    arguments.assign(given + (count > 0), given + count);
    for (const std::string& each : arguments)
        commandLine += (commandLine.empty() ? "" : " ") + each;
    bool started = false;
    guarded([&] { started = InitInstance(); });
    exitCode = started ? Run() : 1;
    (void)silentMounts(); // checks for disks that don't answer, so that they don't delay the end
    WorkQueue::stopLasting();
    guarded([&] { exitCode = ExitInstance(); });
    return exitCode;
}

int CWinApp::Run() {
    ModalLoop loop;
    loop.done = [] { return false; };
    loop.translate = [this](MSG& message) {
        bool used = false;
        return !guarded([&] { used = PreTranslateMessage(message); }) || used;
    };
    loop.run();
    MSG quit;
    GetMessage(&quit);
    return int(quit.wParam);
}

bool CWinApp::OnIdle(int count) {
    if (count == 0 && mainWindow && IsWindowVisible(*mainWindow)) {
        HWND window = *mainWindow;
        SendMessage(window, WM_IDLEUPDATECMDUI, true);
        SendMessageToDescendants(window, WM_IDLEUPDATECMDUI, true);
    }
    return false;
}

bool preTranslate(MSG& message, HWND last) {
    for (HWND each = message.hwnd; each; each = GetParent(each)) {
        // A window that is disabled by a modal dialog must not handle the dialog's keys.
        if (!IsWindowEnabled(each) && each == GetTopLevel(each)) return false;
        if (CWnd* object = CWnd::FromHandle(each); object && object->PreTranslateMessage(message)) return true;
        if (each == last || !IsWindow(each)) return false;
    }
    return false;
}

bool CWinApp::PreTranslateMessage(MSG& message) {
    if (!message.hwnd) return deliver(MessageEntry::Message, message.message, 0, message).has_value();
    return preTranslate(message, mainWindow ? HWND(*mainWindow) : nullptr);
}

void CWinApp::OnFailure(const std::string& text) {
    MessageBox(GetActiveWindow(), text, mainWindow ? GetWindowText(*mainWindow) : std::string(), MB_ICONWARNING);
}

void mainWindowGone(const CWnd& window) {
    if (!application || application->mainWindow != &window) return;
    application->mainWindow = nullptr;
    PostQuitMessage(application->exitCode);
}
