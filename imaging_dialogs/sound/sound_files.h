// Reads and writes sound files, synchronised with other accesses to pictures and their companion files.
#pragma once

#include "imaging_dialogs/sound/sound_clip.h"

Result<void> loadSound(CSoundClip& clip, const std::string& path);
// If this fails, the old file stays unchanged.
Result<void> writeSound(const CSoundClip& clip, const std::string& path);
Result<std::string> writeTemporarySound(const CSoundClip& clip); // returns the path; the caller has to delete the file
