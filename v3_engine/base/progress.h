// How the engine reports its progress and its status texts to the host program. The process has one receiver for each.
#pragma once

#include "platform/objects/unknown.h"

// Implemented by the host. A caller that sets a receiver of its own must restore the previous one.
class IV3Progress : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2614, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr HRESULT stop = 0x20000100;

    virtual HRESULT ShowProgress(BOOL on) = 0;             // at the start and the end of an operation
    virtual HRESULT SetProgressText(const char* text) = 0; // the caption of the operation
    virtual HRESULT Progress(int32_t percent, int32_t value) = 0;
};

class IV3Notify : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2617, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT Notify(intptr_t a, intptr_t b) = 0;
    virtual HRESULT ShowStatusText(int32_t pane, const char* text) = 0;
};

// Counts steps and reports them as percent. Without a receiver all calls return E_NOTIMPL.
class IV3ProgressRange : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2613, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    enum Mode : int32_t { add = 1, set = 2 };

    virtual HRESULT Begin(int32_t minimum, int32_t maximum) = 0;
    virtual HRESULT Call2(const char* text) = 0; // calls SetProgressText()
    virtual HRESULT Call1(BOOL on) = 0;          // calls ShowProgress()
    virtual HRESULT Step(int32_t mode, int32_t amount, int32_t value) = 0;
};

Holder<IV3Progress> getProgressSink();
Holder<IV3Progress> setProgressSink(Holder<IV3Progress> sink); // returns the previous one
void setNotifySink(Holder<IV3Notify> sink);
Holder<IV3Notify> getNotifySink(); // null if the host has no status line
// Forwards to the receiver that is set at the time of the call; returns 1 without one.
Holder<IV3Notify> createNotifyForwarder();
Holder<IV3ProgressRange> createProgressRange();

class Event;
// While it exists, running operations stop when the event is signalled. It replaces the progress receiver for that
// time; null: it changes nothing.
class V3CancelScope {
public:
    explicit V3CancelScope(Event* cancel);
    ~V3CancelScope();
    V3CancelScope(const V3CancelScope&) = delete;

private:
    const bool isSet;
    Holder<IV3Progress> before;
};

// Reports the progress of one operation, from construction to destruction.
class V3ProgressPass {
public:
    V3ProgressPass(const std::string& caption, size_t steps);
    ~V3ProgressPass();
    V3ProgressPass(const V3ProgressPass&) = delete;
    // False: the operation must stop.
    bool Step() { return range->Step(IV3ProgressRange::add, 1, 1) != IV3Progress::stop; }
    bool SetDone(double part); // from 0 to 1

private:
    const Holder<IV3ProgressRange> range;
    const int32_t steps;
};
