#include "photo_browser/shell/kpx_app.h"

#include "KPX5Res_main_frame_ids.h"
#include "KPX5Res_program_ids.h"
#include "browser_core/library.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/windows/format_text.h"

namespace {
constexpr int pumpTime = 100; // milliseconds
}

CKpxApp::CKpxApp() = default;
CKpxApp::~CKpxApp() = default;

const MessageMap& CKpxApp::GetMessageMap() const {
    static const MessageMap commands(CWinApp::GetMessageMap(), CommandFamily<CKpxApp>::GetAll());
    return commands;
}

bool CKpxApp::fail(const std::string& reason) {
    MessageBox(nullptr, formatText(GetAppText(KPX5Res_ids::ProgramCantStart), {reason}),
               GetAppText(KPX5Res_ids::ProgramName), MB_ICONERROR);
    exitCode = -1;
    return false;
}

// ---- results of the browser core ------------------------------------------------------------------------------------

// Results of the browser core are delivered only here: before each message, when idle, and in the loops of dialogs and
// menus. `pumping` prevents nested calls, since a result may open a dialog.
bool CKpxApp::pump() {
    if (!coreRuns || pumping) return false;
    pumping = true;
    const bool more = KpxCheckForEvents(pumpTime);
    pumping = false;
    return more;
}

bool CKpxApp::OnIdle(int count) {
    const bool more = pump();
    if (count <= 0 && frame) frame->UpdateIdle();
    return CWinApp::OnIdle(count) || more;
}

bool CKpxApp::PreTranslateMessage(MSG& message) {
    pump();
    if (CWinApp::PreTranslateMessage(message)) return true;
    // The shortcuts of the main window also work in floating panes. Their frames have no parent, unlike dialogs, which
    // are excluded.
    const HWND top = GetTopLevel(message.hwnd);
    return frame && *frame && top && top != HWND(*frame) && !GetParent(top) && IsWindowEnabled(top) &&
           IsWindowEnabled(*frame) && frame->PreTranslateMessage(message);
}

// ---- the skin -------------------------------------------------------------------------------------------------------

bool CKpxApp::ApplySkin(const std::string& name) {
    CSkin* skin = GetAppSkin();
    if (!skin) return false;
    if (const auto loaded = skin->Load(name); !loaded) {
        AppMessageBox(frame ? HWND(*frame) : nullptr,
                      formatText(GetAppText(KPX5Res_ids::SkinNotUsable), {loaded.error().text}));
        return false;
    }
    setTheme(skin->GetTheme());
    if (frame && *frame) {
        frame->OnSkinChanged();
        SendMessageToDescendants(*frame, MSG_SKIN_CHANGED);
    }
    return true;
}
