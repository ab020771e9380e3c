/*
 * Keeps the values that tools put into the document's commands and writes them as text to panes of
 * the host's progress state. After listen(), PutData() stores a value and OnChange() formats what
 * is stored, so a value has to be put before its change is reported. Angle, length and selection
 * share one pane; the one that was put last owns it, and changes of the other two are ignored.
 * Positions, sizes and lengths need a document for their unit and are replaced by dashes without
 * one.
 */
#include "drawing_tools/standard/status_readout.h"

#include <fmt/format.h>

#include <bit>
#include <cmath>

#include "KVect5Res_standard_ids.h"
#include "common/drawing/mapper.h"
#include "common/drawing/selection.h"
#include "drawing/services/global_ui.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/standard/selection_text.h"
#include "platform/windows/resources.h"

namespace {
namespace ids = KVect5Res_ids;

enum Pane : int { placePane = 1, sizePane, detailPane }; // items of UIStates::progress

// Looks the state up on each call and does nothing if there is no manager or no such state. The
// pointer that is passed on belongs to the caller's string, often a temporary, so it is valid only
// during the call.
void write(Pane pane, const std::string& text) {
    const auto global = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true));
    int state = -1;
    if (global && SUCCEEDED(global->FindState(&UIStates::progress, &state)))
        global->PutItemData(state, pane, intptr_t(text.c_str()), true);
}

// Formats lengths in the unit of the document.
class Lengths {
public:
    explicit Lengths(IVnxDocument& document) {
        document.GetUnit(unit.out());
        unit->GetAbbreviation(&name);
        unit->GetPrecision(IVnxUnit::fine, nullptr, &decimals);
    }
    // Without a value both parts show dashes, but still with the unit. The prefix "d" gives "dx:
    // ..., dy: ..." for sizes. Only positions pass an origin, as a size doesn't depend on one.
    std::string pair(const char* prefix, const std::optional<POINT>& value, const POINT* origin = nullptr) const {
        double shown[2] = {};
        if (value) {
            const int32_t given[] = {value->x, value->y};
            unit->ToUnits(given, shown, 2, origin, IVnxMapper::alternateXY);
        }
        const auto text = [&](double part) { return value ? single(part) : fmt::format("----.--- {}", name); };
        return fmt::format("{0}x: {1}, {0}y: {2}", prefix, text(shown[0]), text(shown[1]));
    }
    std::string length(int32_t length) const {
        double shown = 0;
        unit->ToUnits(&length, &shown, 1, nullptr, 0);
        return single(shown);
    }

private:
    // At least five characters wide, so that short numbers keep their place: 3.14159 with two
    // decimals and the unit "in" becomes " 3.14 in".
    std::string single(double value) const { return fmt::format("{:5.{}f} {}", value, decimals, name); }

    Holder<IVnxUnit> unit;
    const char* name = "";
    int decimals = 0;
};

std::string text(UINT id) { return LoadString(KmfGetResourceInstExt(), id); }
constexpr char nothing[] = "---";
} // namespace

void CStatusReadout::listen(const CommandSet& commands) {
    using namespace ObjectCommands;
    // Relies on the items from position to selection being numbered in a row. Does nothing if the
    // commands have no manager.
    for (int item = position; item <= selection && commands.manager(); ++item)
        commands.manager()->SetListener(commands.index(), uint32_t(item), this);
}

HRESULT CStatusReadout::PutData(int, int item, intptr_t data) {
    // The data is a pointer to a POINT, or null to clear the value. S_FALSE means that nothing has
    // changed: putting (3, 4) twice gives S_OK, then S_FALSE.
    const auto keep = [data](std::optional<POINT>& kept) {
        const auto* point = reinterpret_cast<const POINT*>(data);
        const auto next = point ? std::optional(*point) : std::nullopt;
        return std::exchange(kept, next) == next ? S_FALSE : S_OK;
    };
    // Returns S_OK even for an equal value, because the pane may have shown another detail until
    // now.
    const auto show = [this](Detail shown) {
        detail = shown;
        return S_OK;
    };
    switch (item) {
    case ObjectCommands::position: return keep(place);
    case ObjectCommands::size: return keep(size);
    // The data holds the bits of a float, so it is cut to 32 bits and reinterpreted, not converted
    // as a number.
    case ObjectCommands::angle: angle = std::bit_cast<float>(int32_t(data)); return show(Detail::angle);
    case ObjectCommands::length: length = int32_t(data); return show(Detail::length);
    case ObjectCommands::selection: return show(Detail::selection);
    default: return E_NOTIMPL;
    }
}

HRESULT CStatusReadout::OnChange(int, int item, int) {
    switch (item) {
    case ObjectCommands::position: showPlace(); return S_OK;
    case ObjectCommands::size: write(sizePane, document ? Lengths(*document).pair("d", size) : nothing); return S_OK;
    case ObjectCommands::angle:
        // The sign is dropped: -45 is shown as 45.0.
        if (detail == Detail::angle)
            write(detailPane, fmt::format("{} {:3.1f} {}", text(ids::Angle), std::abs(angle), text(ids::Degrees)));
        return S_OK;
    case ObjectCommands::length:
        if (detail == Detail::length)
            write(detailPane,
                  document ? fmt::format("{} {}", text(ids::Length), Lengths(*document).length(length)) : nothing);
        return S_OK;
    case ObjectCommands::selection:
        if (detail == Detail::selection) showSelection();
        return S_OK;
    default: return E_NOTIMPL;
    }
}

// Positions count from the origin that the view's mapper reports, so this needs a view as well as
// a document.
void CStatusReadout::showPlace() const {
    Holder<IVnxMapper> mapper;
    POINT origin;
    if (!document || !view || FAILED(view->GetDefaultMapper(mapper.out()))) return write(placePane, nothing);
    mapper->GetSheetUnit(&origin);
    write(placePane, Lengths(*document).pair("", place, &origin));
}

// Writes both panes without looking at the current detail; OnChange() checks that before it calls.
// With a document but an empty selection, the size pane shows dashes with the unit.
void CStatusReadout::showSelection() const {
    Holder<IVnxSelection> selection;
    const tagSELECTIONINFO* info = nullptr;
    // The order matters: info is set only once the selection has been fetched and read, and it is
    // used below only if this is true.
    const bool isAny = document && SUCCEEDED(document->GetSelection(selection.out())) &&
                       selection->GetInfo(&info) == S_OK && info->entries > 0;
    const auto extent = isAny ? std::optional(POINT{info->bounds.width(), info->bounds.height()}) : std::nullopt;
    write(sizePane, document ? Lengths(*document).pair("d", extent) : nothing);
    write(detailPane, isAny ? describeSelection(*info, *document) : nothing);
}
