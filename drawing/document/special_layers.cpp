/*
 * Presents the document settings as properties of built-in layers with negative numbers. A table
 * maps each pair of layer and property to a place in the settings; get() reads through it, and
 * set() passes each value to store() or storeRecord(). Some settings are derived from others, so
 * changes to the page size, origin or margins go through the place methods: placePage() computes
 * the desktop and page rectangle and then calls placeOrigin() and placeMarginGuidelines(). Whole
 * settings arrive through replace(), which keeps the old value where a given one is unusable.
 */
#include "drawing/document/special_layers.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <mutex>

#include "KVect5Res_documents_ids.h"
#include "common/drawing/units.h"
#include "drawing/document/document.h"
#include "drawing/document/guideline.h"
#include "drawing/document/units.h"
#include "drawing/document/view_bits.h"
#include "drawing/services/host.h"
#include "drawing/services/stock_objects.h"
#include "platform/geometry/plane.h"

using Layers = IVnxVirtualLayers;
using Settings = tagVNXDOCSETTINGS;
using Grid = tagVNXGRIDSETTINGS;

struct SpecialLayers::Property {
    int layer, id;
    // Flags read as 0 or 1, bits as the masked part of their word, and numbers as a signed 32-bit
    // value. A record is passed by address, both in and out.
    enum Kind { flag, bits, number, record } kind;
    size_t offset;
    uint32_t detail; // for flags and bits their mask, for numbers the minimum
    bool readOnly = false;
};

// Rows of different layers can share one word and differ only in their mask, so a write must keep
// the other bits. A pair of layer and id should appear once, as find() takes the first match.
const SpecialLayers::Property SpecialLayers::properties[] = {
    {Layers::grid, Layers::visible, Property::flag, offsetof(Settings, grid.flags), Grid::visible},
    {Layers::grid, Layers::snap, Property::flag, offsetof(Settings, grid.flags), Grid::snap},
    {Layers::grid, Layers::gridType, Property::bits, offsetof(Settings, grid.flags), Grid::dots | Grid::lines},
    {Layers::grid, Layers::gridStepX, Property::number, offsetof(Settings, grid.stepX), 1},
    {Layers::grid, Layers::gridStepY, Property::number, offsetof(Settings, grid.stepY), 1},
    {Layers::grid, Layers::dotMultiplier, Property::number, offsetof(Settings, grid.dotMultiplier), 1},
    {Layers::grid, Layers::lineMultiplier, Property::number, offsetof(Settings, grid.lineMultiplier), 1},

    {Layers::pageGuidelines, Layers::visible, Property::flag, offsetof(Settings, flags), Settings::guidelinesVisible},
    {Layers::pageGuidelines, Layers::locked, Property::flag, offsetof(Settings, flags), Settings::guidelinesLocked},
    {Layers::pageGuidelines, Layers::snap, Property::flag, offsetof(Settings, flags), Settings::guidelinesSnap},
    {Layers::pageGuidelines, Layers::snapRange, Property::number, offsetof(Settings, snapRange), 0},
    {Layers::masterGuidelines, Layers::visible, Property::flag, offsetof(Settings, flags),
     Settings::masterGuidelinesVisible},
    {Layers::masterGuidelines, Layers::locked, Property::flag, offsetof(Settings, flags),
     Settings::masterGuidelinesLocked},
    {Layers::masterGuidelines, Layers::snap, Property::flag, offsetof(Settings, flags), Settings::masterGuidelinesSnap},
    {Layers::masterGuidelines, Layers::snapRange, Property::number, offsetof(Settings, snapRange), 0},

    {Layers::masterPage, Layers::visible, Property::flag, offsetof(Settings, flags), Settings::masterVisible},
    {Layers::masterPage, Layers::printable, Property::flag, offsetof(Settings, flags), Settings::masterPrintable},
    {Layers::pageDisplay, Layers::visible, Property::flag, offsetof(Settings, flags), Settings::displayVisible},
    {Layers::pageDisplay, Layers::printable, Property::flag, offsetof(Settings, flags), Settings::displayPrintable},
    {Layers::pageDisplay, Layers::displayElements, Property::bits, offsetof(Settings, displayElements), 0xFFFFFFFF},

    {Layers::documentGeometry, Layers::visible, Property::flag, offsetof(Settings, flags), Settings::geometryVisible},
    {Layers::documentGeometry, Layers::printable, Property::flag, offsetof(Settings, flags),
     Settings::geometryPrintable},
    {Layers::documentGeometry, Layers::unit, Property::record, offsetof(Settings, unit), 0},
    {Layers::documentGeometry, Layers::paperColor, Property::record, offsetof(Settings, paper), 0},
    {Layers::documentGeometry, Layers::pageSize, Property::record, offsetof(Settings, page), 0},
    {Layers::documentGeometry, Layers::margins, Property::record, offsetof(Settings, margins), 0},
    {Layers::documentGeometry, Layers::origin, Property::record, offsetof(Settings, origin), 0},
    {Layers::documentGeometry, Layers::absoluteOrigin, Property::record, offsetof(Settings, absoluteOrigin), 0},
    {Layers::documentGeometry, Layers::pagePosition, Property::record, offsetof(Settings, pageRect), 0, true},
    {Layers::documentGeometry, Layers::unitsPerInch, Property::number, offsetof(Settings, unitsPerInch), 0, true},
    {Layers::documentGeometry, Layers::desktopRectangle, Property::record, offsetof(Settings, desktop), 0, true},
};

namespace {
// placePage() uses one of these two, so the desktop size doesn't follow the page size gradually.
constexpr SIZE usualDesktop = {4242640, 3000000}, largeDesktop = {42426400, 30000000};

const char* specialName(int layer) {
    using namespace KVect5Res_ids;
    static constexpr uint32_t texts[] = {GridLayer,       PageGuidelinesLayer, MasterGuidelinesLayer,
                                         MasterPageLayer, PageDisplayLayer,    DocumentLayer};
    // Never freed, since callers receive its address.
    static std::mutex lock;
    static auto* names = new std::array<std::string, std::size(texts)>;
    std::lock_guard guard(lock);
    // Layer -1 gives index 0 and layer -6 gives 5, so the order of `texts` must match the layer
    // numbers. Other layers aren't allowed here.
    std::string& name = (*names)[size_t(-1 - layer)];
    // Loaded on first use. A loaded name isn't assigned again, so addresses given out earlier stay
    // valid.
    if (name.empty()) name = libraryText(texts[-1 - layer]);
    return name.c_str();
}

// Grid dots are drawn by inverting pixels, so they must be removed before their positions change.
class GridChange {
public:
    explicit GridChange(CDocUnknown& document)
        : grid(document.settings.grid)
        , views(document.viewsPart()) {
        // Runs before the settings change, while the views still have the dots at their old
        // positions.
        if (shows(Grid::dots)) views.ClearDrawStateBits(showDots);
    }
    ~GridChange() {
        // By now the settings have their new values, so the bits that are applied match the new
        // grid.
        ApplyGridViewBits(grid, views);
        if (shows(Grid::lines)) views.UpdateAllViews();
    }
    GridChange(const GridChange&) = delete;
    GridChange& operator=(const GridChange&) = delete;

private:
    bool shows(uint32_t type) const { return grid.flags & Grid::visible && grid.flags & type; }
    // A reference, not a copy: the constructor must see the old settings and the destructor the
    // new ones.
    const Grid& grid;
    IVnxDocumentViews& views;
};

// The offset must come from a row of the table. For records the result is just their first four
// bytes, used for the address.
int32_t& numberOf(Settings& settings, size_t offset) {
    return *reinterpret_cast<int32_t*>(reinterpret_cast<char*>(&settings) + offset);
}

// Also false if there is no unit manager; a new unit is then refused.
bool isKnownUnit(const CLSID& id) {
    const auto units = stockObject<IVnxUnitManager>(CLSID_VnxUnitManager);
    Holder<IVnxUnit> unit;
    return units && SUCCEEDED(units->FindUnit(id, unit.out()));
}
} // namespace

const SpecialLayers::Property* SpecialLayers::find(int layer, int id) {
    const auto* found = std::ranges::find_if(properties, [&](auto& row) { return row.layer == layer && row.id == id; });
    return found == std::end(properties) ? nullptr : found;
}

// The name has no row in the table, so it is supported for reading but reported as not settable.
bool SpecialLayers::supports(int layer, int id, bool* settable) {
    const Property* property = find(layer, id);
    *settable = property && !property->readOnly;
    return property || id == Layers::name;
}

// Stops at the first unknown property; values before it have already been written.
HRESULT SpecialLayers::get(int layer, const int* ids, intptr_t* values, int count) const {
    for (int i = 0; i < count; ++i) {
        if (ids[i] == Layers::name) {
            values[i] = reinterpret_cast<intptr_t>(specialName(layer));
            continue;
        }
        const Property* property = find(layer, ids[i]);
        if (!property) return E_INVALIDARG;
        int32_t& number = numberOf(document.settings, property->offset);
        switch (property->kind) {
        case Property::flag: values[i] = (uint32_t(number) & property->detail) != 0; break;
        case Property::bits: values[i] = uint32_t(number) & property->detail; break;
        case Property::number: values[i] = number; break;
        // The address points into the live settings, so the caller sees later changes through it
        // and mustn't keep it longer than the document.
        case Property::record: values[i] = reinterpret_cast<intptr_t>(&number); break;
        }
    }
    return S_OK;
}

HRESULT SpecialLayers::set(int layer, const int* ids, const intptr_t* values, int count) {
    // Stops at the first failure without undoing what was stored before it. The comparison below
    // therefore runs in this case too, and the document is marked if anything has changed.
    auto storeAll = [&] {
        for (int i = 0; i < count; ++i) {
            const Property* property = find(layer, ids[i]);
            if (!property || property->readOnly) return E_INVALIDARG;
            if (const HRESULT result = store(*property, values[i]); FAILED(result)) return result;
        }
        return S_OK;
    };
    // Dialogs set all properties, including unchanged ones, so the settings are compared before and after.
    const auto before = std::bit_cast<std::array<char, sizeof(Settings)>>(document.settings);
    const HRESULT result = [&] {
        if (layer != Layers::grid) return storeAll();
        // One guard spans all properties, so the dots are removed and restored once. Its scope
        // ends with the lambda, before the settings are compared.
        const GridChange change(document);
        return storeAll();
    }();
    if (std::memcmp(before.data(), &document.settings, sizeof(Settings)) != 0) document.markModified();
    return result;
}

HRESULT SpecialLayers::store(const Property& property, intptr_t value) {
    if (property.kind == Property::record) return storeRecord(property.id, reinterpret_cast<const void*>(value));
    int32_t& number = numberOf(document.settings, property.offset);
    const int32_t old = number;
    // For flags and bits, everything in the word outside the mask: with word 1010, mask 0010 and
    // value 0, the result is 1000. For numbers `detail` is a minimum and this value isn't used.
    const auto others = uint32_t(number) & ~property.detail;
    switch (property.kind) {
    case Property::flag: number = int32_t(others | (value ? property.detail : 0)); break;
    case Property::bits: number = int32_t(others | (uint32_t(value) & property.detail)); break;
    default:
        // The minimum keeps grid steps and multipliers at 1 or more, while a snap range of 0 is
        // allowed. The upper limit matters because intptr_t can be wider than the stored number.
        if (value < intptr_t(property.detail) || value > INT32_MAX) return E_INVALIDARG;
        number = int32_t(value);
    }
    // Grid properties need no more here, since the GridChange in set() applies their view bits
    // when it ends.
    if (number == old || property.layer == Layers::grid) return S_OK;
    ApplyGuidelineViewBits(document.settings, document.viewsPart());
    ApplyLayerViewBits(document.settings, document.viewsPart());
    return S_OK;
}

HRESULT SpecialLayers::storeRecord(int id, const void* record) {
    if (!record) return E_INVALIDARG;
    Settings& settings = document.settings;
    switch (id) {
    case Layers::unit:
        // Checked before storing, so a failed call leaves the old unit in place.
        if (!isKnownUnit(*static_cast<const CLSID*>(record))) return E_INVALIDARG;
        settings.unit = *static_cast<const CLSID*>(record);
        document.notify(CoreNotify::unitChange);
        return S_OK;
    case Layers::paperColor:
        settings.paper = *static_cast<const tagCOLORDATALITE*>(record);
        document.viewsPart().UpdateAllViews();
        return S_OK;
    case Layers::pageSize: {
        const HRESULT result = setPageSize(*static_cast<const SIZE*>(record));
        if (SUCCEEDED(result)) document.viewsPart().UpdateAllViews();
        return result;
    }
    case Layers::margins:
        settings.margins = *static_cast<const RECT*>(record);
        placeMarginGuidelines();
        return S_OK;
    // Only the two origins get past the switch, as the remaining records are read-only and refused
    // by set(). A new writable record needs its own case, or it would be read as a point.
    default: break;
    }
    const POINT point = *static_cast<const POINT*>(record);
    const POINT corner = {settings.pageRect.left, settings.pageRect.top};
    {
        const GridChange change(document);
        // Only the origin relative to the page corner is stored as given. An absolute origin is
        // converted: with the corner at (1000, 500), the point (1100, 550) becomes (100, 50), and
        // placeOrigin() adds the corner again.
        settings.origin = id == Layers::origin ? point : moved(point, {-corner.x, -corner.y});
        placeOrigin();
    }
    // Sent after the guard has ended, so listeners find the new origin and the restored grid.
    document.notify(CoreNotify::originChange);
    return S_OK;
}

HRESULT SpecialLayers::setPageSize(SIZE size) {
    if (size.cx <= 0 || size.cy <= 0) return E_INVALIDARG;
    document.settings.page = size;
    placePage();
    return S_OK;
}

// Centres the page on the desktop. Only very large pages need the large desktop.
void SpecialLayers::placePage() {
    Settings& settings = document.settings;
    const SIZE page = settings.page;
    // One side that is too long is enough to switch both dimensions to the large desktop.
    const SIZE desktop = page.cx > usualDesktop.cx || page.cy > usualDesktop.cy ? largeDesktop : usualDesktop;
    settings.desktop = {0, 0, desktop.cx, desktop.cy};
    // A page of 100000 x 200000 on the usual desktop has its corner at (2071320, 1400000).
    const POINT corner = {(desktop.cx - page.cx) / 2, (desktop.cy - page.cy) / 2};
    settings.pageRect = {corner.x, corner.y, corner.x + page.cx, corner.y + page.cy};
    // The sheet unit keeps its own copy of both rectangles, which has to follow the settings.
    if (CKWDoc* data = document.data()) {
        data->GetSheetUnit().desktop = desktop;
        data->GetSheetUnit().page = settings.pageRect;
    }
    // Must come after pageRect is set, because the absolute origin is computed from its corner.
    placeOrigin();
    placeMarginGuidelines();
}

void SpecialLayers::placeOrigin() {
    Settings& settings = document.settings;
    settings.absoluteOrigin = moved(settings.origin, {settings.pageRect.left, settings.pageRect.top});
    if (CPaintServer* views = document.views()) views->SetOrigin(settings.absoluteOrigin);
}

void SpecialLayers::placeMarginGuidelines() {
    CPageData* master = document.data() ? pageOf(document.data()->GetMasterPage()) : nullptr;
    CStdNode* node = master ? master->guidelines()->GetFirst() : nullptr;
    for (const tagVNXGUIDELINE& place : guidelinesAround(document.settings.innerPage())) {
        // The bounded guidelines are at the head of the list, so the first unbounded one, or the
        // end of the list, ends the update.
        if (!node || !guidelineOf(node)->bounded) return; // guidelines that the user has added aren't changed
        document.notify(CoreNotify::guidelinePreChange, CoreNotify::Guideline(0, node));
        guidelineOf(node)->SetData(place);
        document.notify(CoreNotify::guidelinePostChange, CoreNotify::Guideline(0, node));
        node = node->next();
    }
}

void SpecialLayers::replace(const Settings& given) {
    const Settings& old = document.settings;
    Settings settings = given;
    if (settings.page.cx <= 0 || settings.page.cy <= 0) settings.page = old.page;
    if (!isKnownUnit(settings.unit)) settings.unit = old.unit;
    // These two always stay as they are in this document, whatever the given settings contain.
    settings.activeLayer = old.activeLayer;
    settings.unitsPerInch = old.unitsPerInch;
    // Numbers below their minimum are replaced by the current ones: a given grid step of 0 with a
    // current step of 10 gives 10.
    for (const Property& property : properties)
        if (property.kind == Property::number && numberOf(settings, property.offset) < int32_t(property.detail))
            numberOf(settings, property.offset) = numberOf(document.settings, property.offset);
    // `old` refers to the same object, so all values to be kept must be taken before this
    // assignment.
    document.settings = settings;
    // Computes the desktop, page rectangle and absolute origin again, so the given values of these
    // don't matter.
    placePage();
    IVnxDocumentViews& views = document.viewsPart();
    ApplyGridViewBits(settings.grid, views);
    ApplyGuidelineViewBits(settings, views);
    ApplyLayerViewBits(settings, views);
    views.UpdateAllViews();
    document.markModified();
}
