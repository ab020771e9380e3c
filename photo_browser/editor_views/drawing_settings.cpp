/*
 * Gives the drawing library fixed answers to what it asks its host. HoldDrawingSettings() hands
 * the same Settings object to all callers; its constructor fills in the values, then registers it
 * with the global UI manager. Later writes pass through the overridden PutData(), which lets only
 * a few items change.
 */
#include "photo_browser/editor_views/drawing_settings.h"

#include <algorithm>
#include <bit>

#include "drawing_tools/base/dialog_settings.h"
#include "drawing_tools/shapes/size_dialogs.h"
#include "drawing_tools/tables/table_commands.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
using namespace SizeDialogs;
using namespace TableDialogs;

constexpr int count = 64;
constexpr int changing[] = {cornerSize,         cornerKind,     arcStart,   arcEnd,      arcKind,   starArms,
                            starSharpness,      turnedStarArms, tableWidth, tableHeight, tableRows, tableColumns,
                            rowHeight,          columnWidth,    rowPlace,   columnPlace, newRows,   newColumns,
                            turnedStarSharpness};

struct Value {
    int item, value;
};
// Values are stored as integers, so a float is passed as its bits: 0.5F becomes 0x3F000000, not 0.
constexpr int half = std::bit_cast<int>(0.5F);
constexpr Value values[] = {
    // Dialogs: answer that the user has cancelled.
    {runRectangle, IDCANCEL},
    {runEllipse, IDCANCEL},
    {runStar, IDCANCEL},
    {runTurnedStar, IDCANCEL},
    {runTable, IDCANCEL},
    {runTextFrame, IDCANCEL},
    {runSizes, IDCANCEL},
    {runInsert, IDCANCEL},
    {runAdjustPicture, IDCANCEL},

    {starArms, 5},
    {starSharpness, half},
    {turnedStarArms, 5},
    {turnedStarSharpness, half},
    {tableWidth, 100000},
    {tableHeight, 100000},
    {tableRows, 7},
    {tableColumns, 9},

    {nudge, 1000},
    {largeNudge, 10000},
    {copyOffsetX, 10000},
    {copyOffsetY, 10000},
    {freehandTolerance, 5},
    {keepsSources, 1},
    {followsKeyboard, 1},
    {importChoice, 1},

    // Formats that are copied to the clipboard in addition to the objects, for other programs.
    {copiesMetafile, 1},
    {copiesPicture, 1},
    {copiesEnhancedMetafile, 1},
    {copiedDotsPerInch, 96},

    {unused39, 2},
    {unused47, 1},
    {unused55, 2},
    {unused61, 2},
    {unused62, 1},
};

class Settings final : public HostState {
public:
    Settings()
        : HostState(nullptr) {
        // The qualified call bypasses the override below, which would drop items that aren't in
        // changing, such as nudge.
        for (const auto& [item, value] : values)
            HostState::PutData(0, item, value);
        if (const auto manager = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true)))
            registerIn(*manager, UIStates::dialogs, count, {});
    }

private:
    // Reports success even for a write that it ignores, so the caller can't tell that the value
    // has stayed.
    HRESULT PutData(int state, int item, intptr_t data) override {
        return std::ranges::find(changing, item) == std::end(changing) ? S_OK : HostState::PutData(state, item, data);
    }
};
} // namespace

std::shared_ptr<const HostState> HoldDrawingSettings() {
    // Being weak, this pointer doesn't prolong the registration. Once the last holder is gone,
    // lock() yields null and the next call makes a new object.
    static std::weak_ptr<HostState> shared;
    if (const auto held = shared.lock()) return held;
    // The object counts references, so the deleter gives up its own one instead of calling delete.
    // forget() comes first, while the object still exists.
    const std::shared_ptr<HostState> made(new Settings, [](HostState* state) {
        state->forget();
        state->Release();
    });
    shared = made;
    return made;
}
