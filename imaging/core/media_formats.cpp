/*
 * Answers which film and sound formats exist and which one a file has. The count and enumeration
 * functions share countOf() and copyRecord() and differ in the list they pass. Detection reads the
 * first 12 bytes, looks up the extension in both lists and lets the content overrule the name. Ids
 * below 3000 are films, the others sounds, and 0 stands for no format.
 */
#include "imaging/core/media_formats.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "imaging/core/byte_stream.h"
#include "imaging/core/errors.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/media/player.h"

namespace {
constexpr int basicFormats = 3;

// Without a player, the count shrinks to 3, but copyRecord() still accepts the further indices.
// Callers can thus name formats that can't be played.
int countOf(const std::vector<KblFormatRecord>& formats) {
    return KMLSupportActiveMovie() ? int(formats.size()) : basicFormats;
}

int copyRecord(const std::vector<KblFormatRecord>& formats, int index, KblFormatRecord* out) {
    if (index < 0 || size_t(index) >= formats.size() || !out) return 0;
    *out = formats[size_t(index)];
    return 1;
}

int formatByName(const std::vector<KblFormatRecord>& formats, const std::string& extension) {
    const auto found = std::ranges::find_if(
        formats, [&](const KblFormatRecord& format) { return equalAsciiNoCase(extension, format.extension); });
    return found == formats.end() ? 0 : found->id;
}

using Beginning = std::array<char, 12>;

// Bytes 4 to 7 hold the size of the RIFF data and are skipped. `kind` may have at most 4
// characters, or the comparison would run past the 12 bytes.
bool isRiff(const Beginning& bytes, const char* kind) {
    return std::memcmp(bytes.data(), "RIFF", 4) == 0 && std::memcmp(&bytes[8], kind, std::strlen(kind)) == 0;
}

// Uses the format of the extension unless the content contradicts it.
int videoFormat(const Beginning& bytes, int named) {
    if (isRiff(bytes, "AVI")) return 2010;
    if (std::memcmp(bytes.data(), "ABC", 3) == 0) return 0;
    // 2010 isn't accepted by name alone, so an .avi file without the RIFF header is no film. For
    // 2020 and 2030 the extension is enough.
    return named == 2020 || named == 2030 || (named > 2030 && KMLSupportActiveMovie()) ? named : 0;
}

int audioFormat(const Beginning& bytes, int named) {
    if (isRiff(bytes, "WAVE")) return 3010;
    // The literal has 8 characters, so the ninth byte compared is its terminating zero. It matches
    // the high byte of the format number in a MIDI header.
    if (std::memcmp(bytes.data(), "MThd\0\0\0\6", 9) == 0) return 3020;
    return named == 3020 || named == 3030 || (named > 3030 && KMLSupportActiveMovie()) ? named : 0;
}
} // namespace

int KMLSupportActiveMovie() { return mediaAvailable(); }

int KMLACountImportFormats() {
    return kxlExported([&] { return countOf(videoFormats()); });
}
int KMLACountExportFormats() {
    return kxlExported([&] { return countOf(videoFormats()); });
}
int KMLAEnumerateImportFormats(int index, KblFormatRecord* out) {
    return kxlExported([&] { return copyRecord(videoFormats(), index, out); });
}
int KMLAEnumerateExportFormats(int index, KblFormatRecord* out) {
    return kxlExported([&] { return copyRecord(videoFormats(), index, out); });
}
int KMLSCountImportFormats() {
    return kxlExported([&] { return countOf(audioFormats()); });
}
int KMLSCountExportFormats() {
    return kxlExported([&] { return countOf(audioFormats()); });
}
int KMLSEnumerateImportFormats(int index, KblFormatRecord* out) {
    return kxlExported([&] { return copyRecord(audioFormats(), index, out); });
}
int KMLSEnumerateExportFormats(int index, KblFormatRecord* out) {
    return kxlExported([&] { return copyRecord(audioFormats(), index, out); });
}

int KMLGetFormatName(int id, KblFormatRecord* out) {
    return kxlExported([&] {
        const auto& formats = id < 3000 ? videoFormats() : audioFormats();
        const auto found = std::ranges::find(formats, id, &KblFormatRecord::id);
        return found == formats.end() ? 0 : copyRecord(formats, int(found - formats.begin()), out);
    });
}

int KMLGetFormatFile(const char* path) {
    return kxlExported([&] {
        if (!path || path::baseName(path) == "*") return 0;
        FileStream file(path);
        Beginning bytes;
        // Files of fewer than 12 bytes are never recognized, whatever their name.
        if (file.read(bytes.data(), bytes.size()) != bytes.size()) return 0;
        const std::string extension = path::extension(path);
        const int video = videoFormat(bytes, formatByName(videoFormats(), extension));
        // Films go first. For WAVE data named b.AVI, the name gives 2010, which videoFormat()
        // turns down, and audioFormat() then returns 3010.
        return video ? video : audioFormat(bytes, formatByName(audioFormats(), extension));
    });
}

int KMLAGetInfoFile(const char* path, KmlFileInfo* info) {
    return kxlExported([&] {
        const int format = KMLGetFormatFile(path);
        if (format == 0 || !info) return 0;
        *info = {.format = format, .description = " "};
        // Larger sizes are capped at 2147483647, the highest value of the field.
        info->fileSize = int32_t(std::min<uint64_t>(FileStream(path).size(), INT32_MAX));
        return 1;
    });
}

int KMLSGetInfoFile(const char* path, KmlFileInfo* info) { return KMLAGetInfoFile(path, info); }
