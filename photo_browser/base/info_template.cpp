#include "photo_browser/base/info_template.h"

#include <algorithm>
#include <fmt/format.h>
#include <map>

#include "KPX5Res_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/metadata/text_description.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/size_text.h"
#include "platform/base/file.h"
#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/shell/file_types.h"

namespace {
constexpr size_t longestName = 1023;

std::string localTime(FILETIME time) {
    if (!time.ticks) return {};
    const SYSTEMTIME local = FileTimeToSystemTime(FileTimeToLocalFileTime(time));
    return dateText(local) + " " + timeText(local);
}

// What is known of one file.
class FileValues {
public:
    explicit FileValues(const std::string& path) {
        if (path.empty()) return;
        readFile(path);
        readPicture(path);
        readShot(path);
    }
    std::string expand(std::string_view text, InfoTokens tokens, const InfoTokenCallback& callback) const;

private:
    void readFile(const std::string& path);
    void readPicture(const std::string& path);
    void readShot(const std::string& path);

    std::map<std::string, std::string> values; // a name without a value writes nothing
};

void FileValues::readFile(const std::string& path) {
    values["NAME"] = path::baseName(path);
    values["PATH"] = path::parent(path);
    const std::string extension = path::extension(path);
    values["EXT"] = upperText(std::string_view(extension).substr(std::min<size_t>(1, extension.size())));
    SHFILEINFO type;
    SHGetFileInfo(path, &type, SHGFI_TYPENAME);
    values["FT"] = type.szTypeName;
    const FileInfo info = fileInfo(path).valueOr({});
    values["FS"] = FormatFileSize(int64_t(info.size));
    values["TC"] = localTime(info.created);
    values["TM"] = localTime(info.written);
    values["TA"] = localTime(info.accessed);
}

void FileValues::readPicture(const std::string& path) {
    tagKblFileInfo info{};
    if (!KBLGetInfoFile(path.c_str(), &info)) info = {};
    values["W"] = std::to_string(info.width);
    values["H"] = std::to_string(info.height);
    values["BPP"] = std::to_string(info.bpp);
    values["IS"] = FormatFileSize(info.width > 0 ? int64_t(KBLCalcScanBytes(info.width, info.bpp)) * info.height : 0);
    values["C"] = info.description;
}

void FileValues::readShot(const std::string& path) {
    int hasAudio = 0;
    KblImageTextDescription shot;
    KblDetectImageExtensions(path.c_str(), nullptr, nullptr, &hasAudio, &shot);
    const auto number = [](const char* format, double value) {
        return value != 0 ? fmt::format(fmt::runtime(format), value) : std::string();
    };
    values["PT"] = shot.dateTaken;
    const bool fired = shot.flash == 1 || shot.flash == 5;
    values["FLASH"] = GetAppText(fired             ? KPX5Res_ids::FlashFired
                                 : shot.flash == 7 ? KPX5Res_ids::FlashReturned
                                                   : KPX5Res_ids::FlashOff);
    const bool timed = shot.exposureNumerator && shot.exposureDenominator;
    values["ET"] = timed ? fmt::format("{}/{} s", shot.exposureNumerator, shot.exposureDenominator) : "";
    values["F"] = number("{:.2f}", shot.fNumber);
    values["FL"] = number("{:.2f} mm", shot.focalLength);
    values["ISO"] = shot.isoSpeed ? std::to_string(shot.isoSpeed) : "";
    values["A"] = shot.artist;
    values["T"] = shot.description;
    values["K"] = shot.keywords;
    values["D"] = shot.comment;
    values["AUD"] = GetAppText(hasAudio ? KPX5Res_ids::HasAudioNote : KPX5Res_ids::HasNoAudioNote);
    KblFreeImageTextDescriptionStrings(&shot);
}

std::string FileValues::expand(std::string_view text, InfoTokens tokens, const InfoTokenCallback& callback) const {
    std::string result;
    for (size_t at = 0; at < text.size(); ++at) {
        if (text[at] != '{') {
            result += text[at];
        } else if (at + 1 < text.size() && text[at + 1] == '{') {
            result += text[++at];
        } else {
            const size_t end = std::min(text.find('}', at), text.size());
            const std::string name(text.substr(at + 1, end - at - 1).substr(0, longestName));
            const auto known = values.find(tokens == InfoTokens::upperCase ? name : upperText(name));
            const bool counts = known != values.end() && (tokens != InfoTokens::lowerCase || name == lowerText(name));
            if (end < text.size()) result += counts ? known->second : callback ? callback(name) : "";
            at = end;
        }
    }
    return result;
}
} // namespace

std::vector<std::string> ExpandInfoTemplate(const std::string& path, const std::vector<std::string>& texts,
                                            InfoTokens tokens, const InfoTokenCallback& callback) {
    const FileValues values(path);
    std::vector<std::string> expanded;
    for (const std::string& text : texts)
        expanded.push_back(values.expand(text, tokens, callback));
    return expanded;
}
