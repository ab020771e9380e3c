// Where the spoken note of a picture is kept: inside of it, or in a sound file of its folder.
#pragma once

#include <optional>

#include "imaging_dialogs/sound/sound_clip.h"

struct NotePlace {
    std::string file; // empty: inside the picture
    bool isInside() const { return file.empty(); }
    bool operator==(const NotePlace&) const = default;
};

// Photographs as cameras write them; other pictures have their notes beside them.
bool canHoldNote(const std::string& picture);
bool holdsNote(const std::string& picture);

Result<void> loadNote(CSoundClip& clip, const std::string& picture, const NotePlace& place);
Result<void> storeNote(const CSoundClip& clip, const std::string& picture, const NotePlace& place);
// Only sound files are ever deleted.
bool removeNote(const std::string& picture, const NotePlace& place);

bool isNoteOfOthers(const std::string& sound, const std::string& picture); // of the same folder
