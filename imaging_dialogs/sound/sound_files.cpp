/*
 * Connects clips with files on disk, holding a FileAccess only around the actual reading or
 * writing.
 */
#include "imaging_dialogs/sound/sound_files.h"

#include "imaging/core/file_sync.h"
#include "imaging_dialogs/sound/pcm.h"
#include "platform/base/bytes.h"
#include "platform/base/replace_file.h"

Result<void> loadSound(CSoundClip& clip, const std::string& path) {
    // The lambda ends the access before Load() parses the bytes.
    Result<std::vector<uint8_t>> file = [&] {
        const FileAccess access(FileAccess::read);
        return readFile(path, mostSoundBytes);
    }();
    return file ? clip.Load(std::move(*file)) : file.error();
}

Result<void> writeSound(const CSoundClip& clip, const std::string& path) {
    // Builds the whole file in memory first, so a failure here leaves an existing file untouched.
    const Result<std::vector<uint8_t>> file = clip.GetFile();
    if (!file) return file.error();
    const FileAccess access(FileAccess::write);
    return replaceFile(path, asText(*file));
}

Result<std::string> writeTemporarySound(const CSoundClip& clip) {
    Result<std::string> path = createTempFile(tempPath(), "kbl", ".wav");
    if (!path) return path;
    // After a failure the temporary file is deleted here; after success the caller must delete it.
    if (const Result<void> written = writeSound(clip, *path); !written) {
        (void)deleteFile(*path);
        return written.error();
    }
    return path;
}
