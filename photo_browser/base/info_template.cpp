/*
 * Collects the data of one file in a map from placeholder names to texts, then expands any number
 * of templates from that map. The names in the map are in upper case, and the lookup adapts the
 * written name to them. A name that isn't in the map goes to the callback, while one with an empty
 * value is replaced by nothing, so the readers also store empty values.
 */
#include "photo_browser/base/info_template.h"

#include <algorithm>
#include <map>

#include "KPX5Res_picture_texts_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/metadata/photograph.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/shot_texts.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/file_types.h"
#include "platform/shell/size_text.h"
#include "platform/shell/volumes.h"

namespace {
constexpr size_t longestName = 1023;

// The values of the placeholders for one file.
class FileValues {
public:
    // The name needs no disk access, so it is read first. If the disk is out of reach, the other
    // names stay unknown and go to the callback, as all names do with an empty path.
    explicit FileValues(const std::string& path) {
        if (path.empty()) return;
        readName(path);
        if (isOutOfReach(path)) return;
        readFile(path);
        readPicture(path);
        readShot(path);
    }
    std::string expand(std::string_view text, InfoTokens tokens, const InfoTokenCallback& callback) const;

private:
    void readName(const std::string& path);
    void readFile(const std::string& path);
    void readPicture(const std::string& path);
    void readShot(const std::string& path);

    std::map<std::string, std::string> values; // names with an empty value are replaced by nothing
};

void FileValues::readName(const std::string& path) {
    values["NAME"] = path::baseName(path);
    values["PATH"] = path::parent(path);
    const std::string extension = path::extension(path);
    // Removes the dot: ".jpg" becomes "JPG". The minimum keeps the start within an empty
    // extension, where substr(1) would throw.
    values["EXT"] = upperText(std::string_view(extension).substr(std::min<size_t>(1, extension.size())));
}

void FileValues::readFile(const std::string& path) {
    SHFILEINFO type;
    SHGetFileInfo(path, &type, SHGFI_TYPENAME);
    values["FT"] = type.szTypeName;
    // If the query fails, default values are formatted, so these names stay known.
    const FileInfo info = fileInfo(path).valueOr({});
    values["FS"] = FormatFileSize(int64_t(info.size));
    values["TC"] = FormatFileTime(info.created, TimeStyle::withSeconds);
    values["TM"] = FormatFileTime(info.written, TimeStyle::withSeconds);
    values["TA"] = FormatFileTime(info.accessed, TimeStyle::withSeconds);
}

void FileValues::readPicture(const std::string& path) {
    tagKblFileInfo info{};
    // Resets what a failed call may have filled in; width and height are then "0".
    if (!KblGetShownInfo(path.c_str(), &info)) info = {};
    values["W"] = std::to_string(info.width);
    values["H"] = std::to_string(info.height);
    values["BPP"] = std::to_string(info.bpp);
    // Multiplies in 64 bits: 50000 x 50000 pixels of 24 bits need 7.5 billion bytes, too many for
    // an int.
    values["IS"] = FormatFileSize(info.width > 0 ? int64_t(KBLCalcScanBytes(info.width, info.bpp)) * info.height : 0);
    values["C"] = info.description;
}

// Some cameras write their own name where the title belongs, such as "OLYMPUS DIGITAL CAMERA".
bool isCameraName(const std::string& title) {
    // The second condition keeps titles with small letters, such as "My DIGITAL CAMERA".
    return trimText(title).ends_with("DIGITAL CAMERA") && title == upperText(title);
}

void FileValues::readShot(const std::string& path) {
    const ShotTexts shot = ReadShotTexts(path);
    values["PT"] = shot.taken;
    values["FLASH"] = shot.flash;
    values["ET"] = shot.exposure;
    values["F"] = shot.aperture;
    values["FL"] = shot.focalLength;
    values["ISO"] = shot.iso;
    values["A"] = shot.author;
    // The empty text keeps T known, so the callback isn't asked for it.
    values["T"] = isCameraName(shot.title) ? "" : shot.title;
    values["K"] = shot.keywords;
    values["D"] = shot.description;
    values["AUD"] = GetAppText(shot.hasAudio ? KPX5Res_ids::HasAudioNote : KPX5Res_ids::HasNoAudioNote);
}

std::string FileValues::expand(std::string_view text, InfoTokens tokens, const InfoTokenCallback& callback) const {
    std::string result;
    for (size_t at = 0; at < text.size(); ++at) {
        if (text[at] != '{') {
            result += text[at];
        } else if (at + 1 < text.size() && text[at + 1] == '{') {
            // Adds one brace and skips the second, so "{{W}" becomes "{W}" and isn't expanded.
            result += text[++at];
        } else {
            // Without a closing brace, the end of the text is used, and the rest adds nothing.
            const size_t end = std::min(text.find('}', at), text.size());
            const std::string name(text.substr(at + 1, end - at - 1).substr(0, longestName));
            // With upperCase the name is looked up as written, so "{Name}" isn't found. With
            // lowerCase it is found, but rejected by the next line because it differs from "name".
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
