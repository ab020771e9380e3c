// What people write about a picture, and where it stands in the Exif data: the copyright in two parts, the keywords
// behind the description.
#pragma once

#include <string>
#include <vector>

#include "imaging/metadata/picture_exif.h"

struct PictureTexts {
    std::string title, author, photographer, editor, description;
    std::vector<std::string> keywords;
    bool operator==(const PictureTexts&) const = default;
};

PictureTexts TextsOf(const CImageExifData* exif); // null: there are none

// The description is written in characters that aren't known here, and must stay as it is.
bool HasForeignDescription(const CImageExifData* exif);

// Writes only what differs, so that other programs' ways of writing the rest stay.
void ChangeTexts(KblPictureExif& exif, const PictureTexts& before, const PictureTexts& now);

enum class PictureDate { Taken = 36867, Digitised = 36868 };
void SetPictureDate(KblPictureExif& exif, PictureDate date, const SYSTEMTIME& time);

std::string JoinKeywords(const std::vector<std::string>& keywords); // "sea;beach"
