/*
 * Plays the note of a picture and receives the end of playing as a message to an invisible child
 * window. The player, this window and a temporary sound file belong together: Play() begins with
 * Stop(), and Stop() also clears up when starting fails or the note ends.
 */
#include "interface/audio_player.h"

#include "imaging/metadata/audio_notes.h"
#include "platform/base/file.h"
#include "platform/shell/volumes.h"

namespace {
constexpr UINT playerEnded = 0x4AC;
}

const MessageMap& CAudioPlayer::GetMessageMap() const {
    static const MessageMap map{CWnd::GetMessageMap(), on<playerEnded>(&CAudioPlayer::OnEnded)};
    return map;
}

bool CAudioPlayer::Play(HWND parent, const std::string& picture) {
    Stop();
    std::string sound;
    int isTemporary = 0;
    if (isOutOfReach(picture) || !KxlAudioGetFile(picture.c_str(), sound, isTemporary)) return false;
    // A file that isn't temporary is not remembered, so Stop() doesn't delete it.
    if (isTemporary) temporaryFile = sound;
    if (Create(parent, 0, {}, WS_CHILD) && openMedia(sound, player.out())) {
        player->notify(*this, playerEnded);
        if (player->run()) return true;
    }
    Stop();
    return false;
}

void CAudioPlayer::OnEnded(bool isComplete) {
    Stop();
    // Called after Stop(), so the callback finds IsPlaying() false and can start another note.
    if (!isComplete && brokeOff) brokeOff();
}

void CAudioPlayer::Stop() {
    if (player) {
        player->notify(nullptr, 0);
        player->stop();
        player.reset();
    }
    // Destroyed, so that a notification about the end of the old note can't be taken for one about the new note.
    DestroyWindow(*this);
    // Deleted after the player was released. The name is emptied as well, so a second Stop() has
    // nothing to delete.
    if (!temporaryFile.empty()) (void)deleteFile(std::exchange(temporaryFile, {}));
}
