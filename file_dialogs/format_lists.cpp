#include "file_dialogs/format_lists.h"

#include <algorithm>

#include <fmt/format.h>

#include "FileDlg5Res_file_dialog_ids.h"
#include "common/file_dialogs.h"
#include "file_dialogs/depth_text.h"
#include "file_dialogs/state.h"
#include "imaging/core/formats.h"
#include "imaging/core/media_formats.h"
#include "imaging/drawings/drawings.h"
#include "imaging/metadata/photograph.h"
#include "platform/base/file.h"
#include "platform/windows/resources.h"

namespace ids = FileDlg5Res_ids;

namespace {
constexpr UINT drawingFlags = OfferVectorFormats | OfferVectorFormatsToo;

using GetFormat = int (*)(int, KblFormatRecord*);

std::string typeOf(const KblFormatRecord& format) {
    return fmt::format("{} (*{})|*{}|", format.name, format.extension, format.extension);
}

template <GetFormat enumerate>
std::string enumerated() {
    std::string types;
    KblFormatRecord format;
    for (int i = 0; enumerate(i, &format); ++i)
        types += typeOf(format);
    return types;
}

template <int text>
std::string written() {
    return LoadString(ownTexts(), text);
}

std::string named(GetFormat getName, int id) {
    KblFormatRecord format;
    return getName(id, &format) ? typeOf(format) : "";
}

std::string savedAnimations() { return named(KBLGetFormatName, gifFormat); }

std::string animations() {
    std::string types = savedAnimations();
    for (const int id : {2010, 2020, 2030})
        types += named(KMLGetFormatName, id);
    return types;
}

std::string pictureInformation(const std::string& path) {
    tagKblFileInfo info;
    KblFormatRecord format;
    if (!KblGetShownInfo(path.c_str(), &info) || !KBLGetFormatName(info.format, &format)) return "";
    std::string text = FormatString(ownTexts(), ids::PictureInformation, info.width, info.height, info.bpp,
                                    depthText(info.bpp), format.name, info.description);
    if (!*info.description) text.erase(text.find_last_not_of(", ") + 1);
    return text;
}

std::string noInformation(const std::string&) { return ""; }
bool noPreview(const std::string&) { return false; }

// The table's order is that of the file types in the dialog, and that in which the lists are asked about a file.
struct FormatList {
    UINT flags;
    std::string (*toOpen)();
    std::string (*toSave)();
    std::string (*information)(const std::string& path);
    bool (*hasPreview)(const std::string& path);
};
constexpr FormatList lists[] = {
    {OfferBitmapFormats, enumerated<KBLEnumerateImportFormats>, enumerated<KBLEnumerateExportFormats>,
     pictureInformation,
     [](const std::string& path) {
         tagKblFileInfo info;
         return KBLGetInfoFile(path.c_str(), &info) != 0;
     }},
    {drawingFlags, enumerated<KVLEnumerateImportFormats>, enumerated<KVLEnumerateExportFormats>, noInformation,
     [](const std::string& path) { return KVLGetFormatFile(path.c_str()) != 0; }},
    {OfferResourceFiles, written<ids::DrawingTypesToOpen>, written<ids::DrawingTypesToSave>, noInformation, noPreview},
    {OfferAnimationFormats, animations, savedAnimations, noInformation, noPreview},
};
} // namespace

CFormatListSet::CFormatListSet(UINT flags)
    : flags(flags) {
    if (flags & drawingFlags) KVLInitLibraries();
}

CFormatListSet::~CFormatListSet() {
    if (flags & drawingFlags) KVLFreeLibraries();
}

std::string CFormatListSet::types(CFileDialog::Purpose purpose) const {
    std::string all;
    for (const FormatList& list : lists)
        if (flags & list.flags) all += purpose == CFileDialog::Purpose::Open ? list.toOpen() : list.toSave();
    return all;
}

std::string CFormatListSet::information(const std::string& path) const {
    if (fileExists(path))
        for (const FormatList& list : lists) {
            if (!(flags & list.flags)) continue;
            if (std::string text = list.information(path); !text.empty()) return text;
        }
    return LoadString(ownTexts(), ids::NothingKnown);
}

bool CFormatListSet::hasPreview(const std::string& path) const {
    return fileExists(path) && std::ranges::any_of(lists, [&](const FormatList& list) {
               return (flags & list.flags) && list.hasPreview(path);
           });
}
