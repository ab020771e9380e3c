// An IVnxProgress that shows nothing, but asks a callback whether the work should continue.
#pragma once

#include <functional>

#include "common/drawing/progress.h"
#include "platform/objects/component.h"

// Called with the progress from 0 to 1, or with null if it hasn't changed. Returns false to cancel the work.
using GoesOn = std::function<bool(const float* part)>;

class AnsweredProgress final : public Component<IVnxProgress> {
public:
    explicit AnsweredProgress(GoesOn goesOn)
        : goesOn(std::move(goesOn)) {}
    HRESULT SetPos(const float* part, const char*) override { return goesOn(part) ? S_OK : cancelled; }
    HRESULT SetPos(const float*, uint32_t) override { return SetPos(nullptr, nullptr); }
    HRESULT Show(bool) override { return S_OK; }
    HRESULT SetPhases(uint32_t, const float*, bool) override { return S_OK; }
    HRESULT NextPhase() override { return S_OK; }
    HRESULT SetDelay(int, bool) override { return S_OK; }

private:
    const GoesOn goesOn;
};
