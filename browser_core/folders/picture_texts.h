// Reads the texts and dates in a picture file. Can be called on any thread.
#pragma once

#include <optional>
#include <string>

#include "browser_core/folders/item.h"

struct PictureTexts {
    Indicators indicators;
    std::string description, author, comment, keywords;
    FILETIME taken, changed; // 0: unknown
};

enum class SoundNotes { Wanted, Ignored }; // searching for a sound beside the picture takes two accesses to the disk
std::optional<PictureTexts> readPictureTexts(const std::string& path, SoundNotes notes = SoundNotes::Wanted);
