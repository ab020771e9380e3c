#include <algorithm>

#include "KPX5Res_editor_ids.h"
#include "KPX5Res_filters_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/pages.h"
#include "imaging/effects/transparency.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/larger_files.h"
#include "imaging/metadata/saving_again.h"
#include "imaging/metadata/text_description.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/shot_texts.h"
#include "photo_browser/base/unsaved_work.h"
#include "photo_browser/editor_views/picture_tasks.h"
#include "photo_browser/filters/filtered_pages.h"
#include "photo_browser/filters/format_settings.h"
#include "photo_browser/filters/save_back.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/companions.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
bool takesTransparency(const tagKxlFormatInfo& settings, HIMAGE image) {
    switch (settings.format) {
    case pngFormat:
    case icoFormat: return true;
    // One colour is transparent. With an alpha, only if that leaves any pixel.
    case gifFormat: return !KBLGetImageTransparentImageEx(image) || OpacityOf(image).most >= halfOpaque;
    case tiffFormat: return KBLbpp(image) > 8 && settings.colorMode != settings.cmyk;
    default: return false;
    }
}

bool losesTransparencyOf(HIMAGE page, HIMAGE saved, const tagKxlFormatInfo& settings) {
    if (!KBLIsImageTransparent(page) || OpacityOf(page).least == 255) return false;
    return !KBLIsImageTransparent(saved) || !takesTransparency(settings, saved);
}

bool losesTransparency(HIMAGE document, HIMAGE saved, const tagKxlFormatInfo& settings) {
    const int pages = settings.format == tiffFormat ? KblGetPageCount(saved) : 1;
    for (int page = 1; page <= pages; ++page)
        if (losesTransparencyOf(KblGetPage(document, page), KblGetPage(saved, page), settings)) return true;
    return false;
}

// Whether file data get lost that an HIMAGE can't hold. For copies: only if the user can expect the new format to hold
// them.
bool losesFinerData(HIMAGE document, const tagKxlFormatInfo& own, const std::string& origin, int format,
                    bool isReplaced) {
    const bool hasOnlyAlpha = own.format == bmpFormat || own.format == tgaFormat; // besides the colours
    if (hasOnlyAlpha && KBLIsImageTransparent(document)) return false;            // the image holds it, too
    const bool expectsAll = isReplaced || format == tiffFormat || format == pngFormat || format == own.format;
    return expectsAll && KblHoldsMoreThanImages(origin.c_str());
}

// Whether title, keywords or description get lost. They don't count if the user removes the metadata on purpose.
bool losesTexts(HIMAGE document, const tagKxlFormatInfo& own, const std::string& origin, const SavingPlan& plan) {
    const int format = plan.format.format;
    const bool keepsThem = format == jpegFormat || format == tiffFormat || format == pngFormat || format == own.format;
    const bool goAlong = fileExists(origin + cameraDataEnding); // copied as a file beside the picture
    if (origin.empty() || keepsThem || plan.data == CameraData::Drop) return false;
    if (KblHoldsForeignTexts(document)) return true;
    if (goAlong) return false;
    const ShotTexts texts = ReadShotTexts(origin);
    return !texts.title.empty() || !texts.keywords.empty() || !texts.description.empty();
}

// Asks a single question about everything that gets lost. Returns false if the user doesn't want to save. Compares with
// `document`, since the picture to be saved may have lost data already.
bool agreesToLosses(HWND owner, HIMAGE document, const SavingPlan& plan, const std::string& origin, bool losesPages) {
    const HIMAGE saved = plan.image ? plan.image->get() : document;
    const int format = plan.format.format;
    const bool isReplaced = plan.atTarget == AtTarget::Itself && path::sameFile(plan.target, origin);
    tagKxlFormatInfo own;
    KxlGetFormatInfo(document, own);
    const std::pair<bool, UINT> losses[] = {
        {isReplaced && own.flags & tagKxlFormatInfo::incomplete, ids::RestLost},
        {losesPages, ids::PagesLost},
        {losesTransparency(document, saved, plan.format), ids::TransparencyLost},
        {losesFinerData(document, own, origin, format, isReplaced), ids::FinerDataLost},
        {losesTexts(document, own, origin, plan), ids::TextsLost},
        {isReplaced && LosesNote(origin, plan), ids::NoteLost},
        {isReplaced && LosesFilm(saved, origin, plan), ids::FilmLost},
    };
    std::string lost;
    for (const auto& [isLost, text] : losses)
        if (isLost) lost += (lost.empty() ? "" : "\n") + GetAppText(text);
    if (lost.empty()) return true;
    const std::string& picture = origin.empty() ? plan.target : origin; // the target holds nothing yet, or another one
    const std::string question = formatText(GetAppText(ids::SavedWithout), {path::fileName(picture), lost});
    const UINT usual = isReplaced ? MB_DEFBUTTON2 : MB_DEFBUTTON1; // Enter never loses data for good
    return AppMessageBox(owner, question, MB_YESNO | usual) == IDYES;
}

// Other programs may change texts without changing the file's size and time. That is only looked for in JPEG files,
// since all pages of other files would have to be loaded.
void takeNewerData(HIMAGE document, const SavingPlan& plan, const SaveRequest& request) {
    if (!path::sameFile(request.path, request.origin)) return;
    if (!request.originIsNewer && !KblSupportsExifPreview(request.path.c_str())) return;
    KblTakeFileData(request.path.c_str(), document);
    if (plan.image && plan.data == CameraData::Keep) KblTakeFileData(request.path.c_str(), plan.image->get());
}

SaveAnswer carryOut(HWND owner, HIMAGE document, const SavingPlan& plan, const std::string& origin,
                    SaveRequest& request) {
    if (!agreesToLosses(owner, document, plan, origin, request.savesPart)) return SaveAnswer::Cancelled;
    if (request.mayReplace && !request.mayReplace()) return SaveAnswer::Cancelled;
    WaitUntilUncovered(owner);
    const CWaitCursor wait;
    takeNewerData(document, plan, request);
    if (!CarryOut(plan, document)) return SaveAnswer::Failed;
    request.path = plan.target;
    request.dropsData = plan.data == CameraData::Drop;
    return SaveAnswer::Saved;
}

int formatOfName(const std::string& path) {
    const int format = KBLGetFormatFileNDA(path.c_str());
    std::string extension;
    return GetExportFormatExtension(extension, format) ? format : 0;
}

OwnedImage pageAlone(HIMAGE document, int number) {
    const HIMAGE page = KblGetPage(document, number);
    OwnedImage copy(KBLCreateImageFrom(page, false));
    KblTransferFormatData(page, copy.get());
    KblTransferExifData(page, copy.get());
    return copy;
}

SaveAnswer saveAs(HWND owner, HIMAGE document, SaveRequest& request) {
    ChosenFormat choice;
    KxlGetFormatInfo(document, choice.format);
    choice.format.format = formatOfName(request.path);
    const auto takesOnePage = [&] {
        return choice.format.format && choice.format.format != tiffFormat && HoldsPagesBeside(document, request.page);
    };
    OwnedImage page = takesOnePage() ? pageAlone(document, request.page) : OwnedImage();
    if (!AskFormatOptions(owner, page ? page.get() : document, choice, choice.format.format != 0))
        return SaveAnswer::Cancelled;
    if (!page && takesOnePage()) { // the name has left the format to the dialog
        page = pageAlone(document, request.page);
        choice.image = pageAlone(choice.image.get(), request.page);
    }
    request.savesPart = bool(page);
    SavingPlan plan{.format = choice.format, .data = choice.data, .origin = request.origin};
    if (!ChooseTarget(plan, request.path, owner, IsExistingFile)) return SaveAnswer::Cancelled;
    plan.image = std::make_shared<OwnedImage>(std::move(choice.image));
    return carryOut(owner, page ? page.get() : document, plan, request.origin, request);
}

SaveAnswer save(HWND owner, HIMAGE document, SaveRequest& request) {
    SavingPlan plan;
    const SaveAnswer answer = PlanSaveBack(document, request.path, owner, nullptr, IsExistingFile, plan);
    return answer == SaveAnswer::Saved ? carryOut(owner, document, plan, std::string(request.path), request) : answer;
}
} // namespace

bool HoldsPagesBeside(HIMAGE document, int shown) {
    const HIMAGE current = KblGetPage(document, shown);
    return std::ranges::any_of(PagesOf(document), [&](HIMAGE page) { return page != current; });
}

bool SavePicture(HWND owner, HIMAGE document, SaveRequest& request) {
    if (!document || request.path.empty()) return false;
    const SaveAnswer answer = (request.keepsFormat ? save : saveAs)(owner, document, request);
    if (answer == SaveAnswer::Failed) AppMessageBox(owner, WhyNotSaved(request.path));
    return answer == SaveAnswer::Saved;
}

// Saves as TIFF, which holds all pages, or as PNG if a single page has transparency.
void KeepUnsavedPicture(HIMAGE document, const std::string& name) {
    const bool isPng = KblGetPageCount(document) == 1 && KBLIsImageTransparent(document);
    const std::string path = PathForUnsaved(path::baseName(name), isPng ? ".png" : ".tif");
    const tagKxlFormatInfo format{.format = isPng ? pngFormat : tiffFormat, .colorMode = tagKxlFormatInfo::rgb};
    NoteUnsaved(path, KblSaveImageWithExif(nullptr, path.c_str(), document, &format));
}
