/*
 * Connects to TWAIN through a child window of its own, which receives the messages of the source
 * and the scanned pages. Open() creates the session, Start() selects a source and begins, and the
 * window then closes itself when the source is done. Until Start() has succeeded, the caller's
 * pointer owns the session, so leaving early ends it.
 */
#include "photo_browser/acquisition/scan_session.h"

#include "KPX5Res_scanning_ids.h"
#include "interface/modal_state.h"
#include "interface/own_messages.h"
#include "photo_browser/acquisition/scan_source_dialog.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/base/memory_block.h"

namespace ids = KPX5Res_ids;

std::unique_ptr<CScanSession> CScanSession::Open(HWND window) {
    auto session = std::make_unique<CScanSession>();
    if (!session->Create(window, 0, {}, WS_CHILD)) return nullptr;
    CTwain& twain = session->twain;
    TW_IDENTITY first;
    const bool isOpen = twain.OpenSourceManager(*session);
    // The user has cancelled, so no error is shown.
    if (isOpen && twain.GetAnswer() == TWRC_CANCEL) return nullptr;
    if (isOpen && twain.GetNextSource(first)) return session;
    AppMessageBoxId(window, isOpen ? ids::NoScanner : ids::ScannersMissing);
    return nullptr;
}

std::vector<std::string> CScanSession::GetSources() {
    std::vector<std::string> names;
    for (TW_IDENTITY each; twain.GetNextSource(each);)
        names.push_back(each.ProductName);
    return names;
}

void CScanSession::Start(std::unique_ptr<CScanSession> session, const std::string& source, int count, Take take) {
    // Set before Acquire(), so that it is there when the first page arrives.
    session->take = std::move(take);
    if (!session->twain.SelectSourceByName(source) || !session->twain.Acquire(count)) {
        AppMessageBoxId(GetParent(*session), ids::ScannerNotChosen);
        // The session is destroyed on return, as it hasn't been handed over to its window.
        return;
    }
    LiveWithWindow(std::move(session));
}

LRESULT CScanSession::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == MSG_IMAGE_SCANNED) {
        // The receiver of the page has to free its memory.
        if (wParam == 0 && lParam) take(HGLOBAL(lParam));
        return 0;
    }
    // Compared with the state after ProcessMessage() to notice the one message that ends the work.
    const bool wasAtWork = twain.IsSourceEnabled();
    twain.ProcessMessage({*this, message, wParam, lParam});
    // Posted, so that it is handled after the posted pages.
    if (wasAtWork && !twain.IsSourceEnabled()) PostMessage(*this, WM_CLOSE);
    return CWnd::WindowProc(message, wParam, lParam);
}

// Asks for the source only if there are several, and requests a single page.
void ScanIntoWindow(HWND receiver) {
    auto session = CScanSession::Open(receiver);
    if (!session) return;
    const std::vector<std::string> sources = session->GetSources();
    std::string source = sources.empty() ? "" : sources[0];
    if (sources.size() > 1) {
        const ModalScope modal(receiver);
        CTwainSourceDialog dialog(receiver, sources);
        if (dialog.DoModal() != IDOK) return;
        source = dialog.source;
    }
    CScanSession::Start(std::move(session), source, 1, [receiver](HGLOBAL page) {
        // The receiver may have been destroyed meanwhile. If the message can't be posted, nobody
        // else would free the page.
        if (!PostMessage(receiver, MSG_IMAGE_SCANNED, 0, LPARAM(page))) GlobalFree(page);
    });
}
