// The texts that a user can write about a picture, and their storage in the Exif data: the copyright consists of two
// parts, and the keywords are appended to the description.
#pragma once

#include <string>
#include <vector>

#include "imaging/metadata/picture_exif.h"

struct PictureTexts {
    std::string title, author, photographer, editor, description;
    std::vector<std::string> keywords;
    bool operator==(const PictureTexts&) const = default;
};

PictureTexts TextsOf(const CImageExifData* exif); // may be null: returns empty texts

// The description has an unknown character encoding. It mustn't be changed.
bool HasForeignDescription(const CImageExifData* exif);

// Only writes texts that have changed, since other programs may have encoded the others differently.
void ChangeTexts(KblPictureExif& exif, const PictureTexts& before, const PictureTexts& now);

enum class PictureDate { Taken = 36867, Digitised = 36868 };
struct Moment {
    SYSTEMTIME time;
    bool hasTimeOfDay = true; // false: a picture that has its own one keeps it
    SYSTEMTIME before;        // the day that the user has changed, if any
};
// Pictures from messengers have no date of their own but that of their file.
void SetPictureDate(KblPictureExif& exif, PictureDate date, Moment moment, const SYSTEMTIME& ofFile);

std::string JoinKeywords(const std::vector<std::string>& keywords); // for example "sea;beach"
