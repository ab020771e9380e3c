/*
 * Shows the progress of a long operation through items of the UI manager. SetPos() maps a fraction
 * of the current phase to the whole bar, and move() passes it on once it has grown enough. A delay
 * holds back the bar and the wait cursor; its end is noticed in SetPos(), so nothing appears
 * between calls. SetPos() also reports cancellation, and the destructor completes the bar, hides
 * it and restores the cursor.
 */
#include "drawing/services/progress.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "drawing/services/global_ui.h"
#include "drawing/services/host.h"
#include "drawing/services/ui_manager.h"
#include "platform/base/exported.h"
#include "platform/base/thread.h"
#include "platform/base/time.h"
#include "platform/objects/component.h"
#include "platform/windows/window.h"

namespace {
enum ProgressItem { positionItem = 4, captionItem = 5 };

class CProgressControl final : public Component<IVnxProgress> {
public:
    explicit CProgressControl(Event* cancel)
        : manager(Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(false)))
        , cancel(cancel) {
        if (manager) manager->FindState(&UIStates::progress, &state);
        const float begin = 0;
        SetPos(&begin, "");
    }

    HRESULT SetPos(const float* fraction, const char* text) override {
        showAfterDelay();
        if (fraction) move(*fraction);
        if (text && !phases.back().lockText) tell(text);
        return cancel && cancel->wait(0) ? cancelled : S_OK;
    }
    HRESULT SetPos(const float* fraction, uint32_t textId) override {
        const std::string text = libraryText(textId);
        // An id without text leaves the caption as it is.
        return SetPos(fraction, text.empty() ? nullptr : text.c_str());
    }
    HRESULT Show(bool show) override {
        if (!manager || shown == show) return S_OK;
        shown = show;
        // While a delay is pending, showing is just noted and showAfterDelay() does it later.
        // Hiding happens at once.
        if (!show || !delayEnd) setItem(show);
        return S_OK;
    }
    // Splits the current phase. The weights are shares of its span and should add up to 1: a span
    // of 0.5 with weights 0.2 and 0.8 gives 0.1 and 0.4. They are pushed backwards so that the
    // first new phase ends up last, as the current one.
    HRESULT SetPhases(uint32_t count, const float* weights, bool lockText) override {
        if (count == 0 || count > mostPhases) return E_INVALIDARG;
        const float whole = phases.back().span, equal = 1.0f / float(count);
        phases.pop_back();
        for (uint32_t i = count; i-- > 0;)
            phases.push_back({whole * (weights ? weights[i] : equal), lockText});
        return S_OK;
    }
    HRESULT NextPhase() override {
        move(1);
        // The final phase stays, since other methods read phases.back() without a check.
        if (phases.size() == 1) return S_FALSE;
        start += phases.back().span;
        phases.pop_back();
        return S_OK;
    }
    // -1 ends a pending delay, other values start one if none is pending. Apart from -1, values up
    // to 0 mean 150 milliseconds.
    HRESULT SetDelay(int milliseconds, bool wantsWaitCursor) override {
        const bool end = milliseconds == -1;
        if (end != delayEnd.has_value()) return S_FALSE;
        delayEnd.reset();
        constexpr uint64_t usual = 150;
        if (!end) delayEnd = GetTickCount64() + (milliseconds > 0 ? uint64_t(milliseconds) : usual);
        waitCursor = wantsWaitCursor;
        return S_OK;
    }

private:
    ~CProgressControl() override {
        // With start 1 and span 0, move() reaches 1 whatever phases are left.
        start = 1;
        phases.back().span = 0;
        move(1);
        if (isSeen) Sleep(100); // lets the user see the full bar
        Show(false);
        if (!phases.back().lockText) tell("");
        if (oldCursor) SetCursor(oldCursor);
    }

    // Only moves forward. The host is notified after more than 5 percent.
    void move(float fraction) {
        const float reached = std::clamp(fraction, 0.0f, 1.0f) * phases.back().span + start;
        // Also refuses NaN, which passes through the clamp.
        if (!(reached > position)) return;
        // Ensures that the full bar is reported. The step from 0.94 to 1 exceeds the limit of
        // 0.05, but one from 0.97 would not.
        position = reached > 0.94f ? 1 : reached;
        if (!(position > told + 0.05f)) return;
        told = position;
        if (manager) manager->PutItemData(state, positionItem, intptr_t(position * 100), true);
    }
    void tell(const char* text) {
        if (manager) manager->PutItemData(state, captionItem, intptr_t(text), true);
    }
    void setItem(bool show) {
        // `manager` isn't null here, as Show() returns before setting `shown` if there is none.
        const HRESULT result = manager->SetItemValue(state, positionItem, show ? IVnxUIManager::shown : 0, true);
        isSeen = show && result == S_OK; // false if there is no host with a progress bar
    }
    void showAfterDelay() {
        if (!delayEnd || GetTickCount64() <= *delayEnd) return;
        delayEnd.reset();
        // Keeps the first cursor; after a second delay the wait cursor would otherwise be stored
        // as the old one.
        if (waitCursor && !oldCursor) oldCursor = SetCursor(LoadCursor(StockCursor::Wait));
        if (shown) setItem(true);
    }

    struct Phase {
        float span = 1;
        bool lockText = false;
    };
    static constexpr uint32_t mostPhases = 65536;
    const Holder<IVnxUIManager> manager;
    // Not owned, so it must outlive the control.
    Event* const cancel;
    int state = -1;
    std::vector<Phase> phases = {{}}; // the current phase is the last one; later phases are before it
    // -1000 lets the first move to 0 pass both comparisons in move().
    float start = 0, position = -1000, told = -1000;
    std::optional<uint64_t> delayEnd; // in milliseconds of GetTickCount64()
    bool waitCursor = false, shown = false, isSeen = false;
    HCURSOR oldCursor = nullptr;
};
} // namespace

HRESULT KmfCreateProgressControl(IVnxProgress** out, Event* cancel) {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    return exported(
        [&] {
            *out = new CProgressControl(cancel);
            return S_OK;
        },
        E_OUTOFMEMORY);
}
