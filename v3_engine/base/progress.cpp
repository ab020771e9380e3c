/*
 * Connects running operations with the host through two shared places, one for each kind of
 * receiver. V3ProgressPass drives a ProgressRange, which turns counts into percent and fetches the
 * current receiver at each call. The receiver's answer travels back the same way, and
 * V3CancelScope uses this path by setting a receiver of its own that can answer `stop`.
 */
#include "v3_engine/base/progress.h"

#include <algorithm>
#include <mutex>

#include "platform/base/events.h"
#include "platform/base/numbers.h"
#include "platform/objects/component.h"

namespace {
template <typename Sink>
class SinkPlace {
public:
    // The caller gets a Holder of its own and uses it after the lock has ended, so a receiver can
    // itself set another one without a deadlock.
    Holder<Sink> get() {
        const std::lock_guard lock(mutex);
        return sink;
    }
    Holder<Sink> exchange(Holder<Sink> with) {
        const std::lock_guard lock(mutex);
        // The old receiver leaves in the return value, so it isn't released while the mutex is
        // locked.
        std::swap(sink, with);
        return with;
    }

private:
    std::mutex mutex;
    Holder<Sink> sink;
};
SinkPlace<IV3Progress>& progressPlace() {
    static SinkPlace<IV3Progress> place;
    return place;
}
SinkPlace<IV3Notify>& notifyPlace() {
    static SinkPlace<IV3Notify> place;
    return place;
}

class NotifyForwarder final : public Component<IV3Notify> {
public:
    HRESULT Notify(intptr_t a, intptr_t b) override {
        const auto sink = notifyPlace().get();
        return sink ? sink->Notify(a, b) : nobody;
    }
    HRESULT ShowStatusText(int32_t pane, const char* text) override {
        const auto sink = notifyPlace().get();
        return sink ? sink->ShowStatusText(pane, text) : nobody;
    }

private:
    static constexpr HRESULT nobody = 1;
};

class ProgressRange final : public Component<IV3ProgressRange> {
public:
    HRESULT Begin(int32_t from, int32_t to) override {
        if (!getProgressSink()) return E_NOTIMPL;
        minimum = from;
        maximum = to;
        isActive = true;
        return Step(set, from, 0);
    }
    HRESULT Call2(const char* text) override {
        const auto sink = getProgressSink();
        return sink ? sink->SetProgressText(text) : E_NOTIMPL;
    }
    HRESULT Call1(BOOL on) override {
        const auto sink = getProgressSink();
        return sink ? sink->ShowProgress(on) : E_NOTIMPL;
    }
    HRESULT Step(int32_t mode, int32_t amount, int32_t value) override {
        const auto sink = getProgressSink();
        if (!sink) return E_NOTIMPL;
        if (!isActive) return E_UNEXPECTED;
        // `add` counts from the present position, `set` from 0; any other mode reports the
        // position unchanged.
        if (mode == add || mode == set) position = std::min((mode == add ? position : 0) + amount, maximum);
        const int64_t whole = maximum - minimum;
        // The division is between integers: 3 of 8 steps give 300 / 8 = 37. An empty range divides
        // by 1, so a pass of 0 steps reports 0 percent.
        return sink->Progress(cut(double((position - minimum) * 100 / (whole == 0 ? 1 : whole))), value);
    }

private:
    bool isActive = false;
    int64_t minimum = 0, maximum = 0, position = 0;
};

class CancelSink final : public Component<IV3Progress> {
public:
    explicit CancelSink(Event& event)
        : event(event) {}
    HRESULT ShowProgress(BOOL) override { return goOn; }
    HRESULT SetProgressText(const char*) override { return goOn; }
    // The only answer here that can be `stop`, so a cancelled operation notices it when it next
    // reports a step.
    HRESULT Progress(int32_t, int32_t) override { return event.wait(0) ? stop : goOn; }

private:
    static constexpr HRESULT goOn = 1;
    Event& event;
};
} // namespace

Holder<IV3Progress> getProgressSink() { return progressPlace().get(); }
Holder<IV3Progress> setProgressSink(Holder<IV3Progress> sink) { return progressPlace().exchange(std::move(sink)); }
void setNotifySink(Holder<IV3Notify> sink) { notifyPlace().exchange(std::move(sink)); }
Holder<IV3Notify> getNotifySink() { return notifyPlace().get(); }
Holder<IV3Notify> createNotifyForwarder() { return Holder<IV3Notify>::take(new NotifyForwarder); }
Holder<IV3ProgressRange> createProgressRange() { return Holder<IV3ProgressRange>::take(new ProgressRange); }

V3CancelScope::V3CancelScope(Event* cancel)
    : isSet(cancel != nullptr) {
    // The previous receiver gets no progress while this one is set. Nested scopes must end in
    // reverse order, since each puts back what it found.
    if (isSet) before = setProgressSink(Holder<IV3Progress>::take(new CancelSink(*cancel)));
}
V3CancelScope::~V3CancelScope() {
    if (isSet) setProgressSink(before);
}

V3ProgressPass::V3ProgressPass(const std::string& caption, size_t count)
    : range(createProgressRange())
    , steps(int32_t(std::min<size_t>(count, INT32_MAX))) {
    range->Call2(caption.c_str());
    range->Begin(0, steps);
    range->Call1(true);
}
V3ProgressPass::~V3ProgressPass() { range->Call1(false); }

bool V3ProgressPass::SetDone(double part) {
    // Only `stop` ends the operation, so E_NOTIMPL without a receiver means going on. With 8
    // steps, a part of 0.5 sets the position to 4.
    return range->Step(IV3ProgressRange::set, cut(part * steps), 1) != IV3Progress::stop;
}
