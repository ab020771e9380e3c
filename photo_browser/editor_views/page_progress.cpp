#include "photo_browser/editor_views/page_progress.h"

namespace {
constexpr int steps = 1000;
constexpr uint64_t betweenLooks = 50; // milliseconds
} // namespace

HRESULT PageProgress::SetPos(const float* fraction, const char*) {
    if (GetTickCount64() < next) return S_OK;
    if (!window) {
        window.emplace();
        window->Create(owner, caption, steps);
        window->SetStatusText(status);
    }
    if (fraction) window->SetPosition(int(*fraction * steps));
    const bool goesOn = window->Continue();
    next = GetTickCount64() + betweenLooks;
    return goesOn ? S_OK : cancelled;
}
