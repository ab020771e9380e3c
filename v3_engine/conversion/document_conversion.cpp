/*
 * Turns a document into a stream of records, written in one pass. Settings, palettes and views go
 * first, then each page as a begin record, guidelines, layers with their objects, and an end
 * record. The shift between the old and the new drawing area is worked out before anything is
 * sent, because views, guidelines and objects all depend on it. Objects write themselves through
 * V3PageGroups and V3Conversion, while the records around them are laid out here byte by byte. A
 * refused page, guideline or layer record ends the run and its error goes up to the caller.
 */
#include "v3_engine/conversion/document_conversion.h"

#include <algorithm>

#include "common/drawing/files.h"
#include "common/drawing/views.h"
#include "drawing/document/document_settings.h"
#include "drawing/document/guideline.h"
#include "drawing/document/layer_data.h"
#include "drawing/document/page_data.h"
#include "drawing/files/record_check.h"
#include "platform/base/text.h"
#include "platform/geometry/plane.h"
#include "v3_engine/conversion/page_groups.h"
#include "v3_engine/document/document_data.h"

namespace {
constexpr uint32_t body = sizeof(tagVNXTRANSPORTHEADER);

// Palette entries are sent as RGB values, since stored files have no links to their palettes.
tagCOLORDATALITE colorOf(const CV3Color& color) {
    // Relies on the order of the model constants: those up to hls carry a usable value, later ones
    // fall back to the stored RGB value.
    const bool hasOwnValue = color.model <= CV3Color::hls;
    return {hasOwnValue ? color.model : CV3Color::rgbModel, hasOwnValue ? color.value : color.rgb, 0};
}

CLSID unitOf(uint32_t unit) {
    CLSID id = CLSID_VnxMillimetre; // the identifiers of the other units follow it
    // Unit 1 adds 0 and unit 5 adds 4 to the first part of the identifier. Other numbers, such as
    // 0 or 6, stay millimetres.
    if (unit >= 1 && unit <= 5) id.Data1 += unit - 1;
    return id;
}

uint32_t flagsOf(const CV3DocumentSettings& settings) {
    using Settings = tagVNXDOCSETTINGS;
    const auto when = [](bool on, uint32_t flags) { return on ? flags : 0; };
    return Settings::geometryVisible | when(settings.snapsToObjects, Settings::guidelinesVisible) |
           when(settings.snapsToGuides, Settings::masterGuidelinesVisible) |
           when(settings.display, Settings::guidelinesLocked | Settings::masterGuidelinesLocked) |
           when(settings.snaps, Settings::guidelinesSnap | Settings::masterGuidelinesSnap) |
           when(settings.printsVisibleOnly, Settings::masterVisible | Settings::masterPrintable);
}

tagVNXGRIDSETTINGS gridOf(const CV3DocumentSettings& settings) {
    using Grid = tagVNXGRIDSETTINGS;
    Grid grid;
    // The mask keeps other bits of the stored style from switching on flags such as visible or
    // snap; those two come from their own settings.
    grid.flags = (settings.gridStyle & (Grid::dots | Grid::lines)) | (settings.showsGrid ? Grid::visible : 0u) |
                 (settings.snapsToGrid ? Grid::snap : 0u);
    grid.stepX = settings.gridX;
    grid.stepY = settings.gridY;
    return grid;
}

tagVNXDOCSETTINGS settingsOf(const CV3DocData& document) {
    const CV3DocumentSettings& from = document.settings;
    const RECT& page = from.measure.page;
    // Right and bottom margins are passed in negated, as the new settings measure them inwards
    // from the far edges. With a marginUnit of 25400, a margin of 0.5 becomes 12700 on the left
    // and -12700 on the right.
    const auto margin = [&](double inches) { return cut(inches * from.page.marginUnit); };
    const auto layers = document.GetLayerNames();
    const auto layer = std::ranges::find(layers, document.GetCurrentLayer());
    tagVNXDOCSETTINGS settings;
    settings.flags = flagsOf(from);
    settings.unit = unitOf(from.page.unit);
    settings.paper = colorOf(from.paper);
    // Width and height may be negative, depending on the direction in which the page rectangle
    // runs; the receiver gets plain sizes.
    settings.page = {std::abs(page.width()), std::abs(page.height())};
    settings.margins = {margin(from.page.left), margin(from.page.top), margin(-from.page.right),
                        margin(-from.page.bottom)};
    // Stored relative to the left and top of the page, so this value needs no shift when the area
    // around the page changes.
    settings.origin = {from.rulerOrigin.x - page.left, from.rulerOrigin.y - page.top};
    settings.snapRange = from.snapDistance;
    settings.grid = gridOf(from);
    // The index counts in the order of GetLayerNames(). A current layer that isn't among them
    // gives 0, the first one.
    settings.activeLayer = layer == layers.end() ? 0 : int32_t(layer - layers.begin());
    settings.desktop = settings.pageRect = {}; // the receiver places the page itself
    settings.absoluteOrigin = {};
    return settings;
}

// The state of a single run. It keeps references, so document, conversion and callback must
// outlive it, and the objects are counted in advance to make progress a fraction.
class Sending {
public:
    Sending(const CV3DocData& document, V3Conversion& to, const TellConversion& tell)
        : document(document)
        , to(to)
        , tell(tell)
        , objects(document.CountObjects()) {}

    HRESULT run(POINT position) {
        // Old and new documents both have their page in the middle of a larger area.
        const tagVNXDOCSETTINGS settings = settingsOf(document);
        // Comes from a fresh default value, because settingsOf() has emptied this field in the
        // settings that are sent.
        const RECT area = tagVNXDOCSETTINGS().desktop;
        const CV3Measure& measure = document.GetMeasure();
        // Half the difference of the two areas takes one centre to the other. If the new area is
        // 5000 wide and the old one 4000, x moves by 500; a larger old area gives a negative
        // shift.
        moved = {(area.right - measure.width) / 2, (area.bottom - measure.height) / 2};
        // Place() subtracts the origin, so the shift goes in with a minus sign. With a shift of
        // 500 and no position the origin is -500, and x = 100 becomes 600; a position of -10 makes
        // it 610. This must be set before the first page, since objects are placed with it.
        to.origin = {cut(double(position.x) - moved.x), cut(double(position.y) - moved.y)};

        // Errors are ignored: a receiver that imports only objects refuses these records.
        putBody(recordSettings, settings);
        for (const auto& palette : document.palettes)
            sendPalette(*palette->object);
        for (const CV3NamedView& view : document.namedViews)
            sendNamedView(view);
        HRESULT result = S_OK;
        uint32_t number = 0;
        // Pages are numbered from 0 in stored order, which is what sendPage() compares with
        // areaPage. After a failure the remaining pages are skipped.
        for (const auto& page : document.pages)
            if (SUCCEEDED(result)) result = sendPage(*page->object, number++);
        return result;
    }

private:
    HRESULT put(tagVNXTRANSPORTHEADER& record) { return to.file.PutRecord(&record, 0, to.target); }
    HRESULT put(RecordCode code) {
        tagVNXTRANSPORTHEADER record{.type = code};
        return put(record);
    }
    // Copies the bytes of the content right behind the header, so Body must have exactly the
    // layout of the record and hold no pointers or owning members.
    template <typename Body>
    HRESULT putBody(RecordCode code, const Body& content) {
        RecordBlock block(body + sizeof content);
        RecordWriter record(block.data(), code, body + sizeof content);
        record.put(body, content);
        return put(*record.header());
    }

    tagVNXZOOMSTATE shown(const CV3PageArea& area) const {
        constexpr uint32_t usual = 5, flagged = 7;
        // The :: is needed because the member `moved` hides the function of that name. Both
        // corners get the same shift, so the rectangle keeps its size.
        const auto place = [&](LONG x, LONG y) { return ::moved({x, y}, moved); };
        const POINT first = place(area.rect.left, area.rect.top), last = place(area.rect.right, area.rect.bottom);
        return {area.flag ? flagged : usual, {first.x, first.y, last.x, last.y}};
    }

    // The record holds the head, then the colours, then the name with room for a terminating zero.
    // The offsets in the head count from the end of the record header, which is why `body` is
    // added again when writing.
    void sendPalette(const CV3Palette& palette) {
        const std::string& name = palette.GetName();
        PaletteHead head{.colors = uint32_t(palette.GetCount())};
        head.name = uint32_t(sizeof head + head.colors * sizeof(tagCOLORDATALITE));
        head.size = uint32_t(head.name + name.size() + 1);
        RecordBlock block(body + head.size);
        RecordWriter record(block.data(), recordPalette, body + head.size);
        record.put(body, head);
        for (uint32_t color = 0; color < head.colors; ++color)
            record.put(body + sizeof head + color * sizeof(tagCOLORDATALITE), colorOf(*palette.GetColor(color)));
        record.putBytes(body + head.name, name.data(), name.size());
        put(*record.header());
    }

    void sendNamedView(const CV3NamedView& view) {
        const std::u16string name = toUtf16(view.label);
        const tagVNXZOOMSTATE state = shown(view.area);
        const uint32_t page = body + sizeof state, label = page + sizeof view.value;
        // Counted in bytes, not letters: "Roh" has 3 letters and takes 6 bytes, so the record ends
        // 10 bytes after the start of the label.
        const auto length = uint32_t(name.size() * sizeof(char16_t));
        const uint32_t size = label + length + 4; // a terminating zero and unused bytes
        RecordBlock block(size);
        RecordWriter record(block.data(), recordNamedView, size);
        record.put(body, state);
        record.put(page, view.value);
        record.putBytes(label, name.data(), length);
        put(*record.header());
    }

    HRESULT sendPage(const CV3Page& page, uint32_t number) {
        const CV3DocumentSettings& settings = document.settings;
        tagVNXPAGESETTINGS area;
        // An area in the document settings that is meant for this page wins over the page's own.
        // With neither, the default page settings are sent.
        if (const bool isChosen = settings.hasArea && settings.areaPage == number; isChosen || page.hasArea) {
            const tagVNXZOOMSTATE state = shown(isChosen ? settings.area : page.area);
            area = {state.flags, state.shown};
        }
        HRESULT result = putBody(recordPageBegin, area);
        if (SUCCEEDED(result)) result = sendGuides(page);
        // One instance serves the whole page, so it meets the objects of its layers in their order
        // and can keep what it knows from one layer to the next.
        V3PageGroups groups(document, page, to);
        for (const auto& layer : page.layers)
            if (SUCCEEDED(result)) result = sendLayer(*layer->object, groups);
        // After an error no end record follows; the receiver is left with an open page and the
        // caller gets the error.
        return FAILED(result) ? result : put(recordPageEnd);
    }

    HRESULT sendGuides(const CV3Page& page) {
        std::vector<CV3GuideLine::Placement> lines;
        // Guides of other types are skipped. If none is left, the page gets no guideline record at
        // all, which counts as success.
        for (const auto& guide : page.guides)
            if (const auto* line = dynamic_cast<const CV3GuideLine*>(guide->object.get()))
                lines.push_back(line->GetPlacement(moved));
        if (lines.empty()) return S_OK;
        // The placements are copied as one block of bytes below, so their size must match that of
        // the receiver's type.
        static_assert(sizeof(CV3GuideLine::Placement) == sizeof(tagVNXGUIDELINE));
        // The number of lines, then the offset from here to the first line, which is 8, the size
        // of these two values.
        const uint32_t head[2] = {uint32_t(lines.size()), sizeof head};
        const auto length = uint32_t(lines.size() * sizeof(tagVNXGUIDELINE));
        RecordBlock block(body + sizeof head + length);
        RecordWriter record(block.data(), recordPageGuidelines, body + sizeof head + length);
        record.put(body, head);
        record.putBytes(body + sizeof head, lines.data(), length);
        return put(*record.header());
    }

    HRESULT sendLayer(const CV3Layer& layer, V3PageGroups& groups) {
        const CV3Layer::Settings& settings = layer.settings;
        // Only the flags are given below; the other two keep their defaults. The name offset of 12
        // is the size of these three fields, so a field added here has to change it too.
        struct {
            uint32_t flags, name = sizeof(uint32_t) * 3;
            int32_t index = -1; // none: the receiver finds the layer by its name
        } head{(settings.isVisible ? CLayerData::visible : 0u) | (settings.isLocked ? CLayerData::locked : 0u) |
               (settings.isPrintable ? CLayerData::printable : 0u)};
        const auto size = uint32_t(body + sizeof head + settings.name.size() + 1);
        RecordBlock block(size);
        RecordWriter record(block.data(), recordLayerBegin, size);
        record.put(body, head);
        record.putBytes(body + sizeof head, settings.name.data(), settings.name.size());
        if (const HRESULT result = put(*record.header()); FAILED(result)) return result;
        for (const auto& object : layer.objects) {
            groups.Send(*object->object);
            constexpr size_t told = 50;
            // Asks after every 50th object, counted across layers and pages. With 200 objects the
            // callback gets 0.25, 0.5, 0.75 and 1; a drawing of fewer than 50 never calls it.
            // E_ABORT leaves through sendPage() and run() like any other error.
            if (++done % told == 0 && !tell(float(done) / float(objects))) return E_ABORT;
        }
        return put(recordLayerEnd);
    }

    const CV3DocData& document;
    V3Conversion& to;
    const TellConversion& tell;
    const size_t objects;
    size_t done = 0;
    POINT moved; // added to positions in the old area for those in the new one
};
} // namespace

HRESULT sendDocument(const CV3DocData& document, V3Conversion& to, POINT position, const TellConversion& tell) {
    return Sending(document, to, tell).run(position);
}
