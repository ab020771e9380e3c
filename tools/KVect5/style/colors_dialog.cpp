/*
 * Offers the entries of a palette as a grid of square fields, with the field for no colour in
 * front. Painting and clicking derive the same columns and side length from the area, so a click
 * hits the field that was drawn there. A chosen field or a colour from the system dialog is stored
 * in color and closes the dialog with IDOK. Opening a palette only replaces the grid, and the
 * caller can read the new palette even after Cancel.
 */
#include "tools/KVect5/style/colors_dialog.h"

#include "KVect5_style_ids.h"
#include "interface/lines_and_frames.h"
#include "platform/classes/color_dialog.h"
#include "platform/classes/file_dialog.h"
#include "platform/classes/win_app.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"
#include "tools/KVect5/style/swatch_button.h"

namespace ids = KVect5_ids;

ColorsDialog::ColorsDialog(std::optional<COLORREF> color, Holder<CKWPalette> palette, HWND owner)
    : CDialog(ids::ColorsDialog, owner)
    , color(color)
    , palette(std::move(palette)) {}

const MessageMap& ColorsDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        command(ids::OtherColor, &ColorsDialog::OnOther),
        command(ids::OpenPalette, &ColorsDialog::OnOpenPalette),
        command(ids::SavePalette, &ColorsDialog::OnSavePalette),
    };
    return map;
}

bool ColorsDialog::OnInitDialog() {
    // The control exists only from here on, so the grid can't be attached in the constructor.
    grid.Attach(GetDlgItem(*this, ids::ColorGrid));
    grid.draw = [this](HDC dc, const RECT& area) { draw(dc, area); };
    grid.pick = [this](POINT at) { pick(at); };
    return CDialog::OnInitDialog();
}

// ---- the grid -------------------------------------------------------------------------------------------------------

std::optional<COLORREF> ColorsDialog::colorAt(int place) const {
    // Place n shows palette entry n - 1. Without a palette, count is 1 and only place 0 may be
    // asked for.
    if (place == 0) return std::nullopt;
    return palette->GetColor(uint32_t(place - 1))->GetRGB();
}

// With eleven columns, each row of the standard palette contains the shades of one hue. Larger palettes need more.
int ColorsDialog::columns(const RECT& area) const {
    int columns = 11;
    // Adds columns until all rows fit. For 100 fields in 220 by 100 pixels, 11 columns need 10
    // rows of 20 pixels, which is too high; 15 columns need 7 rows of 14 pixels, which is 98.
    while ((count() + columns - 1) / columns * (area.width() / columns) > area.height())
        ++columns;
    return columns;
}

void ColorsDialog::draw(HDC dc, const RECT& area) const {
    FillSolidRect(dc, area, GetSysColor(COLOR_BTNFACE));
    const int across = columns(area), side = area.width() / across;
    for (int i = 0; i < count(); ++i) {
        const POINT at{area.left + i % across * side, area.top + i / across * side};
        const RECT cell{at.x, at.y, at.x + side, at.y + side};
        const int gap = px(2);
        // Two empty values are equal too, so the first field is framed if no colour is set.
        // Entries with the same colour are all framed.
        if (colorAt(i) == color) Style::frame(dc, cell, themeColor(Color::Highlight));
        drawSwatch(dc, grown(cell, -gap), colorAt(i));
    }
}

void ColorsDialog::pick(POINT at) {
    const RECT area = GetClientRect(grid);
    const int across = columns(area), side = area.width() / across;
    const int column = at.x / side, place = at.y / side * across + column;
    // Whole pixels can leave a strip at the right: 15 fields of 14 pixels fill 210 of 220. Without
    // the first check, a click at 212 would give column 15 and choose the first field of the next
    // row.
    if (column >= across || place >= count()) return;
    color = colorAt(place);
    EndDialog(*this, IDOK);
}

void ColorsDialog::OnOther() {
    CColorDialog dialog(color.value_or(RGB(255, 255, 255)), *this);
    // Cancel returns to the grid, which stays open.
    if (dialog.DoModal() != IDOK) return;
    color = dialog.color;
    EndDialog(*this, IDOK);
}

// ---- files ----------------------------------------------------------------------------------------------------------

std::string ColorsDialog::askForFile(bool toSave) {
    CFileDialog dialog(toSave ? CFileDialog::Purpose::Save : CFileDialog::Purpose::Open, *this);
    dialog.filter = LoadString(GetResourceModule(), ids::PaletteFiles);
    dialog.defaultExtension = "pal";
    return dialog.DoModal() == IDOK ? dialog.path : "";
}

void ColorsDialog::OnOpenPalette() {
    const std::string path = askForFile(false);
    if (path.empty()) return;
    // Loads into a new object, so that the current palette survives a file that is unreadable or
    // has no colours.
    auto opened = Holder<CKWPalette>::take(new CKWPalette);
    if (!opened->LoadFromFile(path) || opened->GetCount() == 0) {
        MessageBox(*this, LoadString(GetResourceModule(), ids::PaletteNotOpened) + "\n" + path, "", MB_ICONWARNING);
        return;
    }
    palette = std::move(opened);
    // The number of columns follows from the new count when the grid is painted.
    InvalidateRect(grid);
}

void ColorsDialog::OnSavePalette() {
    // With no palette there is nothing to save, so no file name is asked for.
    const std::string path = palette ? askForFile(true) : "";
    if (!path.empty() && !palette->SaveToFile(path))
        MessageBox(*this, LoadString(GetResourceModule(), ids::PaletteNotSaved) + "\n" + path, "", MB_ICONWARNING);
}
