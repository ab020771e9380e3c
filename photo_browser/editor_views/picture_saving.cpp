#include <algorithm>
#include <span>

#include "KPX5Res_editor_ids.h"
#include "KPX5Res_filters_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/pages.h"
#include "imaging/effects/transparency.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/larger_files.h"
#include "imaging/metadata/saving_again.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/unsaved_work.h"
#include "photo_browser/editor_views/picture_tasks.h"
#include "photo_browser/filters/save_back.h"
#include "platform/base/path.h"
#include "platform/classes/wait_cursor.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
// Files may bring transparency that nobody has used.
bool isOpaque(HIMAGE image) {
    int isOwn = 0;
    const HIMAGE alpha = KblGetTransparencyAsAlpha(image, isOwn);
    const OwnedImage owner(isOwn ? alpha : HIMAGE(0));
    if (!alpha) return true;
    const std::span levels(KBLGetBits(alpha), KBLSizeImage(alpha));
    const auto width = size_t(KBLWidth(alpha)), row = size_t(KBLGetScanBytes(alpha));
    for (size_t at = 0; at + row <= levels.size(); at += row)
        if (std::ranges::any_of(levels.subspan(at, width), [](uint8_t level) { return level != 255; })) return false;
    return true;
}

bool takesTransparency(const tagKxlFormatInfo& settings, HIMAGE image) {
    constexpr int printColors = 5;
    switch (settings.format) {
    case pngFormat:
    case icoFormat:
    case gifFormat: return true; // which has one colour for it
    case tiffFormat: return KBLbpp(image) > 8 && settings.colorMode != printColors;
    default: return false;
    }
}

bool losesTransparency(HIMAGE page, HIMAGE saved, const tagKxlFormatInfo& settings) {
    if (!KBLIsImageTransparent(page) || isOpaque(page)) return false;
    return !KBLIsImageTransparent(saved) || !takesTransparency(settings, saved);
}

// False: the user wants to keep what the format hasn't. The picture to be saved may have lost it already.
bool agreesToFormat(HWND owner, HIMAGE document, HIMAGE saved, const tagKxlFormatInfo& settings,
                    const std::string& path) {
    const int pages = settings.format == tiffFormat ? KblGetPageCount(saved) : 1;
    bool isLost = false;
    for (int page = 1; page <= pages && !isLost; ++page)
        isLost = losesTransparency(KblGetPage(document, page), KblGetPage(saved, page), settings);
    if (!isLost) return true;
    const std::string question = formatText(GetAppText(ids::TransparencyLost), {path::fileName(path)});
    return AppMessageBox(owner, question, MB_YESNO) == IDYES;
}

// False: the user wants to keep what the picture's own file has.
bool agreesToReplace(HWND owner, HIMAGE document, const std::string& origin) {
    return AgreesToLoss(owner, LossOnReplacing(document, origin), origin);
}

// The same where the new file could hold it, so that nobody takes it for a full copy.
bool agreesToCoarserCopy(HWND owner, HIMAGE document, const std::string& origin, int format) {
    tagKxlFormatInfo own;
    KxlGetFormatInfo(document, own);
    const bool expectsAll = format == tiffFormat || format == pngFormat || format == own.format;
    if (!expectsAll || !KblHoldsMoreThanImages(origin.c_str())) return true;
    const std::string question = formatText(GetAppText(ids::CopyHoldsLess), {path::fileName(origin)});
    return AppMessageBox(owner, question, MB_YESNO) == IDYES;
}

int formatOfName(const std::string& path) {
    const int format = KBLGetFormatFileNDA(path.c_str());
    std::string extension;
    return GetExportFormatExtension(extension, format) ? format : 0;
}

SaveAnswer saveAs(HWND owner, HIMAGE document, SaveRequest& request) {
    ChosenFormat choice;
    KxlGetFormatInfo(document, choice.format);
    choice.format.format = formatOfName(request.path);
    if (!AskFormatOptions(owner, document, choice, choice.format.format != 0)) return SaveAnswer::Cancelled;
    const HIMAGE image = choice.image.get();
    const int format = choice.format.format;
    if (KblGetPageCount(image) > 1 && format != tiffFormat &&
        AppMessageBoxId(owner, ids::OnlyFirstPageSaved, MB_YESNO) != IDYES)
        return SaveAnswer::Cancelled;
    const std::string target = NameForFormat(request.path, format, owner, IsExistingFile);
    if (target.empty() || !agreesToFormat(owner, document, image, choice.format, target)) return SaveAnswer::Cancelled;
    const bool agrees = path::sameFile(target, request.origin)
                            ? agreesToReplace(owner, document, target)
                            : agreesToCoarserCopy(owner, document, request.origin, format);
    if (!agrees) return SaveAnswer::Cancelled;
    WaitUntilUncovered(owner);
    const CWaitCursor wait;
    if (!CarryOut({.target = target, .format = choice.format}, image)) return SaveAnswer::Failed;
    FollowSaved(image, document, choice.data);
    request.dropsData = choice.data == CameraData::Drop;
    request.path = target;
    return SaveAnswer::Saved;
}

SaveAnswer save(HWND owner, HIMAGE document, SaveRequest& request) {
    tagKxlFormatInfo own;
    KxlGetFormatInfo(document, own);
    if (!agreesToReplace(owner, document, request.path) ||
        !agreesToFormat(owner, document, document, own, request.path))
        return SaveAnswer::Cancelled;
    WaitUntilUncovered(owner);
    const CWaitCursor wait;
    CameraData data = CameraData::Keep;
    const SaveAnswer answer = SaveBack(document, request.path, owner, &data);
    request.dropsData = data == CameraData::Drop;
    return answer;
}
} // namespace

bool SavePicture(HWND owner, HIMAGE document, SaveRequest& request) {
    if (!document || request.path.empty()) return false;
    if (request.originIsNewer && path::sameFile(request.path, request.origin))
        KblTakeFileData(request.path.c_str(), document);
    const SaveAnswer answer = (request.keepsFormat ? save : saveAs)(owner, document, request);
    if (answer == SaveAnswer::Failed) AppMessageBox(owner, WhyNotSaved(request.path));
    return answer == SaveAnswer::Saved;
}

// With all pages, or else with what shows through.
void KeepUnsavedPicture(HIMAGE document, const std::string& name) {
    const bool isPng = KblGetPageCount(document) == 1 && KBLIsImageTransparent(document);
    const std::string path = PathForUnsaved(path::baseName(name), isPng ? ".png" : ".tif");
    const tagKxlFormatInfo format{.format = isPng ? pngFormat : tiffFormat, .colorMode = 4};
    if (KblSaveImageWithExif(nullptr, path.c_str(), document, &format)) NoteUnsaved(path);
}
