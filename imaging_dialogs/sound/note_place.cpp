/*
 * Handles a note the same way for its callers, wherever it is. A separate sound file is read or
 * written directly, while a note inside the picture passes through a temporary WAV file, since the
 * functions for embedded sound take paths. That copy is deleted after success and failure alike.
 */
#include "imaging_dialogs/sound/note_place.h"

#include <algorithm>

#include "imaging/metadata/audio_notes.h"
#include "imaging/metadata/exif_files.h"
#include "imaging_dialogs/sound/sound_files.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

bool canHoldNote(const std::string& picture) { return KblSupportsExifPreview(picture.c_str()); }
bool holdsNote(const std::string& picture) { return KxlJpegHasAudio(picture.c_str()); }

Result<void> loadNote(CSoundClip& clip, const std::string& picture, const NotePlace& place) {
    if (!place.isInside()) return loadSound(clip, place.file);
    const Result<std::string> copy = createTempFile(tempPath(), "kbl", ".wav");
    if (!copy) return copy.error();
    const Result<void> loaded = KxlJpegExtractAudio(picture.c_str(), copy->c_str())
                                    ? loadSound(clip, *copy)
                                    : Error{-1, "The picture's sound can't be read."};
    (void)deleteFile(*copy);
    // The copy can be gone by now, because loadSound() reads the whole file into memory.
    return loaded;
}

Result<void> storeNote(const CSoundClip& clip, const std::string& picture, const NotePlace& place) {
    if (!place.isInside()) return writeSound(clip, place.file);
    const Result<std::string> copy = writeTemporarySound(clip);
    if (!copy) return copy.error();
    // The result is kept until the copy is deleted, so that a failure doesn't leave it behind.
    const bool stored = KxlJpegIntegrateAudio(picture.c_str(), copy->c_str());
    (void)deleteFile(*copy);
    if (!stored) return Error{-1, "The picture can't take the sound."};
    return {};
}

bool removeNote(const std::string& picture, const NotePlace& place) {
    if (place.isInside()) return KxlJpegRemoveAudio(picture.c_str());
    if (!path::hasExtension(place.file, ".wav")) return false;
    // A file that no longer exists counts as removed.
    return !fileExists(place.file) || deleteFile(place.file);
}

bool isNoteOfOthers(const std::string& sound, const std::string& picture) {
    // Paths of sounds are compared without regard to case, like file names in Windows.
    return std::ranges::any_of(soundUsesIn(path::parent(sound)), [&](const SoundUse& use) {
        return use.file != picture && equalNoCase(use.sound, sound);
    });
}
