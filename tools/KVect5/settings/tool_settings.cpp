/*
 * Keeps the values that tools and dialogs share under item numbers, and opens a dialog when
 * certain of these items are written. A write arrives in PutData, which stores it and, if the item
 * belongs to a dialog, calls run. The modal dialog reads its fields from this same store and
 * writes them back on OK. PutData then replaces the value of the item that opened the dialog with
 * IDOK or IDCANCEL, so a caller finds the outcome there as soon as its write returns.
 */
#include "tools/KVect5/settings/tool_settings.h"

#include <algorithm>
#include <bit>
#include <span>
#include <vector>

#include "KVect5_settings_ids.h"
#include "drawing/geometry/shapes.h"
#include "drawing/services/class_ids.h"
#include "drawing_tools/base/dialog_settings.h"
#include "drawing_tools/shapes/size_dialogs.h"
#include "drawing_tools/tables/table_commands.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/metadata/imaging_dialogs.h"
#include "interface/modal_state.h"
#include "tools/KVect5/values/item_dialog.h"

namespace ids = KVect5_ids;
using namespace SizeDialogs;
using namespace TableDialogs;

namespace {
// These numbers share one store with the items from the drawing headers, so they must differ from
// those. New items go before count, which has to stay one above the highest number because the
// constructor registers that many.
enum : int {
    runSettings = 60, // this and the next two are only used by this window
    runTableInBox = 61,
    unitOfLengths = 62, // in the order of their class IDs
    count
};

// The store holds integers, so a fraction is kept as its bit pattern: .5f becomes 0x3F000000,
// where a plain conversion would give 0.
int bits(float value) { return std::bit_cast<int>(value); }
// The values before the user has changed anything. One new row and no new column means that the
// dialog for inserting cells starts with a single row.
const std::pair<int, int> atFirst[] = {
    {rectangleWidth, 40000},
    {rectangleHeight, 30000},
    {cornerSize, 5000},
    {cornerKind, cornerPlain},
    {ellipseWidth, 40000},
    {ellipseHeight, 30000},
    {starWidth, 30000},
    {starHeight, 30000},
    {starArms, 5},
    {starSharpness, bits(.5f)},
    {starRadius, 15000},
    {turnedStarArms, 5},
    {turnedStarSharpness, bits(.5f)},
    {tableWidth, 80000},
    {tableHeight, 40000},
    {tableRows, 3},
    {tableColumns, 3},
    {newRows, 1},
    {newColumns, 0},
    {rowPlace, 1},
    {columnPlace, 1},
    {nudge, 1000},
    {largeNudge, 10000},
    {copyOffsetX, 5000},
    {copyOffsetY, 5000},
    {freehandTolerance, 4},
    {copiesLayers, 1},
    {copiesMetafile, 1},
    {copiesPicture, 1},
    {copiedDotsPerInch, 96},
    {textFrameWidth, 76200},
    {textFrameHeight, 25400},
};

// ---- the dialogs ----------------------------------------------------------------------------------------------------

constexpr auto length = ValueLook::length, number = ValueLook::number, part = ValueLook::part,
               degrees = ValueLook::degrees;
// The unit applies to the first constant only; mostTips is a plain count.
constexpr float longest = 2000, mostTips = 100; // in millimetres

// Each entry gives the control, the item that it edits, the way to show it, and the lowest and
// highest value. A corner size may be 0, while the sides start at .1.
constexpr ValueLook rectangle[] = {{ids::RectangleWidth, rectangleWidth, length, .1f, longest},
                                   {ids::RectangleHeight, rectangleHeight, length, .1f, longest},
                                   {ids::RectangleCornerSize, cornerSize, length, 0, longest}};
// The last member is the value of the first menu entry. ItemDialog adds the chosen index to it
// when storing and subtracts it when showing.
constexpr ChoiceLook corners[] = {{ids::RectangleCorners, cornerKind, ids::CornerChoices, cornerPlain}};
constexpr ValueLook ellipse[] = {{ids::EllipseWidth, ellipseWidth, length, .1f, longest},
                                 {ids::EllipseHeight, ellipseHeight, length, .1f, longest},
                                 {ids::EllipseStart, arcStart, degrees, -360, 360},
                                 {ids::EllipseEnd, arcEnd, degrees, -360, 360}};
constexpr ChoiceLook arcs[] = {{ids::EllipseArc, arcKind, ids::ArcChoices, 0}};
// The limits of the depth are in the shown scale of 0 to 100, while the item holds the bits of a
// fraction such as .5f.
constexpr ValueLook star[] = {{ids::StarWidth, starWidth, length, .1f, longest},
                              {ids::StarHeight, starHeight, length, .1f, longest},
                              {ids::StarTips, starArms, number, 2, mostTips},
                              {ids::StarDepth, starSharpness, part, 0, 100}};
constexpr ValueLook turnedStar[] = {{ids::TurnedStarRadius, starRadius, length, .1f, longest},
                                    {ids::TurnedStarAngle, starAngle, degrees, -360, 360},
                                    {ids::TurnedStarTips, turnedStarArms, number, 2, mostTips},
                                    {ids::TurnedStarDepth, turnedStarSharpness, part, 0, 100}};
constexpr ValueLook table[] = {{ids::TableRows, tableRows, number, 1, 200},
                               {ids::TableColumns, tableColumns, number, 1, 200},
                               {ids::TableWidth, tableWidth, length, .1f, longest},
                               {ids::TableHeight, tableHeight, length, .1f, longest}};
// Uses the same controls and items as the full table dialog, so counts entered in one are offered
// by the other.
constexpr ValueLook tableCells[] = {{ids::TableRows, tableRows, number, 1, 200},
                                    {ids::TableColumns, tableColumns, number, 1, 200}};
constexpr ValueLook cellSize[] = {{ids::RowHeight, rowHeight, length, 0, longest},
                                  {ids::ColumnWidth, columnWidth, length, 0, longest}};
// Zero has to be allowed, so that rows can be inserted without columns and the reverse.
constexpr ValueLook insertCells[] = {{ids::NewRows, newRows, number, 0, 200},
                                     {ids::NewColumns, newColumns, number, 0, 200}};
constexpr ChoiceLook cellPlaces[] = {{ids::RowPlace, rowPlace, ids::TablePlaces, 0},
                                     {ids::ColumnPlace, columnPlace, ids::TablePlaces, 0}};
constexpr ValueLook textFrame[] = {{ids::TextFrameWidth, textFrameWidth, length, .1f, longest},
                                   {ids::TextFrameHeight, textFrameHeight, length, .1f, longest}};
constexpr ValueLook settings[] = {{ids::SmallStep, nudge, length, .01f, longest},
                                  {ids::LargeStep, largeNudge, length, .01f, longest},
                                  {ids::CopyRight, copyOffsetX, length, -longest, longest},
                                  {ids::CopyDown, copyOffsetY, length, -longest, longest},
                                  {ids::FreehandTolerance, freehandTolerance, number, 1, 20}};
// The stored value is the index in this menu. The entries must therefore follow the class IDs,
// beginning with millimetres.
constexpr ChoiceLook units[] = {{ids::LengthUnit, unitOfLengths, ids::LengthUnits, 0}};
constexpr SwitchLook switches[] = {{ids::KeepsSources, keepsSources}};

// Links the item that opens a dialog to its resource and fields; lists left out are empty. PutData
// opens a dialog for each item found here.
constexpr ItemDialogLook dialogs[] = {
    {runRectangle, ids::RectangleDialog, rectangle, corners},
    {runEllipse, ids::EllipseDialog, ellipse, arcs},
    {runStar, ids::StarDialog, star},
    {runTurnedStar, ids::TurnedStarDialog, turnedStar},
    {runTable, ids::TableDialog, table},
    {runTableInBox, ids::TableCellsDialog, tableCells},
    {runSizes, ids::CellSizeDialog, cellSize},
    {runInsert, ids::InsertCellsDialog, insertCells, cellPlaces},
    {runTextFrame, ids::TextFrameDialog, textFrame},
    {runSettings, ids::SettingsDialog, settings, units, switches},
};
} // namespace

ToolSettings::ToolSettings(HWND owner)
    : HostState({})
    , owner(owner) {
    const auto global = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true));
    registerIn(*global, UIStates::dialogs, count, {});
    for (const auto& [item, value] : atFirst)
        put(item, value);
}

// Works with the distance of the unit from millimetres in Data1. If lengthsIn is two above, entry
// 2 is preselected; choosing entry 0 then returns millimetres. After Cancel the item still has the
// number put here, so the same unit comes back.
CLSID ToolSettings::edit(CLSID lengthsIn) {
    const uint32_t first = CLSID_VnxMillimetre.Data1;
    put(unitOfLengths, int(lengthsIn.Data1 - first));
    run(runSettings);
    lengthsIn.Data1 = first + uint32_t(number(unitOfLengths));
    return lengthsIn;
}

HRESULT ToolSettings::PutData(int state, int item, intptr_t data) {
    // Keeps the last value as the initial one of the dialog.
    const bool isUnknownSize = data == 0 && (item == tableWidth || item == tableHeight);
    // A width or height of 0 means that the size isn't known. It is reported as stored, but the
    // earlier value stays.
    const HRESULT result = isUnknownSize ? S_OK : HostState::PutData(state, item, data);
    const bool opens =
        item == runAdjustPicture || std::ranges::find(dialogs, item, &ItemDialogLook::run) != std::end(dialogs);
    // The outcome is written with the method of the base class, because this one would open the
    // dialog again. A table request with data 0 shows the dialog without width and height, yet its
    // outcome is stored under runTable, where the caller looks for it.
    if (opens)
        HostState::PutData(state, item, run(item == runTable && !data ? int(runTableInBox) : item) ? IDOK : IDCANCEL);
    // Tells only whether the first write succeeded; the choice of the user is in the item.
    return result;
}

bool ToolSettings::run(int item) {
    // Lives until the function returns, and so spans the whole time that a dialog is open.
    const ModalScope modal(owner);
    if (item == runAdjustPicture) return adjustPicture();
    // The item must be in the table, since the search result is used directly. PutData checks this
    // first, and edit passes an item that is listed.
    return ItemDialog(*std::ranges::find(dialogs, item, &ItemDialogLook::run), *this, unit, owner).DoModal() == IDOK;
}

// The dialog changes the picture in place and doesn't return whether it has changed. So the pixels are compared.
bool ToolSettings::adjustPicture() {
    OwnedImage picture = convertColors(HIMAGE(number(pictureToAdjust)), 24);
    if (!picture) return false;
    // Covers whole scan lines, including their padding. It is called again after the dialog, so
    // that address and size are those of the picture at that time.
    const auto bytes = [&] {
        const uint8_t* first = KBLGetBits(picture.get());
        return std::span(first, size_t(KBLGetScanBytes(picture.get())) * size_t(KBLHeight(picture.get())));
    };
    // Has to be a copy, because the span refers to the very pixels that the dialog changes.
    const std::vector<uint8_t> before(bytes().begin(), bytes().end());
    if (!KblAutoCorrectImage(owner, picture.get()) || std::ranges::equal(before, bytes())) return false;
    // Gives up ownership, so that the picture outlives this function for the reader of the item.
    // If nothing changed, this isn't reached and the item keeps its old value.
    HostState::PutData(0, adjustedPicture, picture.release());
    return true;
}
