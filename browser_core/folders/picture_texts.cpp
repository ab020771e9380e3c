/*
 * Makes one call into the imaging library for the texts, dates and indicators of a picture and
 * moves the answers into the result; if the call fails, there is no result at all.
 */
#include "browser_core/folders/picture_texts.h"

#include "imaging/metadata/text_description.h"

std::optional<PictureTexts> readPictureTexts(const std::string& path, SoundNotes notes) {
    int hasText = 0, hasShotData = 0, hasAudio = 0;
    KblImageTextDescription told;
    // Without a wish for sounds, hasAudio keeps its 0, so a false third indicator can also mean
    // "not asked".
    int* const audio = notes == SoundNotes::Wanted ? &hasAudio : nullptr;
    if (!KblDetectImageExtensions(path.c_str(), &hasText, &hasShotData, audio, &told)) return std::nullopt;
    return PictureTexts{.indicators = {hasText != 0, hasShotData != 0, hasAudio != 0},
                        .description = std::move(told.description),
                        .author = std::move(told.artist),
                        .comment = std::move(told.comment),
                        .keywords = std::move(told.keywords),
                        .taken = told.timeTaken,
                        .changed = told.timeModified};
}
