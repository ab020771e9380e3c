#include "interface/drawing_progress.h"

namespace {
constexpr int steps = 1000;
constexpr uint64_t betweenLooks = 50; // milliseconds between checks for messages
} // namespace

HRESULT DrawingProgress::SetPos(const float* fraction, const char*) {
    if (GetTickCount64() < next) return S_OK;
    if (!window) {
        window = makeWindow();
        window->ignoresLaterKeys = false; // who saves while writing on a page goes on with the same text
        window->Create(owner, caption, steps);
        window->SetStatusText(status);
    }
    if (fraction) window->SetPosition(int(*fraction * steps));
    const bool goesOn = window->Continue();
    next = GetTickCount64() + betweenLooks;
    return goesOn ? S_OK : cancelled;
}

HRESULT DrawingProgress::Show(bool show) { // hides the window; the next position shows it again
    if (!show) window.reset();
    return S_OK;
}
