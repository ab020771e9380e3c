// Plays the audio note of a picture. Only one note can be played at a time.
#pragma once

#include <functional>
#include <string>

#include "platform/classes/wnd.h"
#include "platform/media/player.h"

class CAudioPlayer : public CWnd {
public:
    ~CAudioPlayer() override { Stop(); }

    // Stops the previous note. False: the picture has no note, or it can't be played. The parent gets no notifications.
    bool Play(HWND parent, const std::string& picture);
    void Stop();
    bool IsPlaying() const { return bool(player); } // until the end of the note
    std::function<void()> brokeOff;                 // called if playing is interrupted by an error

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnEnded(bool isComplete);

    Holder<IMediaPlayer> player;
    std::string temporaryFile; // contains a note that is stored inside of the picture
};
