// Shows the progress of an operation of the drawing library. The window appears only if the operation takes longer than
// a moment:
//
//     const auto progress =
//         Holder<IVnxProgress>::take(new DrawingProgress(makeWindow, owner, "Export", "Writing a.eps"));
//     file->ExportPages(path, {.owner = owner, .progress = progress.get()});
//     progress->Show(false);
#pragma once

#include "common/drawing/progress.h"
#include "interface/progress_wnd.h"
#include "platform/base/time.h"
#include "platform/objects/component.h"

class DrawingProgress final : public Component<IVnxProgress> {
public:
    // Only constructs the object; Create() is called by this class.
    using MakeWindow = std::unique_ptr<CProgressWnd> (*)();
    DrawingProgress(MakeWindow makeWindow, HWND owner, std::string caption, std::string status)
        : makeWindow(makeWindow)
        , owner(owner)
        , caption(std::move(caption))
        , status(std::move(status)) {}

    HRESULT SetPos(const float* fraction, const char* text) override;
    HRESULT SetPos(const float* fraction, uint32_t) override { return SetPos(fraction, nullptr); }
    HRESULT Show(bool show) override;
    HRESULT SetPhases(uint32_t, const float*, bool) override { return S_OK; }
    HRESULT NextPhase() override { return S_OK; }
    HRESULT SetDelay(int, bool) override { return S_OK; }

private:
    static constexpr uint64_t untilShown = 400; // in milliseconds

    const MakeWindow makeWindow;
    const HWND owner;
    const std::string caption, status;
    uint64_t next = GetTickCount64() + untilShown; // when messages are handled next
    std::unique_ptr<CProgressWnd> window;
};
