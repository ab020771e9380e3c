// Converts tags to text for users. The table below contains a row for each tag.
#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "KXL5Res_exif_ids.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/texts.h"
#include "imaging/metadata/exif_values.h"
#include "platform/base/text.h"
#include "platform/windows/format_text.h"

namespace {
using namespace KXL5Res_ids;

// Values from `first` to `last` are described by consecutive texts, starting with `text`.
struct Choices {
    uint32_t first, last;
    int text;
};
// How a tag becomes text. Without `write` the tag has a name but no text. `unit` is the id of a
// text, with 0 for no unit, and `choices` is used by choice only.
struct Format {
    std::string (*write)(const ExifTagEntry& entry, const Format& format) = nullptr;
    int unit = 0;
    std::span<const Choices> choices = {};
};

std::string named(int id) { return std::string(resourceText(id)); }

std::string withUnit(std::string number, std::string_view unit) {
    return unit.empty() ? number : number + " " + std::string(unit);
}

// Whole numbers are shown without their denominator. An unset fraction keeps both parts, so 0/0
// stays visible as "0/0".
std::string fractionText(Fraction value, std::string_view unit = {}) {
    return withUnit(value.denominator == 1 ? std::to_string(value.numerator)
                                           : fmt::format("{}/{}", value.numerator, value.denominator),
                    unit);
}

std::string decimalText(double value, std::string_view unit = {}) {
    return withUnit(fmt::format("{:.2f}", value), unit);
}

std::string text(const ExifTagEntry& entry, const Format&) { return exifText(entry); }

// The photographer's and the editor's copyright, separated by a zero.
std::string copyright(const ExifTagEntry& entry, const Format&) {
    const std::string_view all = entry.characters();
    // Without a zero, find returns npos, which is limited to the length here. Together with the
    // second limit below, this keeps substr from throwing when nothing follows the first part.
    const size_t end = std::min(all.find('\0'), all.size());
    std::string text = oldText(all);
    if (const std::string editor = oldText(all.substr(std::min(end + 1, all.size()))); !editor.empty()) {
        // The zero stays in the text as a divider, at which FormatTagDisplayValue splits it into
        // two fields.
        text.push_back('\0');
        text += editor;
    }
    return text;
}

// The distance from the start of the row is added to the id of its first text, so the ids of a row
// must be consecutive in the resources. Orientation 6 in the row from 1 to 8 gives
// OrientationNormal + 5. Values outside of all rows are unknown.
std::string choice(const ExifTagEntry& entry, const Format& format) {
    const uint32_t value = entry.word();
    for (const Choices& row : format.choices)
        if (value >= row.first && value <= row.last) return named(row.text + int(value - row.first));
    return named(Unknown);
}

// The value is shown as signed, so 0xFFFFFFFF becomes "-1".
std::string number(const ExifTagEntry& entry, const Format&) { return std::to_string(int32_t(entry.word())); }

std::string reducedFraction(const ExifTagEntry& entry, const Format& format) {
    return fractionText(reduced(fractionOf(entry)), resourceText(format.unit));
}

// Two decimal places, for example 28/10 as "2.80". A fraction that isn't set is shown as it is
// stored, because it has no value to convert.
std::string decimal(const ExifTagEntry& entry, const Format& format) {
    const Fraction value = fractionOf(entry);
    const std::string_view unit = resourceText(format.unit);
    return !value.isSet() ? fractionText(value, unit) : decimalText(value.value(), unit);
}

std::string exposure(const ExifTagEntry& entry, const Format& format) {
    return withUnit(exposureText(exposureOf(fractionOf(entry))), resourceText(format.unit));
}

// The tag contains a signed logarithm rather than a time, so it is converted first: 6906/1000
// becomes "1/120" and -1 becomes "2".
std::string shutterSpeed(const ExifTagEntry& entry, const Format&) {
    const Fraction speed = signedFractionOf(entry);
    return speed.isSet() ? exposureText(exposureOfSpeed(speed)) : fractionText(speed);
}

// The stored value is logarithmic and is shown as an f-number, 4 as "4.00". Only an unset one is
// shown unconverted, which is why just that case names the APEX unit.
std::string aperture(const ExifTagEntry& entry, const Format&) {
    const Fraction value = fractionOf(entry);
    return !value.isSet() ? fractionText(value, "APEX") : decimalText(fNumberOfAperture(value));
}

std::string brightness(const ExifTagEntry& entry, const Format&) {
    // word() returns the numerator. This value marks an unknown brightness and must be checked
    // first, since read as signed it would be shown as -1.
    if (entry.word() == 0xFFFFFFFF) return named(Unknown);
    const Fraction value = signedFractionOf(entry);
    return !value.isSet() ? fractionText(value, "APEX") : decimalText(value.value(), "APEX");
}

std::string bias(const ExifTagEntry& entry, const Format&) {
    const Fraction value = signedFractionOf(entry);
    return !value.isSet() ? fractionText(value) : decimalText(value.value());
}

// The numerator alone decides the special cases: all bits set mean infinity, and 0 means unknown.
// They come first because both would otherwise be shown as ordinary numbers of metres.
std::string distance(const ExifTagEntry& entry, const Format& format) {
    if (entry.word() == 0xFFFFFFFF) return named(Infinite);
    return entry.word() == 0 ? named(Unknown) : decimal(entry, format);
}

// Bit 0x20 says that the camera has no flash and outweighs the rest. The lowest three bits tell
// whether it fired and whether its light returned; the mode in the bits between is ignored, so
// 0x19 & 7 = 1 gives "Fired". Combinations without a meaning have the id 0 and give an empty text,
// which keeps them out of the lists.
std::string flash(const ExifTagEntry& entry, const Format&) {
    static constexpr int texts[] = {FlashNotFired, FlashFired, 0, 0, 0, FlashNoReturn, 0, FlashReturn};
    return named(entry.word() & 0x20 ? FlashMissing : texts[entry.word() & 7]);
}

std::string components(const ExifTagEntry& entry, const Format&) {
    // The index is the code of the component. The usual bytes 1, 2, 3, 0 become "YCbCr", as 0
    // marks an unused place and adds nothing. Codes above 6 are skipped.
    static constexpr const char* names[] = {"", "Y", "Cb", "Cr", "R", "G", "B"};
    std::string text;
    for (size_t i = 0; i < 4 && i < entry.data.size(); ++i)
        if (entry.data[i] < std::size(names)) text += names[entry.data[i]];
    return text;
}

std::string area(const ExifTagEntry& entry, const Format&) {
    const auto value = [&](size_t i) { return FormatArgument(entry.word(i)); };
    // The number of values determines the shape: a point, a circle with its diameter, or a
    // rectangle with its width and height. Other counts give an empty text.
    switch (entry.count()) {
    case 2: return formatText(resourceText(TwoNumbers), {value(0), value(1)});
    case 3: return formatText(resourceText(ThreeNumbers), {value(0), value(1), value(2)});
    case 4: return formatText(resourceText(FourNumbers), {value(0), value(1), value(2), value(3)});
    default: return {};
    }
}

std::string colorSpace(const ExifTagEntry& entry, const Format& format) {
    // The tag is a short number, so only the lower 16 bits count.
    const uint32_t value = entry.word() & 0xFFFF;
    return value == 1 ? "sRGB" : value == 0xFFFF ? named(ColorsUncalibrated) : number(entry, format);
}

std::string fileSource(const ExifTagEntry& entry, const Format&) { return entry.word() == 3 ? "DSC" : named(Unknown); }

std::string filmLength(const ExifTagEntry& entry, const Format& format) {
    // The standard uses 0 for an unknown length.
    return entry.word() == 0 ? named(Unknown) : withUnit(number(entry, format), resourceText(format.unit));
}

std::string comment(const ExifTagEntry& entry, const Format&) { return exifComment(entry); }

// Each row needs consecutive text ids, so a range is divided where the ids don't continue, as for
// light sources 15 and 16. Values between the rows, such as light sources 5 to 8, are shown as
// unknown.
constexpr Choices orientations[] = {{1, 8, OrientationNormal}};
constexpr Choices resolutionUnits[] = {{1, 1, None}, {2, 3, UnitInch}};
constexpr Choices programs[] = {{0, 0, Undefined}, {1, 8, ProgramManual}};
constexpr Choices meterings[] = {{1, 6, MeteringAverage}, {255, 255, Other}};
constexpr Choices lights[] = {
    {1, 3, LightDay},         {4, 4, LightFlash}, {9, 15, LightFineWeather}, {16, 16, LightWarmWhiteFluorescent},
    {17, 22, LightStandardA}, {23, 24, LightD50}, {255, 255, Other}};
constexpr Choices sensors[] = {
    {1, 1, Undefined}, {2, 5, SensorOneChip}, {7, 7, SensorTrilinear}, {8, 8, SensorSequentialLinear}};
constexpr Choices sceneTypes[] = {{1, 1, SceneDirect}};
constexpr Choices renderings[] = {{0, 1, RenderedNormal}};
constexpr Choices exposureModes[] = {{0, 2, ExposureAuto}};
constexpr Choices whiteBalances[] = {{0, 1, WhiteAuto}};
constexpr Choices scenes[] = {{0, 3, SceneStandard}};
constexpr Choices gains[] = {{0, 0, None}, {1, 4, GainLowUp}};
constexpr Choices contrasts[] = {{0, 2, ContrastNormal}};
constexpr Choices saturations[] = {{0, 2, SaturationNormal}};
constexpr Choices sharpnesses[] = {{0, 2, SharpnessNormal}};
constexpr Choices distances[] = {{1, 3, DistanceMacro}};

struct TagText {
    int tag;
    int label; // 0: the tag's number is shown instead
    Format format;
};
// Must be sorted by tag because rowOf uses a binary search; a row in the wrong place might not be
// found. Rows with empty braces have a name but no text, so FormatTagValue returns nothing for
// them.
const TagText tags[] = {
    {270, 0, {text}},
    {271, TagMake, {text}},
    {272, TagModel, {text}},
    {274, TagOrientation, {choice, 0, orientations}},
    {282, TagXResolution, {reducedFraction}},
    {283, TagYResolution, {reducedFraction}},
    {296, TagResolutionUnit, {choice, 0, resolutionUnits}},
    {305, 0, {text}},
    {306, TagDateTime, {text}},
    {315, 0, {text}},
    {33432, 0, {copyright}},
    {33434, TagExposureTime, {exposure, UnitSeconds}},
    {33437, TagFNumber, {decimal}},
    {34850, TagExposureProgram, {choice, 0, programs}},
    {34852, TagSpectralSensitivity, {text}},
    {34855, TagIsoSpeed, {number}},
    {34856, TagOecf, {}},
    {36864, TagExifVersion, {text}},
    {36867, TagDateTimeOriginal, {text}},
    {36868, TagDateTimeDigitized, {text}},
    {37121, TagComponentsConfiguration, {components}},
    {37122, TagCompressedBitsPerPixel, {decimal}},
    {37377, TagShutterSpeedValue, {shutterSpeed}},
    {37378, TagApertureValue, {aperture}},
    {37379, TagBrightnessValue, {brightness}},
    {37380, TagExposureBiasValue, {bias}},
    {37381, TagMaxApertureValue, {aperture}},
    {37382, TagSubjectDistance, {distance, UnitMetres}},
    {37383, TagMeteringMode, {choice, 0, meterings}},
    {37384, TagLightSource, {choice, 0, lights}},
    {37385, TagFlash, {flash}},
    {37386, TagFocalLength, {decimal, UnitMillimetres}},
    {37396, TagSubjectArea, {area}},
    {37500, TagMakerNote, {}},
    {37510, TagUserComment, {comment}},
    {37520, TagSubSecTime, {text}},
    {37521, TagSubSecTimeOriginal, {text}},
    {37522, TagSubSecTimeDigitized, {text}},
    {40960, TagFlashpixVersion, {text}},
    {40961, TagColorSpace, {colorSpace}},
    {40962, TagPixelXDimension, {number}},
    {40963, TagPixelYDimension, {number}},
    {40964, TagRelatedSoundFile, {text}},
    {41483, TagFlashEnergy, {decimal}},
    {41484, TagSpatialFrequencyResponse, {}},
    {41486, TagFocalPlaneXResolution, {decimal}},
    {41487, TagFocalPlaneYResolution, {decimal}},
    {41488, TagFocalPlaneResolutionUnit, {choice, 0, resolutionUnits}},
    {41492, TagSubjectLocation, {area}},
    {41493, TagExposureIndex, {decimal}},
    {41495, TagSensingMethod, {choice, 0, sensors}},
    {41728, TagFileSource, {fileSource}},
    {41729, TagSceneType, {choice, 0, sceneTypes}},
    {41985, TagCustomRendered, {choice, 0, renderings}},
    {41986, TagExposureMode, {choice, 0, exposureModes}},
    {41987, TagWhiteBalance, {choice, 0, whiteBalances}},
    {41988, TagDigitalZoomRatio, {decimal}},
    {41989, TagFocalLength35, {filmLength, UnitMillimetres}},
    {41990, TagSceneCaptureType, {choice, 0, scenes}},
    {41991, TagGainControl, {choice, 0, gains}},
    {41992, TagContrast, {choice, 0, contrasts}},
    {41993, TagSaturation, {choice, 0, saturations}},
    {41994, TagSharpness, {choice, 0, sharpnesses}},
    {41995, TagDeviceSetting, {}},
    {41996, TagSubjectDistanceRange, {choice, 0, distances}},
    {42016, TagImageUniqueId, {text}},
};

// lower_bound finds the first row that isn't below the tag. That can be the end or the row of a
// larger tag, so both are checked; null means that the tag isn't in the table.
const TagText* rowOf(int tag) {
    const auto row = std::ranges::lower_bound(tags, tag, {}, &TagText::tag);
    return row != std::end(tags) && row->tag == tag ? row : nullptr;
}

std::string labelOf(int tag) {
    const TagText* row = rowOf(tag);
    return row && row->label ? named(row->label) : std::to_string(tag);
}

bool isShown(int tag) {
    // The versions, dates, comment, maker's note and some technical values are left out, as are
    // all tags from 40960 to 40965. GetAllTagTextList doesn't use this filter.
    static constexpr int hidden[] = {36864, 36867, 36868, 37121, 37122, 37500, 37510, 37520, 37521, 37522};
    return std::ranges::find(hidden, tag) == std::end(hidden) && (tag < 40960 || tag > 40965);
}

// Two of the eight values can also be in another tag.
std::string shortValue(const CImageExifData& exif, int tag) {
    // The camera data take precedence over the tags of the image, where the maker and the model
    // are found.
    const ExifTagEntry* entry = exif.FindExifTag(tag);
    if (!entry) entry = exif.FindImageTag(tag);
    // The f-number replaces a missing aperture. It is formatted by its own row, which doesn't
    // apply the logarithmic conversion.
    if (!entry && tag == 37378) entry = exif.FindExifTag(33437);
    if (!entry && tag == 37377) {
        entry = exif.FindExifTag(33434);
        // The exposure time is formatted here and not by its row, which would add the unit:
        // 10/1250 gives "1/125" as a shutter speed would.
        if (entry) return exposureText(exposureOf(fractionOf(*entry)));
    }
    return CImageExifData::FormatTagValue(entry).value;
}

// GPS positions should be unsigned, but some programs write signed fractions.
bool isFraction(const ExifTagEntry& entry, size_t count) {
    return (entry.type == ExifType::rational || entry.type == ExifType::signedRational) && entry.count() == count;
}

double placePart(const ExifTagEntry& entry, size_t index) {
    return partOf(entry.type == ExifType::rational ? fractionOf(entry, index) : signedFractionOf(entry, index));
}

std::string angleText(const ExifTagEntry& entry, std::string_view reference) {
    // The parts are added up without their signs; only the sign of the degrees is put back in the
    // end.
    const auto part = [&](size_t i) { return std::abs(placePart(entry, i)); };
    // Many cameras store fractions of minutes or degrees, which belong to the seconds.
    const int64_t all = std::llround((part(0) * 3600 + part(1) * 60 + part(2)) * 100); // in hundredths of a second
    // Rounding the sum before dividing it prevents 60.00 seconds. 48° 8.2292' is 17329375
    // hundredths: 48 * 360000 leaves 49375, 8 * 6000 of these are the minutes, and the remaining
    // 1375 are 13.75 seconds.
    return fmt::format("{:.2f}° {:.2f}' {:.2f}\" {}", std::copysign(double(all / 360'000), placePart(entry, 0)),
                       double(all / 6'000 % 60), double(all % 6'000) / 100, reference);
}
} // namespace

ImageInfoField CImageExifData::FormatTagValue(const ExifTagEntry* entry) {
    const TagText* row = entry ? rowOf(entry->tag) : nullptr;
    // Null, tags outside the table and rows without a function lead to an empty field, so callers
    // can pass on the result of a search.
    if (!row || !row->format.write) return {};
    // A comment in an unknown character code and an empty image id get no label either, instead of
    // a label with an empty value.
    const bool nothing =
        (entry->tag == 37510 && !hasKnownComment(*entry)) || (entry->tag == 42016 && entry->data.empty());
    return nothing ? ImageInfoField() : ImageInfoField{labelOf(entry->tag), row->format.write(*entry, row->format), {}};
}

ImageInfoField CImageExifData::FormatTagDisplayValue(const ExifTagEntry* entry) {
    ImageInfoField field = FormatTagValue(entry);
    const int tag = entry ? entry->tag : 0;
    if (tag != 33432 && tag != 37510) return field;
    // The view of length 1 contains the zero that ends the empty literal. A view made without the
    // length would be empty and match at position 0.
    const std::string_view divider = tag == 37510 ? "\r\nKeywords: " : std::string_view("", 1);
    const size_t end = field.value.find(divider);
    if (end == field.value.npos) return field;
    // Has to be copied before the next line cuts it off the value. A comment "a line\r\nKeywords:
    // b;c" gives "a line" and "b;c".
    field.extra = field.value.substr(end + divider.size());
    field.value.resize(end);
    return field;
}

// Covers the directory of the camera data including the tags that isShown hides. Tags without a
// text are left out.
dsDoubleList<ImageInfoField> CImageExifData::GetAllTagTextList() const {
    dsDoubleList<ImageInfoField> list;
    for (const ExifTagEntry& entry : exif)
        if (ImageInfoField field = FormatTagValue(&entry); !field.value.empty()) list.push_back(std::move(field));
    return list;
}

dsDoubleList<ImageInfoField> CImageExifData::GetTagTextList() const {
    dsDoubleList<ImageInfoField> list;
    for (const ExifTagEntry& entry : exif)
        if (ImageInfoField field = FormatTagValue(&entry); isShown(entry.tag) && !field.value.empty())
            list.push_back(std::move(field));
    return list;
}

dsDoubleList<ImageInfoField> CImageExifData::GetShortInfoTags() const {
    dsDoubleList<ImageInfoField> list;
    // Without any camera data there is no summary at all, rather than eight rows of dashes.
    if (exif.empty()) return list;
    for (int tag : {37378, 37377, 37386, 34855, 37380, 34850, 271, 272}) {
        std::string value = shortValue(*this, tag);
        // Missing values are shown as "-", so the list has the same eight rows in the same order
        // for all pictures with camera data.
        list.push_back({labelOf(tag), value.empty() ? "-" : std::move(value), {}});
    }
    return list;
}

dsDoubleList<ImageInfoField> CImageExifData::GetGpsTextList() const {
    dsDoubleList<ImageInfoField> list;
    // The tag before the position says which half of the globe is meant: 1 belongs to the latitude
    // in 2, and 3 to the longitude in 4. Without it, or with an unexpected letter, north or east
    // is assumed. Positions that don't consist of three fractions are skipped.
    const auto angle = [&](int tag, int label, char negative, int positiveText, int negativeText) {
        const ExifTagEntry *entry = FindGpsTag(tag), *reference = FindGpsTag(tag - 1);
        if (!entry || !isFraction(*entry, 3)) return;
        const bool other = reference && reference->characters().starts_with(negative);
        list.push_back({named(label), angleText(*entry, resourceText(other ? negativeText : positiveText)), {}});
    };
    angle(2, GpsLatitude, 'S', North, South);
    angle(4, GpsLongitude, 'W', East, West);
    const ExifTagEntry* height = FindGpsTag(6);
    // The height is a single fraction in metres, so another count means that it can't be read as
    // one.
    if (height && isFraction(*height, 1))
        list.push_back({named(GpsAltitude), decimalText(placePart(*height, 0), resourceText(UnitMetres)), {}});
    return list;
}
