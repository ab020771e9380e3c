// A progress window over work on pages that takes longer than a moment.
#pragma once

#include <optional>

#include "common/drawing/progress.h"
#include "photo_browser/base/publish_progress_wnd.h"
#include "platform/base/time.h"
#include "platform/objects/component.h"

class PageProgress final : public Component<IVnxProgress> {
public:
    PageProgress(HWND owner, std::string caption, std::string status)
        : owner(owner)
        , caption(std::move(caption))
        , status(std::move(status)) {}

    HRESULT SetPos(const float* fraction, const char* text) override;
    HRESULT SetPos(const float* fraction, uint32_t) override { return SetPos(fraction, nullptr); }
    HRESULT Show(bool) override { return S_OK; }
    HRESULT SetPhases(uint32_t, const float*, bool) override { return S_OK; }
    HRESULT NextPhase() override { return S_OK; }
    HRESULT SetDelay(int, bool) override { return S_OK; }

private:
    const HWND owner;
    const std::string caption, status;
    uint64_t next = GetTickCount64() + 400; // when the user is heard again
    std::optional<CPublishProgressWnd> window;
};
