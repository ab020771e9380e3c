// Sound files on the disk, in step with the program's other accesses to pictures and what belongs to them.
#pragma once

#include "imaging_dialogs/sound/sound_clip.h"

Result<void> loadSound(CSoundClip& clip, const std::string& path);
Result<void> writeSound(const CSoundClip& clip, const std::string& path); // the old file survives a failure
Result<std::string> writeTemporarySound(const CSoundClip& clip);          // the caller deletes it
