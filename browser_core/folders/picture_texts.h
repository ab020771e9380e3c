// What a picture file says of itself. From any thread.
#pragma once

#include <optional>
#include <string>

#include "browser_core/folders/item.h"

struct PictureTexts {
    Indicators indicators;
    std::string description, author, comment, keywords;
    FILETIME taken, changed; // 0 = unknown
};

enum class SoundNotes { Wanted, Ignored }; // those beside a picture cost two looks at the disk
std::optional<PictureTexts> readPictureTexts(const std::string& path, SoundNotes notes = SoundNotes::Wanted);
