// Progress that nobody sees: who began the work is asked whether it goes on.
#pragma once

#include <functional>

#include "common/drawing/progress.h"
#include "platform/objects/component.h"

// Gets how much of the work is done, from 0 to 1, or null when that is as before. False ends the work.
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
