/*
 * Builds the data of a new document, exchanges them with an archive, and adds, removes and
 * searches pages. Exchange() serves both directions with the same sequence of calls, so the order
 * of its steps is the file format. After a successful load, finishLoading() repairs the current
 * layer and tells the objects their places. Adding or removing a page also has to keep the layers,
 * the page index of the area, the selection and the undo steps consistent, and happens within a
 * CV3Change while listeners are told.
 */
#include "v3_engine/document/document_data.h"

#include <algorithm>
#include <cstring>

#include "Ie5kmf3xRes_engine_ids.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/document/change.h"

namespace {
const PersistentClass<CV3DocData> documents("document");

// The length is given because the text contains zero bytes; without it the string would end at the
// first one.
const std::string emptyList("\x14\0\0\0\x04\0\0\0\x04\0\0\0\0\0\0\0\0\0\0\0", 20);
} // namespace

CV3DocData::CV3DocData(const CV3PageSetup& setup) {
    isNew = true;
    settings.page = setup;
    settings.snapsToGuides = setup.snapsToGuides != 0;
    settings.paper = CV3Color(setup.paper);
    settings.LayOutPage(CV3DocumentSettings::Area::mayGrow);
    settings.SetRulerOffset(setup.originX, setup.originY);
    constexpr uint32_t most = 10000;
    // Makes the master page, one ordinary page and `setup.pages` more: 3 gives five pages, of
    // which GetPageCount() counts four. The limit is applied before adding 2, so a huge number
    // can't wrap around to a small one.
    for (uint32_t page = 0; page < 2 + std::min(setup.pages, most); ++page)
        AddPage(nullptr, false);
    const std::string main = engineText(Ie5kmf3xRes_ids::MainLayer);
    AddLayer({main}, false, Notify::nobody);
    SetCurrentLayer(main, Notify::nobody);
    placeMarginGuides();
    currentPalette = palettes.Append(CV3Palette::CreateStandard()).shared_from_this();
}

// The current palette is stored as an index, so the list of palettes must be read before.
void CV3DocData::Exchange(CV3Archive& archive, uint32_t version) {
    if (archive.IsLoading()) archive.context.document = this;
    // Matters only for writing; a load overwrites it with the number from the archive.
    uint32_t objects = uint32_t(CountObjects(archive.context.selectedOnly ? CV3ObjectNode::selected : 0));
    archive.Value(objects);
    archive.context.objects = objects;
    settings.ExchangeSwitches(archive, version);
    settings.ExchangePaper(archive, version);
    // This replaces the palettes of the document in memory too, not just those in the archive.
    if (!archive.IsLoading() && archive.context.neutralNames) {
        palettes.Clear();
        currentPalette = palettes.Append(CV3Palette::CreateStandard()).shared_from_this();
    }
    archive.List(palettes);
    // UINT32_MAX stands for no current palette. A loaded index is therefore looked up and checked
    // before use.
    uint32_t current = currentPalette ? uint32_t(palettes.IndexOf(*currentPalette)) : UINT32_MAX;
    archive.Value(current);
    exchangeTextStyles(archive);
    for (std::string& list : keptLists) {
        // An unused list is still written, as an empty record, so that the records after it keep
        // their position. The copy leaves `list` itself empty.
        std::string none = emptyList;
        archive.KeptList(!archive.IsLoading() && list.empty() ? none : list);
    }
    exchangePages(archive);
    if (version >= 8) exchangeNamedViews(archive);
    if (!archive.IsLoading() || archive.Failed()) return;
    if (auto* palette = palettes.GetAt(current)) currentPalette = palette->shared_from_this();
    // The master page and one ordinary page must exist, since GetMasterPage() and GetPageCount()
    // rely on them.
    if (pages.GetCount() < 2) return archive.Fail(ArchiveCode::damaged);
    finishLoading();
}

void CV3DocData::exchangeTextStyles(CV3Archive& archive) {
    archive.Value(defaultTextStyle);
    ownTextStyles.resize(archive.Count(ownTextStyles.size(), sizeof(uint32_t)));
    for (CV3TextStyleUse& style : ownTextStyles)
        style.Exchange(archive, textStyles);
}

const CV3TextStyle& CV3DocData::GetDefaultTextStyle() {
    // Handle 0 means that none was chosen, and then the style with handle 1 is tried. Only if the
    // handle has no entry is a new style made, and its handle becomes the default.
    if (defaultTextStyle == 0) defaultTextStyle = 1;
    if (const CV3TextStyleEntry* entry = textStyles->GetEntry(defaultTextStyle)) return *entry->value;
    const auto style = std::make_shared<CV3TextStyle>();
    constexpr int size = 36, normal = 400;
    style->name = engineText(Ie5kmf3xRes_ids::NormalStyle);
    style->fontName = "Times New Roman";
    style->font.height = size;
    style->font.weight = normal;
    style->color.name = engineText(Ie5kmf3xRes_ids::TextColor);
    style->size = size;
    defaultTextStyle = textStyles->AddValue(style);
    // This use belongs to the document itself, so the style counts as used before any text has it.
    ownTextStyles = {CV3TextStyleUse(textStyles, defaultTextStyle)};
    return *textStyles->GetEntry(defaultTextStyle)->value;
}

float CV3DocData::GetDefaultTextSize() const {
    constexpr float usual = 12;
    const CV3TextStyleEntry* entry = textStyles->GetEntry(std::max(defaultTextStyle, 1u));
    return entry ? entry->value->size : usual;
}

// If only the selected objects are written, there are two pages: the master page and theirs. If they are on the master
// page itself, the first page is written in its place.
void CV3DocData::exchangePages(CV3Archive& archive) {
    if (archive.IsLoading() || !archive.context.selectedOnly) return archive.List(pages);
    const auto hasSelected = [](const auto& page) {
        return std::ranges::any_of((*page)->layers, [](const auto& layer) {
            return std::ranges::any_of((*layer)->objects,
                                       [](const auto& object) { return object->tags & CV3ObjectNode::selected; });
        });
    };
    const auto found = std::ranges::find_if(pages, hasSelected);
    const size_t page = found == pages.end() ? 1 : size_t(found - pages.begin());
    CV3List<CV3Page> written;
    // The comparison yields the index of the other page: with the selection on page 3 the pages 0
    // and 3 are written, with it on page 0 the pages 1 and 0. Without a selection `page` is 1.
    for (const size_t each : {size_t(page == 0), page})
        written.Append(pages.GetAt(each)->object);
    archive.List(written);
}

void CV3DocData::exchangeNamedViews(CV3Archive& archive) {
    struct Block {
        CV3PageArea area;
        uint32_t value;
        char label[32];
    };
    // The block is exchanged as raw bytes, so its layout must not change.
    static_assert(sizeof(Block) == 56);
    namedViews.resize(archive.Count(namedViews.size(), sizeof(uint32_t) + sizeof(Block)));
    for (CV3NamedView& view : namedViews) {
        Block block{view.area, view.value, {}};
        const std::string label = fromUtf8(view.label);
        // Copies at most 31 bytes into the zeroed field, so a zero always ends the label; one of
        // 40 bytes loses its last 9.
        std::memcpy(block.label, label.data(), std::min(label.size(), sizeof block.label - 1));
        archive.Block(&block, sizeof block);
        if (!archive.IsLoading()) continue;
        view = {{withinReach(block.area.rect), block.area.flag},
                block.value,
                toUtf8({block.label, strnlen(block.label, sizeof block.label)})};
    }
}

void CV3DocData::finishLoading() {
    // The file may name a layer that doesn't exist; then the first one becomes current, or none if
    // there are no layers.
    if (!FindLayer(settings.layer)) settings.layer = GetLayerNames().empty() ? "" : GetLayerNames().front();
    for (const auto& page : pages)
        for (const auto& layer : (*page)->layers)
            for (const auto& object : (*layer)->objects)
                (*object)->OnDocumentLoaded({page, layer, object});
}

size_t CV3DocData::CountObjects(uint16_t tags) const {
    size_t count = 0;
    for (const auto& page : pages)
        for (const auto& layer : (*page)->layers)
            count += size_t(std::ranges::count_if((*layer)->objects,
                                                  [&](const auto& object) { return !tags || object->tags & tags; }));
    return count;
}

CV3Place CV3DocData::FindPlace(CV3ObjectNode& object) const {
    // Comparing the list that the node is in avoids a search through the objects.
    for (const auto& page : pages)
        for (const auto& layer : (*page)->layers)
            if (object.GetList() == &(*layer)->objects) return {page, layer, object.shared_from_this()};
    return {};
}

CV3Place CV3DocData::FindPlace(const CV3Object& object) const {
    for (const auto& page : pages)
        for (const auto& layer : (*page)->layers)
            if (CV3ObjectNode* node = (*layer)->objects.FindObject(&object))
                return {page, layer, node->shared_from_this()};
    return {};
}

CV3PageNode& CV3DocData::AddPage(CV3PageNode* anchor, bool after) {
    const CV3Change change(*this);
    const auto page = std::make_shared<CV3Page>();
    // The first page to be added is the master page itself, which has no layers to copy yet. Later
    // pages get its layers with their settings, but without objects.
    if (!pages.IsEmpty())
        for (const auto& layer : GetMasterPage()->layers) {
            const auto copy = std::make_shared<CV3Layer>();
            copy->settings = (*layer)->settings;
            page->layers.Append(copy);
        }
    const size_t place = anchor ? pages.IndexOf(*anchor) + after : after ? 0 : pages.GetCount();
    CV3PageNode& added = pages.Insert(place, std::make_shared<CV3PageNode>(page));
    // Keeps the area on its page: if that was page 3 and the new page is inserted at 2, the index
    // becomes 4.
    if (settings.hasArea && settings.areaPage >= place) ++settings.areaPage;
    tell(Notify::listeners, &CV3DocumentListener::OnPageAdded, added);
    return added;
}

bool CV3DocData::RemovePage(CV3PageNode& page) {
    if (&page == &GetMasterPage() || GetPageCount() < 2) return false;
    const CV3Change change(*this);
    // Keeps the node alive after it has left the list, since the listeners still get it at the
    // end.
    const std::shared_ptr<CV3PageNode> removed = page.shared_from_this();
    // Editors end now, and may select the objects that they made.
    tell(Notify::listeners, &CV3DocumentListener::OnPageRemoving, page);
    // Must follow the notification, as editors that end there may still add steps or select
    // objects on this page.
    ClearUndo();
    if (selection.GetPage() == removed) selection.Clear();
    const size_t place = pages.IndexOf(page);
    if (settings.areaPage == place) settings.hasArea = false;
    // The pages behind the removed one move up: an area on page 4 is on page 3 once page 2 is
    // gone.
    if (settings.hasArea && settings.areaPage > place) --settings.areaPage;
    pages.Remove(page);
    SetModified(true);
    tell(Notify::listeners, &CV3DocumentListener::OnPageRemoved, page);
    return true;
}

void CV3DocData::placeMarginGuides() {
    const CV3PageSetup& setup = settings.page;
    const RECT& page = settings.measure.page;
    const auto margin = [&](double inches) { return cut(inches * setup.marginUnit); };
    const LONG left = page.left + margin(setup.left), right = page.right - margin(setup.right);
    const LONG top = page.top + margin(setup.top), bottom = page.bottom - margin(setup.bottom);
    // The order is fixed, since the first four guides of the master page are matched to these
    // lines by index.
    const CV3GuideLine around[] = {
        {true, top, left, right}, {false, right, top, bottom}, {true, bottom, right, left}, {false, left, bottom, top}};
    CV3List<CV3GuideBase>& guides = GetMasterPage()->guides;
    for (size_t i = 0; i < std::size(around); ++i) {
        const CV3GuideLine& line = around[i];
        // Missing guides are appended one by one: in an empty list, each pass finds the count
        // equal to `i`. Existing ones are only moved, and guides after the fourth aren't touched.
        if (i == guides.GetCount()) {
            guides.Append(std::make_shared<CV3GuideLine>(line));
            guides.GetLast()->object->isFixed = true;
        } else if (auto* guide = dynamic_cast<CV3GuideLine*>(guides.GetAt(i)->object.get())) {
            guide->Set(line.isHorizontal, line.position, line.from, line.to);
        }
    }
}
