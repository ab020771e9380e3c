/*
 * Lets the user choose size and depth of a Photo CD picture. ChoosePcdResolution() shows the
 * dialog from the language library and works on a copy of the choice. Messages reach the PcdDialog
 * object through the window's user data: open() fills the controls, and command() either refreshes
 * them or stores the answer and closes the window. Without OK, the base size is used.
 */
#include "imaging/codecs/pcd_dialog.h"

#include <bit>

#include "KXL5Res_photo_cd_ids.h"
#include "common/language/language_files.h"
#include "imaging/codecs/pcd_picture.h"
#include "imaging/core/texts.h"
#include "platform/base/places.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/list_box.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/resources.h"

using namespace KXL5Res_ids;

namespace {
// Each step doubles both sides: 3 gives 768 x 512, or 512 x 768 if upright. PcdCodec::choose()
// calculates the same dimensions.
SIZE sizeOf(int resolution, bool upright) {
    const SIZE size{96 << resolution, 64 << resolution};
    return upright ? SIZE{size.cy, size.cx} : size;
}

// A space goes where the number of remaining digits is a multiple of three, but not at the start:
// 1179648 becomes 1 179 648.
std::string groupDigits(uint64_t number) {
    const std::string digits = std::to_string(number);
    std::string grouped;
    for (size_t i = 0; i < digits.size(); ++i) {
        if (i > 0 && (digits.size() - i) % 3 == 0) grouped += ' ';
        grouped += digits[i];
    }
    return grouped;
}

class PcdDialog {
public:
    explicit PcdDialog(PcdChoice& choice)
        : choice(choice) {}

    static intptr_t procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_INITDIALOG) {
            SetWindowLong(dialog, GWL_USERDATA, lParam);
            reinterpret_cast<PcdDialog*>(lParam)->open(dialog);
            return true;
        }
        // Messages that arrive before WM_INITDIALOG find no object yet and are left to the system.
        auto* self = reinterpret_cast<PcdDialog*>(GetWindowLong(dialog, GWL_USERDATA));
        if (!self || message != WM_COMMAND) return false;
        self->command(dialog, LOWORD(wParam));
        return true;
    }

private:
    std::string sizeText(int text, int resolution) const {
        const SIZE size = sizeOf(resolution, choice.upright);
        return formatText(resourceText(text), {size.cx, size.cy});
    }

    void open(HWND dialog) {
        SetDlgItemText(dialog, BaseSize, sizeText(PcdBaseSize, PcdFile::base));
        for (int resolution = 0; resolution < 8; ++resolution) {
            if (!(choice.resolutions >> resolution & 1)) continue;
            const std::string text = sizeText(PcdSize, resolution);
            const LRESULT index = SendDlgItemMessage(dialog, Sizes, LB_ADDSTRING, 0, LPARAM(text.c_str()));
            // The position in the list differs from the resolution if sizes are missing, so the
            // resolution is stored with the item for resolutionIn().
            SendDlgItemMessage(dialog, Sizes, LB_SETITEMDATA, WPARAM(index), resolution);
            // Selecting the first item gives the list a selection even if it lacks the base size.
            if (index == 0 || resolution == PcdFile::base)
                SendDlgItemMessage(dialog, Sizes, LB_SETCURSEL, WPARAM(index));
        }
        CheckDlgButton(dialog, BaseSize, true);
        CheckDlgButton(dialog, FullColour, true);
        update(dialog);
    }

    // The controls must be read before EndDialog(). Any command other than OK and Cancel just
    // brings the dialog up to date.
    void command(HWND dialog, int id) {
        if (id == IDOK) {
            choice.resolutions = 1 << resolutionIn(dialog);
            choice.depth = depthIn(dialog);
        }
        if (id == IDOK || id == IDCANCEL)
            EndDialog(dialog, id);
        else
            update(dialog);
    }

    static bool isBase(HWND dialog) { return IsDlgButtonChecked(dialog, BaseSize) != 0; }
    static int resolutionIn(HWND dialog) {
        if (isBase(dialog)) return PcdFile::base;
        const LRESULT index = SendDlgItemMessage(dialog, Sizes, LB_GETCURSEL);
        return int(SendDlgItemMessage(dialog, Sizes, LB_GETITEMDATA, WPARAM(index)));
    }
    // The base size comes in full colour, whatever the disabled buttons show. The value 9 means
    // grey levels with 8 bits per pixel.
    static int depthIn(HWND dialog) {
        if (isBase(dialog) || IsDlgButtonChecked(dialog, FullColour)) return 24;
        return IsDlgButtonChecked(dialog, PaletteColour) ? 8 : 9;
    }

    void update(HWND dialog) const {
        for (int id : {Sizes, FullColour, PaletteColour, GreyLevels})
            EnableWindow(GetDlgItem(dialog, id), !isBase(dialog));
        const SIZE size = sizeOf(resolutionIn(dialog), choice.upright);
        // Counts the rows without a palette: 768 x 512 pixels in full colour take 2304 * 512 =
        // 1179648 bytes.
        const uint64_t bytes = rowBytesFor(size.cx, depthIn(dialog) == 24 ? 24 : 8) * uint64_t(size.cy);
        SetDlgItemText(dialog, MemorySize, formatText(resourceText(PcdMemory), {groupDigits(bytes)}));
    }

    PcdChoice& choice;
};
} // namespace

void ChoosePcdResolution(HWND parent, PcdChoice& choice) {
    PcdChoice chosen = choice;
    PcdDialog dialog(chosen);
    const Result<std::string> file = LanguageFiles(programFolder()).find("KXL5Res");
    const HMODULE library = file ? LoadResourceLibrary(*file) : nullptr;
    const intptr_t answer = library
                                ? DialogBoxParam(library, PhotoCdSizes, parent, PcdDialog::procedure, LPARAM(&dialog))
                                : intptr_t(IDCANCEL);
    if (library) FreeResourceLibrary(library);
    // Cancelling, a missing library and a dialog that can't be opened all lead to the base size;
    // only the orientation is kept from the caller's choice.
    choice = answer == IDOK ? chosen : PcdChoice{.resolutions = 1 << PcdFile::base, .upright = choice.upright};
}
