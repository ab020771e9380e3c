/*
 * Prints a picture with an optional caption on a single page, or into a file. Each round of
 * PrintPicture asks for the printer, then for the place on its paper, and prints; it is repeated
 * only while the user wants another printer or paper. The placement is kept in the settings, so
 * the next round starts with the last choice. All sizes are in dots of the printer, measured from
 * the edge of the paper until just before drawing.
 */
#include "KPX5Res_editor_ids.h"
#include "imaging/effects/painting.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/missing_parts.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/editor_views/picture_tasks.h"
#include "photo_browser/previews/print_placement_dialog.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/file_dialog.h"
#include "platform/classes/print_dialog.h"
#include "platform/classes/wait_cursor.h"
#include "platform/graphics/text.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
// ---- where on the page ----------------------------------------------------------------------------------------------

// Position and caption, stored in the settings for the next print.
class Placement {
public:
    // Options that were never stored are switched on or centred, and the sides of the rectangle
    // are 0. The names must match those in Keep.
    Placement() {
        options.keepProportions = read("proportion", 1, 1);
        options.captionOn = read("description", 1, 1);
        options.captionBelow = read("position", 1, 1);
        // At most 2, since printCaption uses it as an index into three places.
        options.captionAlign = read("alignment", 1, 2);
        for (const auto& [name, side] : sides)
            options.placement.*side = read(name, 0, 1000000);
    }
    // Called after each answer except Cancel, so the choice isn't lost when the user goes back to
    // the printer.
    void Keep() const {
        SettingsWriteInt(section, "proportion", options.keepProportions);
        SettingsWriteInt(section, "description", options.captionOn);
        SettingsWriteInt(section, "position", options.captionBelow);
        SettingsWriteInt(section, "alignment", options.captionAlign);
        for (const auto& [name, side] : sides)
            SettingsWriteInt(section, name, options.placement.*side);
    }
    PlacementOptions options;

private:
    static constexpr const char* section = "Dialogs\\PrintSituation";
    // Reading and writing both go through this table, so a name can't end up with different sides.
    static constexpr std::pair<const char*, LONG RECT::*> sides[] = {
        {"x1", &RECT::left}, {"y1", &RECT::top}, {"x2", &RECT::right}, {"y2", &RECT::bottom}};
    static int read(const char* name, int missing, int most) {
        return SettingsReadInt(section, name, missing, 0, most);
    }
};

// The driver gives the printable size without its position, so the offsets are added. With an
// offset of 100 and a width of 4760 dots, the printable area reaches from 100 to 4860 on the
// paper.
PaperSize paperOf(HDC printer) {
    const auto cap = [printer](DeviceCap which) { return GetDeviceCaps(printer, which); };
    const int left = cap(PHYSICALOFFSETX), top = cap(PHYSICALOFFSETY);
    return {.resolutionX = cap(LOGPIXELSX),
            .resolutionY = cap(LOGPIXELSY),
            .paper = {0, 0, cap(PHYSICALWIDTH), cap(PHYSICALHEIGHT)},
            .printable = {left, top, left + cap(HORZRES), top + cap(VERTRES)}};
}

// ---- the page -------------------------------------------------------------------------------------------------------

void printCaption(HDC printer, const RECT& picture, const PlacementOptions& options, const std::string& text) {
    constexpr double inches = 3 * 0.03937008; // 3 mm
    // At 600 dots per inch, 3 mm are 70 dots, and the gap is 14. Both are rounded down.
    const int height = int(GetDeviceCaps(printer, LOGPIXELSX) * inches), gap = int(height * 0.2);
    const CFont font = CreateFontIndirect({.lfHeight = height});
    // Declared after the font, so it is destroyed first: the font must no longer be selected when
    // it is deleted.
    const SavedState state(printer);
    SelectObject(printer, HFONT(font));
    SetBkMode(printer, TRANSPARENT);
    SetTextColor(printer, RGB(0, 0, 0));
    const struct {
        LONG x;
        UINT align;
    } places[] = {{picture.left + gap, TA_LEFT},
                  {(picture.left + picture.right) / 2, TA_CENTER},
                  {picture.right - gap, TA_RIGHT}};
    // The order of the places is that of captionAlign: 0 is left, 1 centred and 2 right.
    const auto& [x, align] = places[options.captionAlign];
    // Below the picture, y is the top of the text, and above it the bottom. So the text always
    // grows away from the picture and the gap stays the same.
    SetTextAlign(printer, align | (options.captionBelow ? TA_TOP : TA_BOTTOM));
    TextOut(printer, x, options.captionBelow ? picture.bottom + gap : picture.top - gap, text);
}

// Each step needs the one before, and the first error is returned. `draw` is only called once the
// page has been started; its own failures aren't reported.
Result<void> printPage(HDC printer, const std::string& title, const std::function<void()>& draw) {
    Result<void> done = StartDoc(printer, title);
    if (done) done = StartPage(printer);
    if (!done) return done;
    draw();
    done = EndPage(printer);
    return done ? EndDoc(printer) : done;
}

// ---- what is asked --------------------------------------------------------------------------------------------------

bool chooseOutputFile(HWND owner, const std::string& name, const std::string& folder, PrinterSettings& printer) {
    // Returns false if the user cancels, and then `printer` is unchanged.
    CFileDialog dialog(CFileDialog::Purpose::Save, owner);
    dialog.filter = GetAppText(ids::PdfFiles) + "|*.pdf||";
    dialog.defaultExtension = "pdf";
    dialog.folder = folder;
    dialog.path = path::baseName(name) + ".pdf";
    if (dialog.DoModal() != IDOK) return false;
    printer.outputFile = dialog.path;
    return true;
}

// Returns true if the user wants to choose another printer or paper.
bool printOnce(const EditorHost& host, HWND owner, HIMAGE picture) {
    const std::string title = host.GetTitle(), file = host.GetPath();
    // A picture that has no file yet has no folder, so the user's folder for pictures is offered.
    const std::string folder = file.empty() ? host.GetAppContext().GetMyPicturesFolder(false) : path::parent(file);
    CPrintInfo info;
    if (!PreparePrinting(info, owner)) return false;
    // Asked before the printer is opened, since its settings must already contain the file.
    if (info.toFile && !chooseOutputFile(owner, title, folder, info.printer)) return false;

    // Always returns false, which ends the loop in PrintPicture after the message.
    const auto fail = [&](const std::string& reason) {
        AppMessageBox(owner, formatText(GetAppText(ids::PictureNotPrinted), {title, reason}));
        return false;
    };
    const CPrinterDC printer(info.printer);
    if (!printer) return fail(GetAppText(ids::NoSuchPrinter));
    // Depends on the printer and paper just chosen, so it is fetched again in each round.
    const PaperSize paper = paperOf(printer);
    Placement placement;
    CPrintPlacementDialog dialog(owner, picture, paper, placement.options);
    const auto answer = dialog.DoModal();
    // Cancel must be handled before Keep, so that it leaves the stored placement alone.
    if (answer == IDCANCEL) return false;
    placement.Keep();
    // Any other answer leads back to the choice of the printer, now with the placement kept.
    if (answer != IDOK) return true;

    const CWaitCursor wait;
    const RECT sheet = dialog.GetResult();
    const LONG left = paper.printable.left, top = paper.printable.top; // the origin of the printer's coordinates
    // The dialog measures from the edge of the paper, but drawing starts at the printable area.
    // With a margin of 100 dots, a left side at 500 becomes 400.
    const RECT place{sheet.left - left, sheet.top - top, sheet.right - left, sheet.bottom - top};
    const Result<void> done = printPage(printer, title, [&] {
        paintImage(printer, picture, place);
        if (placement.options.captionOn)
            printCaption(printer, place, placement.options, path::fileName(host.GetPath()));
    });
    // False in both cases, as there is nothing to repeat: after success `fail` isn't called, and
    // after an error it shows the reason.
    return !done && fail(done.error().text);
}
} // namespace

void PrintPicture(EditorHost& host, HWND owner, HIMAGE picture) {
    // Covers all rounds, so the owner stays in the modal state between the dialogs, too.
    const ModalScope modal(owner);
    if (!picture || !CanPrint(owner, host.GetTitle())) return;
    // Set only once, since the user may choose another direction in the dialogs that follow.
    if (!usualPrinter().isPaperForPages) usualPrinter().landscape = KBLWidth(picture) > KBLHeight(picture);
    // The work is done in the condition; false means printed, cancelled or failed.
    while (printOnce(host, owner, picture)) {
    }
}
