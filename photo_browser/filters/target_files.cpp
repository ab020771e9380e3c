#include "photo_browser/filters/target_files.h"

#include <algorithm>

#include "KPX5Res_convert_ids.h"
#include "imaging/core/formats.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/filters/convert_dialogs.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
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

// Also through other texts: on some volumes the case of a name doesn't count.
static bool isSamePicture(const std::string& one, const std::string& other) {
    return one == other || (path::hasExtension(one, path::extension(other)) && path::sameFile(one, other));
}

FileAnswer ResolveTarget(HWND owner, const std::string& source, std::string& target, ExistingFiles& policy,
                         const std::vector<CThumbItem>& others, const FileWork::IsTaken& isTaken) {
    if (!isTaken(target)) return FileAnswer::Go;
    if (std::ranges::any_of(
            others, [&](const CThumbItem& item) { return item.path != source && isSamePicture(item.path, target); })) {
        AppMessageBox(owner, formatText(GetAppText(KPX5Res_ids::OtherPictureThere), {target}), MB_ICONWARNING);
        return FileAnswer::Stop;
    }
    const ExistingFiles now = policy;
    const std::string unique = MakeUniqueName(target, isTaken);
    bool renames = now == ExistingFiles::FreeName;
    if (now == ExistingFiles::Skip) return FileAnswer::Done;
    if (now == ExistingFiles::Ask) {
        CConvertNameDialog question(owner, target, std::string(path::fileName(unique)));
        if (question.DoModal() != IDOK) return FileAnswer::Stop;
        policy = question.following;
        renames = question.choice != 0;
    }
    if (renames) target = unique;
    return FileAnswer::Go;
}
