/*
 * Implements the functions that scripts call without an object of their own, as methods of one
 * class around a ScriptWorld. Paths that scripts pass for file access first go through the world's
 * file() or chosenFile(), and most functions give up when that returns an empty path. Results of
 * writing are handed to isWritten(), and questions to the user go through ask(). The functions for
 * names, colours and geometry need no world and only calculate. The table at the end makes the
 * methods visible to scripts.
 */
#include "photo_browser/publishing/script/global_functions.h"

#include <algorithm>
#include <cerrno>

#include <fmt/format.h>

#include "KPX5Res_galleries_ids.h"
#include "imaging/core/loading.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/info_template.h"
#include "photo_browser/publishing/script/script_binding.h"
#include "photo_browser/publishing/script/script_world.h"
#include "platform/base/file.h"
#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/base/watched_copy.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/format_text.h"

namespace {
constexpr int widestNumber = 1000;

// Replaces the placeholders for date and time. Others are kept, since scripts may replace them later.
std::string otherPlace(std::string_view name) {
    if (equalNoCase(name, "DATE")) return dateText(GetLocalTime());
    if (equalNoCase(name, "TIME")) return timeText(GetLocalTime());
    return "{" + std::string(name) + "}";
}
} // namespace

int CScriptGlobal::MessageBox(const std::string& text, const std::string& caption, int type) {
    return world.ask(text, caption, UINT(type) & 0xFF); // only buttons and icon
}

// Red is in the lowest byte, as in COLORREF, which HEXColor() relies on: 255, 128, 0 gives 33023
// and from that #FF8000. Only the low eight bits of each part count, so 256 acts as 0 and -1 as
// 255.
int CScriptGlobal::RGBColor(int red, int green, int blue) {
    return (red & 255) | (green & 255) << 8 | (blue & 255) << 16;
}

std::string CScriptGlobal::HEXColor(int color) {
    return fmt::format("#{:02X}{:02X}{:02X}", GetRValue(COLORREF(color)), GetGValue(COLORREF(color)),
                       GetBValue(COLORREF(color)));
}

// The width includes the sign, and longer numbers aren't cut: 7 with width 3 gives 007, -7 gives
// -07. The limits keep out negative widths, which the format doesn't accept, and huge texts.
std::string CScriptGlobal::IntToStr(int value, int width) {
    return fmt::format("{:0{}}", value, std::clamp(width, 0, widestNumber));
}

std::string CScriptGlobal::SafeHTML(const std::string& text) {
    std::string safe;
    for (size_t i = 0; i < text.size(); ++i) {
        // Drops the CR of a CR LF pair, so that the pair gives a single line break. A CR on its
        // own is kept.
        if (text[i] == '\r' && i + 1 < text.size() && text[i + 1] == '\n') continue;
        switch (text[i]) {
        case '<': safe += "&lt;"; break;
        case '>': safe += "&gt;"; break;
        case '\n': safe += "<BR>"; break;
        default: safe += text[i];
        }
    }
    return safe;
}

std::string CScriptGlobal::ReplaceExifStrings(const std::string& text, const std::string& first,
                                              const std::string& second) {
    // An empty path stays empty without asking the world, so a script may leave out either
    // picture.
    const auto file = [&](const std::string& path) { return path.empty() ? "" : world.file(path, FileUse::read); };
    // In one pass, since a picture's own texts may contain braces.
    return ExpandInfoTemplate(file(first), {text}, InfoTokens::upperCase, [&](std::string_view name) {
        // The name arrives without its braces, so they are put back for the second expansion. A
        // placeholder is thus tried in upper case for the first picture, then in lower case for
        // the second, then as date or time, and otherwise ends up in the text unchanged.
        const std::string tag = "{" + std::string(name) + "}";
        return ExpandInfoTemplate(file(second), {tag}, InfoTokens::lowerCase, otherPlace)[0];
    })[0];
}

// ---- files ------------------------------------------------------------------------------------------------------

std::string CScriptGlobal::LoadString(const std::string& file, int flags) {
    // A file that can't be read gives an empty text, which scripts can't tell from an empty file.
    return loadScriptText(world.chosenFile(file, flags, FileUse::read, GetAppText(KPX5Res_ids::AnyFileFilter)))
        .valueOr({});
}

void CScriptGlobal::SaveString(const std::string& file, const std::string& text, int flags) {
    const auto chosen = world.chosenFile(file, flags, FileUse::write, GetAppText(KPX5Res_ids::AnyFileFilter));
    // An empty path means that there is nothing to write to, so the text is dropped without a
    // report.
    if (!chosen.empty()) world.isWritten(chosen, saveScriptText(chosen, text));
}

// Only the last extension is removed: beach.old.jpg gives beach.old. A name without a dot is kept
// whole, since substr() accepts npos as a length.
std::string CScriptGlobal::GetFileName(const std::string& path) {
    const std::string name = path.substr(path.rfind('\\') + 1); // npos + 1 is 0
    return name.substr(0, name.rfind('.'));
}
// The result has no backslash at its end. A path without any backslash is returned whole.
std::string CScriptGlobal::GetFilePath(const std::string& path) { return path.substr(0, path.rfind('\\')); }
// The extension comes without its dot. As in GetFileName(), npos + 1 is 0, so a text without a dot
// is returned whole.
std::string CScriptGlobal::GetFileExt(const std::string& path) { return path.substr(path.rfind('.') + 1); }

int CScriptGlobal::GetImageType(const std::string& file) {
    return KblGetFileFormat(world.file(file, FileUse::read).c_str(), 0);
}

bool CScriptGlobal::CopyFile(const std::string& source, const std::string& target, int mode) {
    const std::string from = world.file(source, FileUse::read), to = world.file(target, FileUse::write);
    if (from.empty() || to.empty()) return false;
    // Used for the first attempt and again after the user's consent, so both can be interrupted
    // through mayGoOn() and both are reported to isWritten().
    const auto copy = [&](Existing existing) {
        const auto copied = copyFileWhile([&] { return world.mayGoOn(); }, from, to, existing);
        if (!copied && copied.error().code == ECANCELED) world.pulse();
        return world.isWritten(to, copied);
    };
    // Any mode other than overwriting first tries to keep an existing target. The question follows
    // only after that attempt failed, in the asking mode, and if both files exist, so a missing
    // source never leads to a question.
    if (copy(mode == FIL_OM_OVERWRITE ? Existing::replace : Existing::keep)) return true;
    if (mode != FIL_OM_ASK || !fileExists(from) || !fileExists(to)) return false;
    const std::string question = formatText(GetAppText(KPX5Res_ids::ReplaceGalleryFile), {to});
    // The second copy runs only if the answer is yes; any other answer returns false and leaves
    // the target as it is.
    return world.ask(question, "", MB_YESNO | MB_ICONQUESTION) == IDYES && copy(Existing::replace);
}

bool CScriptGlobal::DeleteFile(const std::string& file) {
    // Deleting needs the same permission as writing, hence FileUse::write.
    const std::string path = world.file(file, FileUse::write);
    return !path.empty() && bool(deleteFile(path));
}

// Folders count as well, since fileInfo() also describes them.
bool CScriptGlobal::FileExists(const std::string& path) {
    const std::string found = world.file(path, FileUse::read);
    return !found.empty() && bool(fileInfo(found));
}

int CScriptGlobal::GetFileSize(const std::string& file) {
    const std::string path = world.file(file, FileUse::read), name = path::fileName(path);
    if (path.empty()) return 0;
    // An existing path is answered here, with 0 for a folder. Only a name that isn't found can be
    // a pattern.
    if (const auto info = fileInfo(path)) return info->isFolder() ? 0 : int(uint32_t(info->size));
    if (name.find_first_of("*?") == std::string::npos) return 0;
    // Finishes the workshop's work before the folder is listed. For a pattern such as *.jpg the
    // size of the first match is returned, not a sum.
    world.workshop.finish();
    const auto matching = listFolder(path::parent(path), name).valueOr({});
    return matching.empty() ? 0 : int(uint32_t(matching.front().size));
}

bool CScriptGlobal::CreateDir(const std::string& folder) {
    const std::string path = world.file(folder, FileUse::write);
    // An empty path returns false before any folder is created.
    return !path.empty() && world.isWritten(path, createFolders(path));
}

// ---- geometry ---------------------------------------------------------------------------------------------------

std::unique_ptr<CScriptRect> CScriptGlobal::NewRect(int left, int top, int right, int bottom) {
    // The sides are taken as given, even if reversed; scripts can call NormalizeRect() to order
    // them. The caller owns the new object.
    return std::make_unique<CScriptRect>(RECT{left, top, right, bottom});
}

std::unique_ptr<CScriptFont> CScriptGlobal::NewFont(const std::string& face, int height, int style, int color) {
    auto font = std::make_unique<CScriptFont>();
    font->face = face;
    font->height = height;
    font->style = style;
    font->color = color;
    return font;
}

// The result begins at 0, 0 and is only a size, while that of CalcRectAfterRotate() may begin at
// negative coordinates.
std::unique_ptr<CScriptRect> CScriptGlobal::CalcRectBeforeRotate(double degrees, int width, int height) {
    return std::make_unique<CScriptRect>(GetSizeBeforeRotate(degrees, width, height));
}
std::unique_ptr<CScriptRect> CScriptGlobal::CalcRectAfterRotate(double degrees, int width, int height) {
    return std::make_unique<CScriptRect>(GetRotatedBounds(degrees, width, height));
}
std::string CScriptGlobal::GetRotatedImageMap(const CScriptRect& rect, double degrees, int x, int y) {
    // Without the leading colons the method would call itself endlessly. The rectangle is
    // converted by its RECT operator.
    return ::GetRotatedImageMap(rect, degrees, x, y);
}

ScriptClass globalClass(ScriptWorld& world) {
    using Global = CScriptGlobal;
    // The maker keeps a reference to the world, which must therefore outlive this description. A
    // new method is unknown to scripts until it's listed here.
    return {"Cglobal",
            [&world] { return std::make_unique<Global>(world); },
            {method<&Global::MessageBox>("MessageBox"),
             method<&Global::RGBColor>("RGBColor"),
             method<&Global::HEXColor>("HEXColor"),
             method<&Global::IntToStr>("IntToStr"),
             method<&Global::LoadString>("LoadString"),
             method<&Global::SaveString>("SaveString"),
             method<&Global::GetFileName>("GetFileName"),
             method<&Global::GetFilePath>("GetFilePath"),
             method<&Global::GetFileExt>("GetFileExt"),
             method<&Global::GetImageType>("GetImageType"),
             method<&Global::CopyFile>("CopyFile"),
             method<&Global::DeleteFile>("DeleteFile"),
             method<&Global::FileExists>("FileExists"),
             method<&Global::GetFileSize>("GetFileSize"),
             method<&Global::CreateDir>("CreateDir"),
             method<&Global::ReplaceExifStrings>("ReplaceExifStrings"),
             method<&Global::SafeHTML>("SafeHTML"),
             method<&Global::NewRect>("NewRect"),
             method<&Global::NewFont>("NewFont"),
             method<&Global::CalcRectBeforeRotate>("CalcRectBeforeRotate"),
             method<&Global::CalcRectAfterRotate>("CalcRectAfterRotate"),
             method<&Global::GetRotatedImageMap>("GetRotatedImageMap")}};
}
