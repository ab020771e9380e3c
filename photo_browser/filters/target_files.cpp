#include "photo_browser/filters/target_files.h"

#include <algorithm>

#include "KPX5Res_convert_ids.h"
#include "imaging/core/formats.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/filters/convert_dialogs.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/same_item.h"
#include "platform/windows/format_text.h"

std::string WithFormatExtension(const std::string& path, const std::string& extension) {
    std::string renamed = ReplaceExtension(path, extension);
    return KBLGetFormatFileNDA(path.c_str()) == KBLGetFormatFileNDA(renamed.c_str()) ? path : renamed;
}

std::string MakeUniqueName(const std::string& path, const FileWork::IsTaken& isTaken) {
    const std::string name = path::baseName(path), extension = path::extension(path);
    for (int number = 1;; ++number) {
        std::string candidate = path::join(path::parent(path), name + " (" + std::to_string(number) + ")" + extension);
        if (!isTaken(candidate)) return candidate;
    }
}

bool IsSamePlace(const std::string& file, const std::string& target) {
    if (file == target) return true;
    if (!path::sameFile(file, target)) return false;
    const bool isOneFolder = path::sameFile(path::parent(file), path::parent(target));
    return (isOneFolder && path::fileName(file) == path::fileName(target)) || isOtherSpelling(file, target);
}

void ConvertedFiles::Add(const std::string& source, const std::string& file) {
    files.insert({lowerText(path::fileName(file)), {source, file}});
}

// A target that was accepted may still have to be written, so IsSamePlace() can't find it in another spelling.
bool ConvertedFiles::Hold(const std::string& target, const std::string& source) const {
    const auto [begin, end] = files.equal_range(lowerText(path::fileName(target)));
    return std::any_of(begin, end, [&](const auto& entry) {
        const auto& [owner, file] = entry.second;
        return owner != source && (IsSamePlace(file, target) || areOneTarget(file, target));
    });
}

FilesToCome::FilesToCome(const CFileStrip& strip)
    : strip(strip) {
    for (const CThumbItem& item : strip.GetItems()) {
        paths.insert(item.path);
        if (const auto identity = identityOf(item.path)) identities.emplace(*identity, item.path);
    }
}

bool FilesToCome::isWaiting(const std::string& path) const {
    return std::ranges::find(strip.GetItems(), path, &CThumbItem::path) != strip.GetItems().end();
}

// The target may be another path of a waiting file: through a link to its folder, or in another case. So identities are
// compared, too. They were read before the run, so sameFile() checks the result.
bool FilesToCome::Hold(const std::string& target, const std::string& source) const {
    if (target != source && paths.contains(target) && isWaiting(target)) return true;
    const auto info = fileInfo(target);
    if (!info || info->attributes & FILE_ATTRIBUTE_REPARSE_POINT) return false; // only the link would be replaced
    const auto identity = identityOf(target);
    if (!identity) return false;
    const auto [begin, end] = identities.equal_range(*identity);
    return std::any_of(begin, end, [&](const auto& file) {
        const std::string& path = file.second;
        return path != source && path::hasExtension(path, path::extension(target)) && path::sameFile(path, target) &&
               isWaiting(path);
    });
}

FileAnswer ResolveTarget(HWND owner, const std::string& source, FileSaving& saving, ExistingFiles& policy,
                         const FilesToCome& others, const RunFiles& known, const FileWork::IsTaken& isTaken) {
    std::string& target = saving.target;
    // If the target is a folder, AtTarget::OtherFile makes the saving fail with the system's reason. A link to a folder
    // would be replaced.
    const auto there = fileInfo(target);
    const bool isFolder = there && there->isFolder() && !(there->attributes & FILE_ATTRIBUTE_REPARSE_POINT);
    saving.atTarget = isFolder ? AtTarget::OtherFile : AtTarget::Nothing;
    if (!isTaken(target)) return FileAnswer::Go;
    const bool isNamed = known.named.Hold(target, source), isOriginal = known.originals.Hold(target, source);
    if (policy != ExistingFiles::FreeName && !isNamed && !isOriginal && others.Hold(target, source)) {
        AppMessageBox(owner, formatText(GetAppText(KPX5Res_ids::OtherPictureThere), {target}), MB_ICONWARNING);
        return FileAnswer::Stop;
    }
    // The policy is about files that were there before. Originals were, but no other picture may replace them.
    const bool isNumbered = isNamed || (isOriginal && policy != ExistingFiles::Skip);
    const ExistingFiles now = isNumbered ? ExistingFiles::FreeName : policy;
    if (now == ExistingFiles::Skip) return FileAnswer::Done;
    if (now != ExistingFiles::Replace) {
        const std::string unique = MakeUniqueName(target, isTaken);
        bool renames = now == ExistingFiles::FreeName;
        if (now == ExistingFiles::Ask) {
            CConvertNameDialog question(owner, target, std::string(path::fileName(unique)));
            if (question.DoModal() != IDOK) return FileAnswer::Stop;
            policy = question.following;
            renames = question.choice != 0;
        }
        if (renames) {
            target = unique;
            return FileAnswer::Go;
        }
    }
    saving.atTarget = IsSamePlace(source, target) ? AtTarget::Itself : AtTarget::OtherFile;
    return FileAnswer::Go;
}
