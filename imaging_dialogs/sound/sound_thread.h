// Plays and records notes on its own thread. It posts messages to its owner window. A new order stops the current one.
#pragma once

#include <memory>

#include "imaging_dialogs/sound/sound_clip.h"
#include "platform/base/thread.h"

enum SoundMessage : UINT { // orders to the thread, and notifications to the owner
    PlayOrder = 1044,
    RecordOrder = 1045,
    // wParam 1: TakeRecording() returns a new recording; 0: the given samples were overwritten; -1: failed.
    RecordingEnded = 1046,
    PlayingEnded = 1047, // sent also if playing has failed
    StopOrder = 1048,
    ThreadReady = 1052,
    EndOrder = 1053,
    ThreadDone = 1054,
    SoundProgressed = 1055 // wParam: bytes so far; lParam: 0 to 99, which starts again from 0 in long recordings
};

class CVoiceSoundThread {
public:
    explicit CVoiceSoundThread(HWND owner, const std::string& device = {}); // device: "" for the user's default
    ~CVoiceSoundThread(); // stops playing or recording; if the device doesn't respond, waits a few seconds at most

    // These return false if the thread has ended; there won't be a notification then.
    bool Play(const SoundFormat& format, CSoundClip::Samples samples);
    bool RecordOver(const SoundFormat& format, CSoundClip::Samples samples); // overwrites the samples until their end
    bool RecordNew(const SoundFormat& format);                               // records until it is stopped
    void Stop();

    // To be called after a notification that playing or recording has ended.
    std::string TakeFailure(); // message for the user; "" if there was no error
    std::vector<uint8_t> TakeRecording();

private:
    struct State;
    struct Order;
    bool give(UINT message, const SoundFormat& format, CSoundClip::Samples samples);
    std::shared_ptr<State> state; // shared with the thread, which may have to be abandoned if it hangs
    std::unique_ptr<Thread> thread;
};
