/*
 * Builds new file names from patterns, using a counter, parts of the old name, times and Exif
 * texts. KblConvertRename fills a NamePattern with the data of the file and expands the name
 * first, then the extension, with the same object, so that time and Exif data are fetched at most
 * once for both. Then it cuts the parts to the permitted length and joins them. It only makes the
 * text and renames nothing; the caller frees the result with KblDelete.
 */
#include <algorithm>
#include <cstring>
#include <optional>

#include <fmt/format.h>

#include "imaging/batch/batch_steps.h"
#include "imaging/core/errors.h"
#include "imaging/metadata/exif_files.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/time.h"

namespace {
constexpr size_t longestName = 255; // the maximum length of a file name in bytes

// Parts missing in the text stay 0. "2024:05:17" therefore gives midnight, while "2024:05" has day
// 0, which SystemTimeToFileTime rejects, so that there is no time.
std::optional<SYSTEMTIME> takenTime(const CImageExifData* exif) {
    const ExifTagEntry* entry = exif ? exif->FindExifTag(36867) : nullptr;
    if (!entry) return {};
    const std::string text(entry->characters());
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
    std::sscanf(text.c_str(), "%d:%d:%d %d:%d:%d", &year, &month, &day, &hour, &minute, &second);
    const SYSTEMTIME time{.wYear = uint16_t(year),
                          .wMonth = uint16_t(month),
                          .wDay = uint16_t(day),
                          .wHour = uint16_t(hour),
                          .wMinute = uint16_t(minute),
                          .wSecond = uint16_t(second)};
    return SystemTimeToFileTime(time) ? std::optional(time) : std::nullopt;
}

// The time from the picture is used as it stands, but file times are converted to local time. If
// the file can't be examined, there is no time.
std::optional<SYSTEMTIME> timeOf(const char* file, bool useFileTime, const CImageExifData* exif) {
    if (const auto taken = takenTime(exif); taken && !useFileTime) return taken;
    const Result<FileInfo> info = fileInfo(file);
    if (!info) return {};
    // Copying a file sets the creation time, but keeps the time of the last change.
    const FILETIME first = std::min(info->created, info->written);
    return FileTimeToSystemTime(FileTimeToLocalFileTime(useFileTime ? info->written : first));
}

// Replaces separators, so that texts from patterns and pictures can't create a path to another folder.
void appendSafely(std::string& name, std::string_view text) {
    // The cast matters where char is signed: bytes of UTF-8 letters from 128 up would be negative
    // there, count as control characters and become underscores.
    for (const char letter : text)
        name += letter == '/' || letter == '\\' || uint8_t(letter) < ' ' || letter == 127 ? '_' : letter;
}

// Expands patterns such as "IMG_{C}". Letters in braces stand for data of the file; the first unknown letter ends the
// braces.
class NamePattern {
public:
    NamePattern(const char* dataSource, bool useFileTime)
        : dataSource(dataSource)
        , useFileTime(useFileTime) {}

    std::string name, extension; // the extension has no dot
    std::string counter;

    // Starts afresh for each pattern, but keeps the time and Exif data that were found before. The
    // text is only viewed, so it must exist until the call returns. With the counter "007",
    // "IMG_{C}" gives "IMG_007".
    std::string expand(std::string_view text) {
        pattern = text;
        at = 0;
        result.clear();
        while (at < pattern.size()) {
            const char letter = pattern[at++];
            if (letter == '{')
                while (at < pattern.size() && expandCode(pattern[at++])) {
                }
            else if (letter != '}')
                appendSafely(result, {&letter, 1});
        }
        return result;
    }

private:
    // Returns false at the end of the braces.
    bool expandCode(char code) {
        switch (code) {
        case '}': return false;
        case 'C': result += counter; return true;
        case 'Y': return appendTime(&SYSTEMTIME::wYear, 1);
        case 'M': return appendTime(&SYSTEMTIME::wMonth, 2);
        case 'D': return appendTime(&SYSTEMTIME::wDay, 2);
        case 'h': return appendTime(&SYSTEMTIME::wHour, 2);
        case 'm': return appendTime(&SYSTEMTIME::wMinute, 2);
        case 's': return appendTime(&SYSTEMTIME::wSecond, 2);
        case 'N': return appendPart(name);
        case 'E': return appendPart(extension);
        case 'A': return appendTag(315);
        case 'T': return appendTag(270);
        default: return endBraces();
        }
    }

    // Skips to the character after the next closing brace, or to the end if there is none. In
    // "{Cx2}_a", the counter is added, "x2" is dropped and "_a" follows as plain text.
    bool endBraces() {
        at = std::min(pattern.size(), pattern.find('}', at));
        if (at < pattern.size()) ++at;
        return false;
    }

    template <typename Field>
    bool appendTime(Field SYSTEMTIME::*field, int digits) {
        // The flag is set even if no time was found, so that a file without one isn't examined
        // again for each letter.
        if (!isTimeKnown) time = timeOf(dataSource, useFileTime, exifData());
        isTimeKnown = true;
        // The digits are a minimum width: May becomes "05" with 2, and a year is written as it is
        // with 1. Without a time nothing is added.
        if (time) result += fmt::format("{:0{}}", (*time).*field, digits);
        return true;
    }

    bool appendTag(int tag) {
        // A tag must be the last letter in its braces: "{CA}" works, but "{AC}" ends the braces
        // and adds nothing.
        if (at < pattern.size() && pattern[at] != '}') return endBraces();
        const CImageExifData* exif = exifData();
        const ExifTagEntry* entry = exif ? exif->FindImageTag(tag) : nullptr;
        // This text comes from inside the picture and may contain anything, including separators.
        if (entry) appendSafely(result, CImageExifData::FormatTagValue(entry).value);
        return true;
    }

    // Most patterns need nothing from the file, which may lie on a slow disk together with thousands of others.
    const CImageExifData* exifData() {
        // An empty pointer can also mean that the file has no Exif data, hence the separate flag.
        if (!isRead) exif.reset(KblGetImageExifData(dataSource, nullptr));
        isRead = true;
        return exif.get();
    }

    static bool isDigit(char letter) { return letter >= '0' && letter <= '9'; }

    // Reads digits from the current place and moves past them. The limit of 1 << 20 keeps long
    // numbers from overflowing, and 0 or no digits at all count as 1.
    size_t number() {
        size_t value = 0;
        for (; at < pattern.size() && isDigit(pattern[at]); ++at)
            value = std::min<size_t>(value * 10 + size_t(pattern[at] - '0'), 1 << 20);
        return std::max<size_t>(value, 1);
    }

    // Appends the whole text, or a range of characters such as "2-5", counted from 1.
    bool appendPart(std::string_view text) {
        if (at >= pattern.size() || !isDigit(pattern[at])) {
            result += text;
            return true;
        }
        // "{N2-5}" turns "holiday" into "olid". A number without a hyphen after it adds nothing,
        // and neither does a range whose end lies before its start.
        const size_t first = number();
        if (at >= pattern.size() || pattern[at] != '-') return true;
        ++at;
        const size_t last = number();
        size_t place = 0;
        // The position is counted in steps of nextBorder, not in bytes, so a range can't split a
        // character that takes several bytes.
        for (size_t i = 1; place < text.size(); ++i) {
            const size_t next = nextBorder(text, place);
            if (i >= first && i <= last) result += text.substr(place, next - place);
            place = next;
        }
        return true;
    }

    const char* const dataSource;
    const bool useFileTime;
    bool isRead = false, isTimeKnown = false;
    std::unique_ptr<CImageExifData> exif;
    std::optional<SYSTEMTIME> time;
    std::string_view pattern;
    size_t at = 0;
    std::string result;
};
} // namespace

// Returns null if the name expands to nothing, while an empty extension is allowed and leaves out
// the dot. Without a data source, times and Exif data come from the path itself.
char* KblConvertRename(const char* path, const char* namePattern, const char* extensionPattern, int counter, int digits,
                       int useFileTime, const char* dataSource) {
    return kxlExported([&]() -> char* {
        if (!path || !namePattern || !extensionPattern) throw KxlError::badArgument;
        NamePattern pattern(dataSource ? dataSource : path, useFileTime != 0);
        pattern.name = path::baseName(path);
        pattern.extension = path::extension(path);
        if (!pattern.extension.empty()) pattern.extension.erase(0, 1);
        // Counter 7 with 3 digits gives "007". The width is kept between 1 and 255.
        pattern.counter = fmt::format("{:0{}}", counter, std::clamp(digits, 1, int(longestName)));

        std::string name = pattern.expand(namePattern);
        if (name.empty()) return nullptr;
        const std::string extension = pattern.expand(extensionPattern);
        if (extension.empty()) {
            name.resize(cutText(name, longestName).size());
        } else {
            // The extension gets at most 255 / 2 = 127 bytes, so at least 127 remain for the name
            // besides the dot. After "jpg" the name may have 251.
            const std::string_view kept = cutText(extension, longestName / 2);
            name.resize(cutText(name, longestName - 1 - kept.size()).size());
            name += '.';
            name += kept;
        }
        // These two names stand for folders and can't be given to a file.
        if (name == "." || name == "..") return nullptr;
        return strdup(name.c_str());
    });
}

// The counterpart of strdup in KblConvertRename, which allocates with malloc, so delete would be
// wrong here. Null is allowed.
void KblDelete(char* text) { std::free(text); }
