// Plays the audio note of a picture, one at a time.
#pragma once

#include <functional>
#include <string>

#include "platform/classes/wnd.h"
#include "platform/media/player.h"

class CAudioPlayer : public CWnd {
public:
    ~CAudioPlayer() override { Stop(); }

    // In place of the one before; false: it has no note, or none that can be played. The parent hears nothing of it.
    bool Play(HWND parent, const std::string& picture);
    void Stop();
    bool IsPlaying() const { return bool(player); } // until the note's end
    std::function<void()> brokeOff;                 // the device or the file has failed after all

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnEnded(bool isComplete);

    Holder<IMediaPlayer> player;
    std::string temporaryFile; // of a note that stands inside the picture
};
