// The location of a picture's audio note: inside the picture file or in a sound file in its folder.
#pragma once

#include <optional>

#include "imaging_dialogs/sound/sound_clip.h"

struct NotePlace {
    std::string file; // empty if the note is inside the picture
    bool isInside() const { return file.empty(); }
    bool operator==(const NotePlace&) const = default;
};

// True for photographs of cameras; notes of other pictures are always in separate files.
bool canHoldNote(const std::string& picture);
bool holdsNote(const std::string& picture);

Result<void> loadNote(CSoundClip& clip, const std::string& picture, const NotePlace& place);
Result<void> storeNote(const CSoundClip& clip, const std::string& picture, const NotePlace& place);
// Deletes the note. Files other than sounds are never deleted.
bool removeNote(const std::string& picture, const NotePlace& place);

// Whether another picture in its folder uses this sound, too.
bool isNoteOfOthers(const std::string& sound, const std::string& picture);
