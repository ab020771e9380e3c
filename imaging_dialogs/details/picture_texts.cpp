/*
 * Translates between the Exif entries of a picture and the texts and dates that a user edits.
 * TextsOf splits the combined entries into single texts, and ChangeTexts joins them again, so both
 * must agree on the separators. Dates go through SetPictureDate, which mixes the date wanted by
 * the user with the picture's own one. Everything here changes only the KblPictureExif in memory;
 * writing the file is left to the caller.
 */
#include "imaging_dialogs/details/picture_texts.h"

#include <algorithm>
#include <ranges>
#include <tuple>

#include <fmt/format.h>

#include "imaging/metadata/exif_values.h"
#include "platform/base/text.h"
#include "platform/base/time.h"

namespace {
// The first three are image tags, but the comment is an Exif tag, so it is found and set by other
// methods.
constexpr int titleTag = 270, authorTag = 315, copyrightTag = 33432, commentTag = 37510;
constexpr std::string_view keywordMark = "\r\nKeywords: ";

// The entry may be null: SetPictureDate passes null for a picture without Exif data.
ImageInfoField fieldOf(const ExifTagEntry* entry) { return CImageExifData::FormatTagDisplayValue(entry); }

ExifTagEntry withoutData(int tag) { return {uint16_t(tag), ExifType::ascii, {}}; }
ExifTagEntry textEntry(int tag, std::string_view text) {
    return text.empty() ? withoutData(tag) : ExifTagEntry::text(tag, text);
}

// If there is only an editor, a space replaces the photographer.
ExifTagEntry copyrightEntry(const PictureTexts& texts) {
    // Photographer "A" and editor "B" give "A\0B", "A" alone gives "A", and "B" alone gives "
    // \0B". TextsOf turns the single space back into an empty photographer.
    std::string all = texts.photographer;
    if (!texts.editor.empty()) {
        if (all.empty()) all.push_back(' ');
        all.push_back('\0');
        all += texts.editor;
    }
    return textEntry(copyrightTag, all);
}

// The text is UTF-16. Its byte order is converted when the data are written.
ExifTagEntry commentEntry(const PictureTexts& texts) {
    std::string all = texts.description;
    // "Trip" with two keywords becomes "Trip\r\nKeywords: sea;beach". The mark is also written if
    // the description is empty.
    if (!texts.keywords.empty()) all.append(keywordMark) += JoinKeywords(texts.keywords);
    if (all.empty()) return withoutData(commentTag);
    const std::u16string wide = toUtf16(all);
    // The length is given because the null character belongs to the code, and a plain literal
    // would end before it. "Trip" then takes 8 + 4 * 2 = 16 bytes.
    std::string bytes("UNICODE\0", 8);
    bytes.append(reinterpret_cast<const char*>(wide.data()), wide.size() * sizeof wide[0]);
    return ExifTagEntry::bytes(commentTag, bytes);
}
} // namespace

std::string JoinKeywords(const std::vector<std::string>& keywords) {
    // A keyword mustn't contain a semicolon, since TextsOf would read it back as two.
    return fmt::format("{}", fmt::join(keywords, ";"));
}

PictureTexts TextsOf(const CImageExifData* exif) {
    PictureTexts texts;
    if (!exif) return texts;
    texts.title = fieldOf(exif->FindImageTag(titleTag)).value;
    texts.author = fieldOf(exif->FindImageTag(authorTag)).value;
    const ImageInfoField copyright = fieldOf(exif->FindImageTag(copyrightTag));
    texts.photographer = copyright.value == " " ? "" : copyright.value;
    texts.editor = copyright.extra;
    const ImageInfoField comment = fieldOf(exif->FindExifTag(commentTag));
    texts.description = comment.value;
    // Skipping empty parts makes "sea;;beach" two keywords and an empty text none.
    for (const auto part : std::views::split(comment.extra, ';'))
        if (!part.empty()) texts.keywords.emplace_back(part.begin(), part.end());
    return texts;
}

bool HasForeignDescription(const CImageExifData* exif) {
    constexpr size_t codeSize = 8; // length of the name of the character encoding
    const ExifTagEntry* entry = exif ? exif->FindExifTag(commentTag) : nullptr;
    // Data that consist of the code alone are an empty description, and a text that can be decoded
    // isn't foreign.
    if (!entry || entry->data.size() <= codeSize || !CImageExifData::FormatTagValue(entry).value.empty()) return false;
    // Spaces and null characters after the code are only padding and don't count as a text.
    return std::ranges::any_of(entry->data | std::views::drop(codeSize), [](uint8_t byte) { return byte > ' '; });
}

// Photographer and editor share an entry, as do description and keywords. A change to one of them
// therefore writes both, and `now` has to contain the unchanged one too.
void ChangeTexts(KblPictureExif& exif, const PictureTexts& before, const PictureTexts& now) {
    if (now.title != before.title) exif.SetImageTag(textEntry(titleTag, now.title));
    if (now.author != before.author) exif.SetImageTag(textEntry(authorTag, now.author));
    if (now.photographer != before.photographer || now.editor != before.editor) exif.SetImageTag(copyrightEntry(now));
    if (now.description != before.description || now.keywords != before.keywords) exif.SetExifTag(commentEntry(now));
}

// Users correct only the year, the month or the time of a whole journey, whose pictures then keep the rest of their own
// dates. Everything else is a new day for all of them. Returns whether the own day was kept.
static bool keepOwnDay(Moment& moment, const SYSTEMTIME& own) {
    // If the user changes 2023-05-10 to 2024-05-10, a picture of 2023-06-12 gets 2024-06-12: the
    // changed year is taken over, month and day stay its own.
    constexpr WORD SYSTEMTIME::*parts[] = {&SYSTEMTIME::wYear, &SYSTEMTIME::wMonth, &SYSTEMTIME::wDay};
    const auto isUnchanged = [&](auto part) { return moment.time.*part == moment.before.*part; };
    const auto unchanged = std::ranges::count_if(parts, isUnchanged);
    // The own day is kept if the user left the day alone and changed at most one of year and
    // month. If the whole date is unchanged, a time of day must have been given.
    if (!isUnchanged(&SYSTEMTIME::wDay) || unchanged < 2 || (unchanged == 3 && !moment.hasTimeOfDay)) return false;
    for (const auto part : parts)
        if (isUnchanged(part)) moment.time.*part = own.*part;
    // Moving 2023-01-31 to February gives the 31st, which is lowered until the date exists, here
    // to the 28th. Every month has 28 days, so the loop ends there.
    while (moment.time.wDay > 28 && !SystemTimeToFileTime(moment.time)) // the month may be shorter
        --moment.time.wDay;
    return true;
}

void SetPictureDate(KblPictureExif& exif, PictureDate date, Moment moment, const SYSTEMTIME& ofFile) {
    SYSTEMTIME &time = moment.time, own;
    const ExifTagEntry* old = exif.Get() ? exif.Get()->FindExifTag(int(date)) : nullptr;
    // An entry that can't be read, or that names an impossible date, counts as missing.
    const bool hasOwn = readExifDate(fieldOf(old).value, own) && SystemTimeToFileTime(own);
    if (!hasOwn) own = ofFile;
    // In the condition below, keepOwnDay must come first because it also changes the date in
    // `moment`. After hasOwn it would be skipped for the pictures that have a date.
    const auto dayOf = [](const SYSTEMTIME& one) { return std::tuple(one.wYear, one.wMonth, one.wDay); };
    // A time that only the file tells means nothing on another day.
    const bool keepsTime = keepOwnDay(moment, own) || hasOwn || dayOf(time) == dayOf(own);
    if (keepsTime && !moment.hasTimeOfDay) {
        time.wHour = own.wHour;
        time.wMinute = own.wMinute;
        time.wSecond = own.wSecond;
    }
    // Exif wants colons in the date as well and a fixed width, for example "2024:05:03 07:08:09".
    exif.SetExifTag(textEntry(int(date), fmt::format("{:04}:{:02}:{:02} {:02}:{:02}:{:02}", time.wYear, time.wMonth,
                                                     time.wDay, time.wHour, time.wMinute, time.wSecond)));
}
