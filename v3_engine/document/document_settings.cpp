/*
 * Exchanges a document's settings with its file and keeps the page and the ruler origin in step.
 * The same functions load and save; the version decides which fields are present, and values are
 * corrected only after loading. Places are kept in units of which 25400 make an inch, the page
 * setup in inches, so the origin exists twice and both setters update both forms. ExchangeSwitches
 * has to run before ExchangePaper, which converts the origin that the first one read.
 */
#include "v3_engine/document/document_settings.h"

#include <algorithm>
#include <cmath>

#include "platform/base/numbers.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/document/names.h"

namespace {
constexpr int unitsPerInch = 25400;
constexpr double longestPage = farthestPlace / unitsPerInch; // inches

void exchangeMeasure(CV3Archive& archive, CV3Measure& measure, uint32_t version) {
    if (version >= 6) {
        archive.Block(&measure, sizeof measure);
    } else {
        int32_t old[10] = {}; // the last field of each half doesn't exist any more
        // Indices 4 and 9 are passed over. If the block can't be read, the measure keeps its
        // former values.
        if (archive.Block(old, sizeof old))
            measure = {old[0], old[1], old[2], old[3], {old[5], old[6], old[7], old[8]}};
    }
    if (!archive.IsLoading()) return;
    // Each value is replaced on its own, so a sound width survives beside a damaged height.
    const CV3Measure usual;
    if (measure.unitsPerInchX <= 0) measure.unitsPerInchX = usual.unitsPerInchX;
    if (measure.unitsPerInchY <= 0) measure.unitsPerInchY = usual.unitsPerInchY;
    if (measure.width <= 0) measure.width = usual.width;
    if (measure.height <= 0) measure.height = usual.height;
    measure.page = withinReach(measure.page);
}

void exchangeSetup(CV3Archive& archive, CV3PageSetup& setup, uint32_t version) {
    // The older sizes cut the struct short: 88 bytes end just before `originX`, 104 just behind
    // `originY`. Fields beyond the end keep the values they had.
    const size_t size = version >= 4 ? sizeof setup : version == 3 ? 104 : 88;
    if (!archive.Block(&setup, size) || !archive.IsLoading()) return;
    setup.unused = 0;
    if (setup.unit < 1 || setup.unit > 5) setup.unit = 1;
    for (double* length : {&setup.width, &setup.height, &setup.left, &setup.right, &setup.top, &setup.bottom,
                           &setup.originX, &setup.originY})
        *length = soundInches(*length);
}
} // namespace

// The test for finite values is needed because clamp would let NaN through.
double soundInches(double inches) { return std::isfinite(inches) ? std::clamp(inches, -longestPage, longestPage) : 0; }

// The order of the calls is the layout of the file, so a new field can only go at the end, behind
// a check of the version.
void CV3DocumentSettings::ExchangeSwitches(CV3Archive& archive, uint32_t version) {
    archive.Flag(savesPreview);
    archive.Flag(printsVisibleOnly);
    archive.Flag(snapsToObjects);
    archive.Flag(snaps);
    archive.Value(snapDistance);
    archive.Flag(showsGrid);
    archive.Flag(snapsToGrid);
    archive.Values(gridX, gridY);
    archive.Flag(snapsToGuides);
    // When only the selection is saved, 1 is written in place of the kept value, and the member
    // itself stays unchanged.
    uint32_t word = archive.context.selectedOnly ? 1 : reserved;
    archive.Value(word);
    if (archive.IsLoading()) reserved = word;
    exchangeLayerName(archive, layer);
    if (version >= 1) archive.Places(rulerOrigin);
    if (version >= 2) archive.Unused();
    if (version >= 5) archive.Flag(display);
    if (version < 7) return;
    archive.Unused();
    archive.Flag(hasArea);
    archive.Value(areaPage);
    area.Exchange(archive);
}

void CV3DocumentSettings::ExchangePaper(CV3Archive& archive, uint32_t version) {
    archive.Record(paper);
    exchangeMeasure(archive, measure, version);
    exchangeSetup(archive, page, version);
    // Inches from the file are replaced by ones computed from the ruler origin. Version 0 has no
    // origin and gets the page's corner.
    if (archive.IsLoading()) SetRulerOrigin(version == 0 ? POINT{measure.page.left, measure.page.top} : rulerOrigin);
}

void CV3DocumentSettings::LayOutPage(Area area) {
    const double across = page.isLandscape ? page.height : page.width,
                 down = page.isLandscape ? page.width : page.height;
    const LONG width = cut(across * unitsPerInch), height = cut(down * unitsPerInch);
    // A page of 200 inches needs 5080000 units and doesn't fit into a width of 4242640, so the
    // area becomes 42426400 wide and the left edge 18673200. The area grows only once, in both
    // directions.
    if (area == Area::mayGrow && (width > measure.width || height > measure.height)) {
        measure.width *= 10;
        measure.height *= 10;
    }
    const LONG left = (measure.width - width) / 2, top = (measure.height - height) / 2;
    measure.page = {left, top, left + width, top + height};
}

void CV3DocumentSettings::SetRulerOrigin(POINT origin) {
    rulerOrigin = origin;
    // Converted to double before the subtraction, so that places far apart can't overflow. An
    // origin 25400 units right of the corner gives 1.
    page.originX = (double(origin.x) - measure.page.left) / unitsPerInch;
    page.originY = (double(origin.y) - measure.page.top) / unitsPerInch;
}

// The reverse of SetRulerOrigin: the inches are given and the place is derived from them.
void CV3DocumentSettings::SetRulerOffset(double inchesX, double inchesY) {
    page.originX = inchesX;
    page.originY = inchesY;
    rulerOrigin = {cut(measure.page.left + inchesX * unitsPerInch), cut(measure.page.top + inchesY * unitsPerInch)};
}
