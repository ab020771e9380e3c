/*
 * Finds out why a file can't be opened or printed and words it for the user. The checks go from
 * the file's format to the library that reads it; the texts build on each other, from
 * MissingPartFor through WhyNotOpened and NotOpenedText to TellNotOpened. An empty text means that
 * there is no known reason.
 */
#include "photo_browser/base/missing_parts.h"

#include "KPX5Res_editor_ids.h"
#include "KPX5Res_program_ids.h"
#include "browser_core/load_failures.h"
#include "common/components/file_pages.h"
#include "imaging/core/media_formats.h"
#include "imaging/metadata/photograph.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/browse_path.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/base/text.h"
#include "platform/objects/storage.h"
#include "platform/shell/volumes.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/format_text.h"

bool IsInstalled(const std::string& library) {
    // "KTools5" becomes "libKTools5.so" in the library folder. Only the file's existence is
    // checked; nothing is loaded.
    return fileExists(path::join(libraryFolder(), "lib" + library + ".so"));
}

// Drawings of the earlier version are compound files and need a separate library.
static bool isReaderMissing(const std::string& path) {
    // Sounds and films are decided here and never reach the checks for drawings.
    if (KMLGetFormatFile(path.c_str())) return !IsInstalled("MediaBackend"); // sounds and films
    const DrawingFileFormat* format = drawingFormatOf(path);
    if (!format || format->reader == DrawingFileFormat::notRead) return false;
    if (format->reader == DrawingFileFormat::byFilters) return !FilePages::canRead(*format);
    // Compared with S_OK because StgIsStorageFile returns S_FALSE, also a success code, for other
    // files.
    return StgIsStorageFile(path) == S_OK && !IsInstalled("Ie5kmf3x");
}

std::string MissingPartFor(const std::string& path) {
    return isReaderMissing(path) ? GetAppText(KPX5Res_ids::ReaderMissing) : "";
}

std::string WhyNotOpened(const std::string& path) {
    // Comes first, since the later checks may have to read the file.
    if (isOutOfReach(path)) return GetReasonAgainst(path);
    const std::string missing = MissingPartFor(path);
    if (!missing.empty()) return missing;
    const std::string failure = KpxGetLoadFailure(path);
    // The size is checked only if no failure was recorded, so a recorded reason takes precedence.
    return failure.empty() && KblIsTooLarge(path.c_str()) ? GetAppText(KPX5Res_ids::PictureTooLarge) : failure;
}

std::string NotOpenedText(const std::string& path) {
    const std::string text = formatText(GetAppText(KPX5Res_ids::PictureNotOpened), {displayText(path::fileName(path))});
    const std::string why = WhyNotOpened(path);
    // Without a reason, the first sentence stands alone, with no space after it.
    return why.empty() ? text : text + " " + why;
}

void TellNotOpened(HWND owner, const std::string& path) { AppMessageBox(owner, NotOpenedText(path), MB_ICONERROR); }

std::string PagesMissingText(const std::string& path) {
    const std::string why = KpxGetLoadFailure(path);
    // Here an empty failure means that the drawing is complete.
    if (why.empty()) return "";
    return formatText(GetAppText(KPX5Res_ids::PagesMissing), {displayText(path::fileName(path))}) + " " + why;
}

bool CanPrint(HWND owner, const std::string& title) {
    if (IsInstalled("PrintService")) return true;
    AppMessageBox(owner, formatText(GetAppText(KPX5Res_ids::PictureNotPrinted),
                                    {displayText(title), GetAppText(KPX5Res_ids::PrintingMissing)}));
    return false;
}
