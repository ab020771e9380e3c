/*
 * Turns the camera data and descriptions that the imaging library finds in a picture into display
 * texts, and leaves a text empty where its number is 0. ReadShotTexts works through one
 * description structure, whose strings it copies and then frees. FormatFileTime converts to local
 * time before it joins the texts of date and time.
 */
#include "photo_browser/base/shot_texts.h"

#include <fmt/format.h>

#include "KPX5Res_picture_texts_ids.h"
#include "imaging/metadata/text_description.h"
#include "photo_browser/base/application.h"
#include "platform/base/time.h"
#include "platform/shell/volumes.h"

ShotTexts ReadShotTexts(const std::string& path) {
    int hasText = 0, hasShotData = 0, hasAudio = 0;
    KblImageTextDescription shot;
    // A file that is out of reach isn't examined, and the three flags stay 0.
    if (!isOutOfReach(path)) KblDetectImageExtensions(path.c_str(), &hasText, &hasShotData, &hasAudio, &shot);
    const auto number = [](const char* format, double value) {
        return value != 0 ? fmt::format(fmt::runtime(format), value) : std::string();
    };
    ShotTexts texts;
    texts.hasAny = hasText || hasShotData;
    texts.hasAudio = hasAudio;
    texts.taken = shot.dateTaken;
    const bool fired = shot.flash == 1 || shot.flash == 5;
    // Flash 0 gives FlashOff only if the file has camera data; otherwise the text stays empty.
    if (hasShotData || shot.flash)
        texts.flash = GetAppText(fired             ? KPX5Res_ids::FlashFired
                                 : shot.flash == 7 ? KPX5Res_ids::FlashReturned
                                                   : KPX5Res_ids::FlashOff);
    if (const std::string exposure = KblExposureText(shot); !exposure.empty()) texts.exposure = exposure + " s";
    texts.aperture = number("{:.2f}", shot.fNumber);
    texts.focalLength = number("{:.2f} mm", shot.focalLength);
    texts.iso = number("{:.0f}", shot.isoSpeed);
    texts.author = shot.artist;
    texts.title = shot.description;
    texts.keywords = shot.keywords;
    texts.description = shot.comment;
    // Must come after the copies above, because it frees the strings they are made from.
    KblFreeImageTextDescriptionStrings(&shot);
    return texts;
}

std::string FormatFileTime(FILETIME time, TimeStyle style) {
    if (!time.ticks) return {};
    const SYSTEMTIME local = FileTimeToSystemTime(FileTimeToLocalFileTime(time));
    return dateText(local) + " " + timeText(local, style);
}
