#include "photo_browser/editor_views/page_progress.h"

#include <optional>

#include "photo_browser/base/application.h"
#include "photo_browser/base/publish_progress_wnd.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/classes/wait_cursor.h"
#include "platform/objects/component.h"
#include "platform/windows/format_text.h"

namespace {
constexpr int steps = 1000;
constexpr uint64_t untilShown = 400, betweenLooks = 50; // milliseconds

class PageProgress final : public Component<IVnxProgress> {
public:
    PageProgress(HWND owner, std::string caption, std::string status)
        : owner(owner)
        , caption(std::move(caption))
        , status(std::move(status)) {}

    HRESULT SetPos(const float* fraction, const char*) override {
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
    HRESULT SetPos(const float* fraction, uint32_t) override { return SetPos(fraction, nullptr); }
    HRESULT Show(bool show) override { // it comes back with the next position
        if (!show) window.reset();
        return S_OK;
    }
    HRESULT SetPhases(uint32_t, const float*, bool) override { return S_OK; }
    HRESULT NextPhase() override { return S_OK; }
    HRESULT SetDelay(int, bool) override { return S_OK; }

private:
    const HWND owner;
    const std::string caption, status;
    uint64_t next = GetTickCount64() + untilShown; // when the user is heard again
    std::optional<CPublishProgressWnd> window;
};
} // namespace

HRESULT WithPageProgress(HWND owner, UINT caption, UINT status, const std::string& name,
                         const std::function<HRESULT(IVnxProgress*)>& work) {
    const CWaitCursor busy;
    const auto progress = Holder<IVnxProgress>::take(
        new PageProgress(owner, GetAppText(caption), formatText(GetAppText(status), {displayText(name)})));
    const HRESULT result = work(progress.get());
    progress->Show(false);
    return result;
}
