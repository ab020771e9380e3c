/*
 * Gathers texts, camera settings and hints of sound notes from picture files. For a path,
 * KblDetectImageExtensions has findingsOf load the Exif data and then derives flags and the
 * description from them; describe does the conversion into plain fields. KblHoldsForeignTexts
 * instead examines an image that is already loaded for descriptions from other sources than its
 * own Exif data, and reuses describe for camera data in PNG files.
 */
#include "imaging/metadata/text_description.h"

#include <algorithm>
#include <array>

#include "imaging/codecs/foreign_texts.h"
#include "imaging/codecs/photoshop_resources.h"
#include "imaging/core/formats.h"
#include "imaging/core/special_data.h"
#include "imaging/metadata/audio_notes.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/exif_values.h"
#include "imaging/metadata/jpeg_segments.h"
#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/base/time.h"

namespace {
struct Findings {
    std::shared_ptr<CImageExifData> exif;
    bool noteInside = false;
};

Findings findingsOf(const std::string& path) {
    FileStream file(path);
    Findings found;
    // The container decides the source: JPEG segments serve both the note and the Exif block, TIFF
    // is read directly, and for other files the data are looked up by path.
    const int format = detectExifContainer(file);
    if (format == jpegFormat) {
        const JpegSegments segments = readSegments(file);
        found.noteInside = hasNote(segments);
        found.exif = parseExifBlock(exifBlock(file, segments));
    } else {
        found.exif = format == tiffFormat ? readTiffExif(file) : loadSideExif(path);
    }
    return found;
}

// The length 7 is given because the last of these characters is a null, at which a plain literal
// would end.
bool isBlank(std::string_view text) { return trimText(text, std::string_view(" \t\r\n\v\f\0", 7)).empty(); }

bool saysSomething(const CImageExifData& exif) {
    const ExifTagEntry* texts[] = {exif.FindImageTag(270), exif.FindImageTag(315), exif.FindImageTag(33432),
                                   exif.FindExifTag(37510)};
    return std::ranges::any_of(
        texts, [](const ExifTagEntry* entry) { return !isBlank(CImageExifData::FormatTagValue(entry).value); });
}

// The presence of a tag is enough here; its value isn't examined, unlike in saysSomething.
bool tellsOfCamera(const CImageExifData& exif) {
    return std::ranges::any_of(std::array{37377, 37386, 37378, 37380, 34850, 34855},
                               [&](int tag) { return exif.FindExifTag(tag) != nullptr; });
}

// Fractions of a second are in a separate tag, as the digits after the decimal point.
FILETIME timeOf(const ExifTagEntry* date, const ExifTagEntry* fraction) {
    SYSTEMTIME time;
    if (!date || !readExifDate(exifText(*date), time)) return {};
    const std::string digits = fraction ? exifText(*fraction) : std::string();
    // The digits count 100, 10 and 1 milliseconds: "25" gives 250 and "1234" gives 123, as unit is
    // 0 from the fourth digit on. The first character that isn't a digit ends the loop.
    int unit = 100;
    for (const char digit : digits) {
        if (digit < '0' || digit > '9') break;
        time.wMilliseconds = WORD(time.wMilliseconds + (digit - '0') * unit);
        unit /= 10;
    }
    // The date is taken as local time and converted to UTC; if that isn't possible, the result is
    // the empty time.
    const auto local = SystemTimeToFileTime(time);
    return local ? LocalFileTimeToFileTime(*local) : FILETIME();
}

Fraction exposureOf(const CImageExifData& exif) {
    // An existing exposure time has precedence even if it is unusable: with a zero in it, the
    // result is empty and the speed isn't consulted.
    if (const ExifTagEntry* time = exif.FindExifTag(33434)) {
        const Fraction value = fractionOf(*time);
        return value.numerator && value.denominator ? exposureOf(value) : Fraction();
    }
    const ExifTagEntry* speed = exif.FindExifTag(37377);
    // The speed is logarithmic and negative for exposures longer than a second, hence the signed
    // fraction.
    return speed && signedFractionOf(*speed).isSet() ? exposureOfSpeed(signedFractionOf(*speed)) : Fraction();
}

// 0 means that the tag is missing or its fraction isn't set.
double decimalOf(const ExifTagEntry* entry) {
    return entry && fractionOf(*entry).isSet() ? fractionOf(*entry).value() : 0;
}

double fNumberOf(const CImageExifData& exif) {
    const ExifTagEntry* aperture = exif.FindExifTag(37378);
    // The f-number tag is used only if there is no aperture tag. An aperture that isn't set gives
    // 0 without trying the other.
    if (!aperture) return decimalOf(exif.FindExifTag(33437));
    return fractionOf(*aperture).isSet() ? fNumberOfAperture(fractionOf(*aperture)) : 0;
}

void describe(const CImageExifData& exif, KblImageTextDescription& out) {
    const auto textOf = [](const ExifTagEntry* entry) {
        ImageInfoField field = CImageExifData::FormatTagDisplayValue(entry);
        // Text of mere spaces or nulls becomes empty, so that callers can simply test with
        // empty().
        if (isBlank(field.value)) field.value.clear();
        return field;
    };
    out.description = textOf(exif.FindImageTag(270)).value;
    out.artist = textOf(exif.FindImageTag(315)).value;
    ImageInfoField copyright = CImageExifData::FormatTagDisplayValue(exif.FindImageTag(33432));
    out.copyright = std::move(copyright.value);
    out.copyrightEditor = std::move(copyright.extra);
    ImageInfoField comment = CImageExifData::FormatTagDisplayValue(exif.FindExifTag(37510));
    out.comment = std::move(comment.value);
    out.keywords = std::move(comment.extra);
    out.dateTaken = ExifDateText(textOf(exif.FindExifTag(36867)).value);

    const auto numberOf = [&](int tag) {
        const ExifTagEntry* entry = exif.FindExifTag(tag);
        return entry ? int32_t(entry->word()) : 0;
    };
    // Keeps the three lowest bits: 25 becomes 1, 24 becomes 0.
    out.flash = numberOf(37385) & 7;
    out.isoSpeed = numberOf(34855);
    const Fraction exposure = exposureOf(exif);
    // Limits the 64-bit parts to the 32-bit fields, where 4294967295 would otherwise turn
    // negative; it becomes 2147483647.
    out.exposureNumerator = int32_t(std::min<int64_t>(exposure.numerator, INT32_MAX));
    out.exposureDenominator = int32_t(std::min<int64_t>(exposure.denominator, INT32_MAX));
    out.fNumber = fNumberOf(exif);
    out.focalLength = decimalOf(exif.FindExifTag(37386));
    // Each date has its own tag for the fraction. That of the modification time is among the
    // camera tags, although the date itself is an image tag.
    out.timeTaken = timeOf(exif.FindExifTag(36867), exif.FindExifTag(37521));
    out.timeDigitized = timeOf(exif.FindExifTag(36868), exif.FindExifTag(37522));
    out.timeModified = timeOf(exif.FindImageTag(306), exif.FindExifTag(37520));
}

bool hasDescription(const ForeignTexts& texts) {
    constexpr std::string_view properties[] = {"dc:title", "dc:subject", "dc:description"};
    constexpr int fields[] = {5, 25, 105, 120}; // title, keyword, headline, caption
    // Only the names of the properties are searched in the packet; their values aren't parsed.
    return std::ranges::any_of(properties, [&](auto name) { return asText(texts.packet).find(name) != name.npos; }) ||
           std::ranges::any_of(iptcRecordsIn(asText(texts.records)), [&](const IptcRecord& record) {
               // Field numbers have these meanings only within group 2.
               return record.group == 2 && std::ranges::find(fields, record.field) != std::end(fields);
           });
}

// PNG files can also have them in text chunks, which begin with a keyword.
bool isDescription(const tagSpecialDataBlock& chunk) {
    constexpr std::string_view keywords[] = {"Title", "Keywords", "Description"};
    // A chunk without data becomes an empty text, whatever its size says. The keyword ends at the
    // first null and must match exactly, including upper case.
    const std::string_view text(static_cast<const char*>(chunk.data), chunk.data ? chunk.size : 0);
    return std::ranges::find(keywords, text.substr(0, text.find('\0'))) != std::end(keywords);
}
} // namespace

int KblHoldsForeignTexts(HIMAGE image) {
    return kxlExported([&] {
        const ReadLock reading(image);
        if (!reading || !reading->specialData) return 0;
        const SpecialDataSection& file = *reading->specialData;
        if (hasDescription(textsFromOtherFormat(*reading, 0))) return 1;
        // The remaining places are examined only in PNG files.
        if (file.format != pngFormat) return 0;
        if (std::ranges::any_of(file.all(), isDescription)) return 1;
        KblImageTextDescription shot;
        // Camera data are parsed only if the image has no Exif data of its own. Without them shot
        // stays empty and the result is 0.
        if (const auto exif = reading->exif ? nullptr : cameraDataOf(*reading)) describe(*exif, shot);
        return int(!shot.description.empty() || !shot.comment.empty() || !shot.keywords.empty());
    });
}

int KblDetectImageExtensions(const char* path, int* hasText, int* hasExif, int* hasAudio,
                             KblImageTextDescription* description) {
    // Cleared before any reading, so that the outputs are defined even if it fails.
    for (int* out : {hasText, hasExif, hasAudio})
        if (out) *out = 0;
    if (description) *description = {};
    return kxlExported([&] {
        if (!path) return 0;
        // Without outputs this is a mere test of existence, and the file isn't opened for its
        // data.
        if (!hasText && !hasExif && !hasAudio && !description) return fileExists(path) ? 1 : 0;
        const Findings found = findingsOf(path);
        // Comes before the return below because a sound note doesn't depend on Exif data;
        // found.exif can be null here.
        if (hasAudio) *hasAudio = found.noteInside || !soundFileOf(path, found.exif.get()).empty();
        // 1 only says that the file was examined, not that anything was found.
        if (!found.exif) return 1;
        if (hasText) *hasText = saysSomething(*found.exif);
        if (hasExif) *hasExif = tellsOfCamera(*found.exif);
        if (description) describe(*found.exif, *description);
        return 1;
    });
}

std::string KblExposureText(const KblImageTextDescription& shot) {
    // A zero in either part means that no exposure is known, as describe leaves it then.
    return shot.exposureNumerator && shot.exposureDenominator
               ? exposureText({shot.exposureNumerator, shot.exposureDenominator})
               : std::string();
}

int KblFreeImageTextDescriptionStrings(KblImageTextDescription* description) {
    if (!description) return 0;
    *description = {};
    return 1;
}
