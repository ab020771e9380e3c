// How the engine tells its host how far it is, and what it does. There is one receiver of each kind in the process.
#pragma once

#include "platform/objects/unknown.h"

// The host's. A caller that sets its own puts the one before back afterwards.
class IV3Progress : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2614, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    static constexpr HRESULT stop = 0x20000100;

    virtual HRESULT ShowProgress(BOOL on) = 0;             // something begins or ends
    virtual HRESULT SetProgressText(const char* text) = 0; // its caption
    virtual HRESULT Progress(int32_t percent, int32_t value) = 0;
};

class IV3Notify : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2617, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT Notify(intptr_t a, intptr_t b) = 0;
    virtual HRESULT ShowStatusText(int32_t pane, const char* text) = 0;
};

// Counts steps and hands them on as percent. Without a receiver each call gives E_NOTIMPL.
class IV3ProgressRange : public IUnknown {
public:
    static constexpr IID iid = {0x99CB2613, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    enum Mode : int32_t { add = 1, set = 2 };

    virtual HRESULT Begin(int32_t minimum, int32_t maximum) = 0;
    virtual HRESULT Call2(const char* text) = 0; // SetProgressText()
    virtual HRESULT Call1(BOOL on) = 0;          // ShowProgress()
    virtual HRESULT Step(int32_t mode, int32_t amount, int32_t value) = 0;
};

Holder<IV3Progress> getProgressSink();
Holder<IV3Progress> setProgressSink(Holder<IV3Progress> sink); // gives the one before
void setNotifySink(Holder<IV3Notify> sink);
Holder<IV3Notify> getNotifySink();         // null: nobody has a status line
Holder<IV3Notify> createNotifyForwarder(); // to whoever is the receiver by then; 1 without one
Holder<IV3ProgressRange> createProgressRange();

class Event;
// Stops what is running when the event is signalled, for as long as this lives. Null: the receiver stays.
class V3CancelScope {
public:
    explicit V3CancelScope(Event* cancel);
    ~V3CancelScope();
    V3CancelScope(const V3CancelScope&) = delete;

private:
    const bool isSet;
    Holder<IV3Progress> before;
};

// Something that takes a while, from its caption to its end.
class V3ProgressPass {
public:
    V3ProgressPass(const std::string& caption, size_t steps);
    ~V3ProgressPass();
    V3ProgressPass(const V3ProgressPass&) = delete;
    bool Step() { return range->Step(IV3ProgressRange::add, 1, 1) != IV3Progress::stop; } // false: stop
    bool SetDone(double part);                                                            // from 0 to 1

private:
    const Holder<IV3ProgressRange> range;
    const int32_t steps;
};
