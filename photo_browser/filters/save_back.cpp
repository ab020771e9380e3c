#include "photo_browser/filters/save_back.h"

#include <algorithm>

#include "KPX5Res_filters_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/images.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/metadata/exif_files.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/image_depth.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/base/path.h"
#include "platform/windows/format_text.h"

using namespace KPX5Res_ids;

namespace {
constexpr int wpgFormat = 50, tgaFormat = 80;

bool isGrey(HIMAGE image) {
    const BITMAPINFO* info = KBLGetBitmapInfoHeader(image);
    return info && IsGrayRampPalette({info->bmiColors, 256});
}

// Whether the format can hold the picture's colours.
bool holds(int format, HIMAGE image) {
    const int depth = KBLbpp(image);
    switch (format) {
    case gifFormat:
    case wpgFormat: return depth != 24;
    case tgaFormat: return depth != 4;
    case jpegFormat: return depth == 24 || (depth == 8 && isGrey(image));
    default: return true;
    }
}

std::string formatName(int format) {
    KblFormatRecord record;
    return format && KBLGetFormatName(format, &record) ? record.name : GetAppText(UnknownFormat);
}

// The old name where it says the format already. Empty: the user wants to keep what has the new one.
std::string nameFor(const std::string& path, int format, HWND owner) {
    std::string extension;
    if (KBLGetFormatFileNDA(path.c_str()) == format || !GetExportFormatExtension(extension, format)) return path;
    std::string renamed = ReplaceExtension(path, extension);
    if (!IsExistingFile(renamed)) return renamed;
    const std::string question = formatText(GetAppText(ReplaceOtherPicture), {std::string(path::fileName(renamed))});
    return AppMessageBox(owner, question, MB_YESNO | MB_ICONQUESTION) == IDYES ? renamed : std::string();
}
} // namespace

SaveAnswer SaveBack(HIMAGE image, std::string& path, HWND owner, DepthPolicy* policy) {
    if (!image || path.empty()) return SaveAnswer::Failed;
    ChosenFormat choice;
    KxlGetFormatInfo(image, choice.format);
    std::string extension;
    const bool canWrite = choice.format.format && GetExportFormatExtension(extension, choice.format.format);
    bool asks = !canWrite;
    if (asks) {
        const std::string text = formatText(GetAppText(FormatNotWritten), {formatName(choice.format.format)});
        AppMessageBox(owner, text, MB_ICONWARNING);
    } else if (!holds(choice.format.format, image)) {
        if (policy && *policy == DepthPolicy::Ask) {
            const std::string text = formatText(GetAppText(FewerColours), {std::string(path::fileName(path))});
            if (AppMessageBox(owner, text, MB_OKCANCEL | MB_ICONQUESTION) != IDOK) return SaveAnswer::Cancelled;
        }
        asks = policy && *policy == DepthPolicy::AskFormat;
        if (!asks) choice.image.reset(KblConvertImageToProperDepth(image, choice.format));
        if (!asks && !choice.image) return SaveAnswer::Failed;
    }
    if (asks && !AskFormatOptions(owner, image, choice)) return SaveAnswer::Cancelled;

    const std::string target = nameFor(path, choice.format.format, owner);
    if (target.empty()) return SaveAnswer::Cancelled;
    const HIMAGE saved = choice.image ? choice.image.get() : image;
    if (!KblSaveImageWithExif(owner, target.c_str(), saved, &choice.format)) return SaveAnswer::Failed;
    path = target;
    return SaveAnswer::Saved;
}

// The page with the formats isn't there yet.
bool AskFormatOptions(HWND, HIMAGE, ChosenFormat&, bool) { return false; }
