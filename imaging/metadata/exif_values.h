// Interprets the values of single tags, for display and for calculations.
#pragma once

#include "imaging/core/exif_data.h"

struct Fraction {
    int64_t numerator = 0, denominator = 0;
    bool isSet() const { return denominator != 0; }
    double value() const { return double(numerator) / double(denominator); }
};
Fraction fractionOf(const ExifTagEntry& entry, size_t index = 0);
Fraction signedFractionOf(const ExifTagEntry& entry, size_t index = 0);
// 10/1250 becomes 1/125: divides the larger part by the smaller one and drops the remainder. Fractions with a 0 don't
// change.
Fraction reduced(Fraction value);
// Converts seconds to the usual notation: 1/125, and from a quarter on in tenths. Fractions with a 0 don't change.
Fraction exposureOf(Fraction seconds);
Fraction exposureOfSpeed(Fraction speed);    // converts an APEX shutter speed, which must be set
std::string exposureText(Fraction exposure); // "1/125", "0.6" or "2"
double fNumberOfAperture(Fraction aperture); // converts an APEX aperture, which must be set
double partOf(Fraction value);               // a part of a GPS position; denominator 0 is treated as 1

// The text up to the first zero, without trailing blanks.
std::string exifText(const ExifTagEntry& entry);
std::string oldText(std::string_view bytes);
// Whether the comment isn't empty and has a supported character code, or is an ordinary text without one.
bool hasKnownComment(const ExifTagEntry& entry);
std::string exifComment(const ExifTagEntry& entry);

#pragma GCC visibility push(default)
// Reads "2004:07:15 13:05:59"; returns false if the text is shorter or has no year.
bool readExifDate(std::string_view text, SYSTEMTIME& time);
// In the user's date format. At 0:00:00, it is only the day, since the time is unknown. Shorter texts are returned
// unchanged.
std::string ExifDateText(const std::string& text);
#pragma GCC visibility pop
