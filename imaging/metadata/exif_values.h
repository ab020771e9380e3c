// What the values of single tags mean, for texts and for calculations.
#pragma once

#include "imaging/core/exif_data.h"

struct Fraction {
    int64_t numerator = 0, denominator = 0;
    bool isSet() const { return denominator != 0; }
    double value() const { return double(numerator) / double(denominator); }
};
Fraction fractionOf(const ExifTagEntry& entry, size_t index = 0);
Fraction signedFractionOf(const ExifTagEntry& entry, size_t index = 0);
// 10/1250 is 1/125: the larger part by the smaller, without a rest. One with a 0 stays as it is.
Fraction reduced(Fraction value);
// In seconds as photographers say it: 1/125, and from a quarter on in tenths. One with a 0 stays as it is.
Fraction exposureOf(Fraction seconds);
Fraction exposureOfSpeed(Fraction speed);    // of a shutter speed that is set
std::string exposureText(Fraction exposure); // "1/125", "0.6" or "2"
double fNumberOfAperture(Fraction aperture); // of one that is set
double partOf(Fraction value);               // of a position; a missing denominator counts as 1

// Up to the first zero and without blanks at its end, in whatever way the camera wrote it.
std::string exifText(const ExifTagEntry& entry);
std::string oldText(std::string_view bytes);
bool hasKnownComment(const ExifTagEntry& entry); // with a code for its characters, and some of these
std::string exifComment(const ExifTagEntry& entry);

// "2004:07:15 13:05:59"; false when it is shorter or has no year.
bool readExifDate(std::string_view text, SYSTEMTIME& time);
#pragma GCC visibility push(default)
std::string ExifDateText(const std::string& text); // as the user writes dates; shorter texts stay as they are
#pragma GCC visibility pop
