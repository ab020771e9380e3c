// Formats the camera data and descriptions in picture files as texts; also formats dates and times in the user's
// language.
#pragma once

#include <string>

#include "platform/base/locale.h"

struct ShotTexts {
    bool hasAny = false, hasAudio = false; // `hasAny`: the file contains texts or camera data
    std::string taken, flash, exposure, aperture, focalLength, iso;
    std::string author, title, keywords, description;
};
ShotTexts ReadShotTexts(const std::string& path); // any thread

// In local time; "" for an empty time.
std::string FormatFileTime(FILETIME time, TimeStyle style = TimeStyle::withoutSeconds);
