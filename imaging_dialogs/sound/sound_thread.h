// Plays and records notes on a thread of its own. It answers the window that made it by posted messages; a new order
// ends what is running.
#pragma once

#include <memory>

#include "imaging_dialogs/sound/sound_clip.h"
#include "platform/base/thread.h"

enum SoundMessage : UINT { // orders to the thread, and its answers to the window
    PlayOrder = 1044,
    RecordOrder = 1045,
    RecordingEnded = 1046, // wParam 1: TakeRecording() has a new take, 0: the samples were recorded over, -1: it failed
    PlayingEnded = 1047,   // also after a failure, as the one before
    StopOrder = 1048,
    ThreadReady = 1052,
    EndOrder = 1053,
    ThreadDone = 1054,
    SoundProgressed = 1055 // wParam: bytes so far; lParam: 0 to 99, again from 0 in long recordings
};

class CVoiceSoundThread {
public:
    explicit CVoiceSoundThread(HWND owner, const std::string& device = {}); // empty: the user's usual one
    ~CVoiceSoundThread(); // ends what is running; waits for a device that hangs no longer than a few seconds

    // False: the thread has gone, and no answer will come.
    bool Play(const SoundFormat& format, CSoundClip::Samples samples);
    bool RecordOver(const SoundFormat& format, CSoundClip::Samples samples); // until they are full
    bool RecordNew(const SoundFormat& format);                               // until it is stopped
    void Stop();

    // After an end.
    std::string TakeFailure(); // a text for the user; empty: all went well
    std::vector<uint8_t> TakeRecording();

private:
    struct State;
    struct Order;
    bool give(UINT message, const SoundFormat& format, CSoundClip::Samples samples);
    std::shared_ptr<State> state; // shared, so that a thread that hangs can be left behind
    std::unique_ptr<Thread> thread;
};
