// What a picture file tells of how it was taken and described, as texts; and times as the user writes them.
#pragma once

#include <string>

#include "platform/base/locale.h"

struct ShotTexts {
    bool hasAny = false, hasAudio = false; // any: texts or camera data
    std::string taken, flash, exposure, aperture, focalLength, iso;
    std::string author, title, keywords, description;
};
ShotTexts ReadShotTexts(const std::string& path); // from any thread

std::string FormatFileTime(FILETIME time, TimeStyle style = TimeStyle::withoutSeconds); // local; "" for none
