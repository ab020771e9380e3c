/*
 * Turns the operations of a metafile into a PostScript document. A table links each element with
 * the modes in which it applies and with its handler, and the handlers append their text to
 * `body`. Meanwhile the hatches, gradients, fonts and the bounding box are collected; they belong
 * before the pages but are known only after them, so close() writes the frame's start first, then
 * the body and the frame's end. The calls run from open() through metafile, picture and picture
 * body, and back out to close(). A PostScript source in the metafile replaces the drawn pages.
 */
#include "graphic_filters/export/psexport/ps_driver.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "graphic_filters/export/psexport/gradients.h"
#include "platform/base/bytes.h"
#include "platform/base/path.h"

namespace {
constexpr double pointsPerInch = 72;
}

std::span<const VectorDriver::Row> PsDriver::rows() const {
    using enum Element;
    // The end of the metafile is accepted in the middle of a page too. endMetafile() then leaves
    // `isComplete` false and close() returns badPage.
    constexpr int inside = InMetafile | PictureHeader | PictureBody | AfterPicture | InFigure | CollectingText;
    constexpr auto area = handledBy<&PsDriver::area>, arc = handledBy<&PsDriver::arc>;
    // Static, because the returned span refers to it.
    static constexpr Row table[] = {
        {Polygon, Drawing, area},
        {Polyline, Drawing, handledBy<&PsDriver::line>},
        {Primitive, Drawing, handledBy<&PsDriver::primitive>},
        {BeginFigure, PictureBody, handledBy<&PsDriver::beginFigure>},
        {EndFigure, InFigure, handledBy<&PsDriver::endFigure>},
        {NewRegion, InFigure | InRegion, handledBy<&PsDriver::newRegion>},
        {DisjointPolyline, Drawing, handledBy<&PsDriver::pairs>},
        {Polymarker, PictureBody | InRegion, handledBy<&PsDriver::markers>},
        {PolygonSet, Drawing, area},
        {Rectangle, Drawing, handledBy<&PsDriver::rectangle>},
        {Circle, Drawing, area},
        {Ellipse, Drawing, area},
        {Arc3Point, Drawing, arc},
        {Arc3PointClose, Drawing, area},
        {ArcCenter, Drawing, arc},
        {ArcCenterClose, Drawing, area},
        {EllipticalArc, Drawing, arc},
        {EllipticalArcClose, Drawing, area},
        {CellArray, PictureBody, handledBy<&PsDriver::pictureCells>},
        {BeginProtectionRegion, Always, handledBy<&PsDriver::beginRegion>},
        {EndProtectionRegion, Always, handledBy<&PsDriver::endRegion>},
        {RegionIndicator, Drawing, handledBy<&PsDriver::switchRegion>},
        {BeginLayer, Always, handledBy<&PsDriver::beginLayer>},
        {EndLayer, Always, handledBy<&PsDriver::endLayer>},
        {LayerAttributes, Always, handledBy<&PsDriver::takeLayerAttributes>},
        {BeginMetafile, Opened, handledBy<&PsDriver::beginMetafile>},
        {EndMetafile, inside, handledBy<&PsDriver::endMetafile>},
        {BeginPicture, InMetafile | AfterPicture, handledBy<&PsDriver::beginPicture>},
        {BeginPictureBody, PictureHeader, handledBy<&PsDriver::beginBody>},
        {EndPicture, PictureBody, handledBy<&PsDriver::endPicture>},
        {VdcExtent, PictureHeader, handledBy<&PsDriver::takeExtent>},
        {ViewportMode, PictureHeader, handledBy<&PsDriver::takeUnit>},
        {BackgroundColor, PictureHeader, handledBy<&PsDriver::takeBackground>},
        {ColorTable, PictureBody | InRegion, handledBy<&PsDriver::takeColors>},
        {AuxiliaryColor, PictureBody | InRegion, handledBy<&PsDriver::takeAuxiliary>},
        {Transparency, PictureBody | InRegion, handledBy<&PsDriver::takeTransparency>},
        {PatternTable, Drawing, handledBy<&PsDriver::takePattern>},
        {LineTypeDefinition, PictureHeader | Drawing, handledBy<&PsDriver::takeDashes>},
        {BeginSource, Always, handledBy<&PsDriver::beginSource>},
        {SourceData, Always, handledBy<&PsDriver::takeSource>},
    };
    return table;
}

// The answer depends on the settings, so it is valid after open(), which may also lower the
// version.
DeviceAbilities PsDriver::abilities() const {
    return {
        .gradients = settings.illustratorVersion >= earliestGradients, .dashes = true, .paper = settings.hasBackground};
}

int PsDriver::open(const OpenRecord& record) {
    const std::string driver = record.profile.text("Driver", "psexport.1");
    constexpr int deviceClasses = 4;
    // The name has to carry a version from 1 to 4: "psexport.1" is accepted, "psexport" is
    // refused.
    if (const int device = versionsIn(driver).first; device < 1 || device > deviceClasses) return noDriver;
    settings = settingsOf<PsSettings>(record.profile);
    // Any version of Illustrator is lowered to 3, but 0 stays, as it stands for plain PostScript.
    // This must come before `pictures` gets the settings.
    if (settings.hidesIllustrator && settings.illustratorVersion) settings.illustratorVersion = 3;
    output = &record.output;
    title = path::fileName(record.name); // without the folders, which are private
    isPaged = path::hasExtension(record.name, ".ps");
    pictures.emplace(body, settings, record.name);
    fonts.setDriverFonts(fontsOf(record.profile));
    // A profile without a list of fonts falls back to the installed ones.
    if (record.profile.fonts().empty()) fonts.nameInstalledFonts();
    mode = Opened;
    return body.open();
}

// Errors of the run and incomplete documents return before anything is written to `output`.
int PsDriver::close() {
    if (errors().first().code) return errors().first().code;
    // This has to precede the test of `isComplete`: beginSource() sets the mode to Opened, in
    // which the end of the metafile has no row, so such a document isn't marked complete.
    if (isSource) return body.copyTo(*output);
    if (!isComplete) return badPage;
    DocumentFrame frame{.needs = {settings.illustratorVersion, !hatches.empty()},
                        .pages = isPaged ? pages : 0,
                        .title = title,
                        .box = documentBox,
                        .colors = settings.colors,
                        .fonts = {},
                        .letters = settings.illustratorVersion ? "" : letterOutlines(),
                        .definitions = definitions()};
    for (const DriverFont& font : fonts.driverFonts())
        frame.fonts.push_back(postScriptName(font));
    const auto start = frame.start();
    if (!start) return noSiblingFilter;
    output->write(*start);
    if (const int error = body.copyTo(*output)) return error;
    if (const int error = output->write(frame.end())) return error;
    // Reached only after everything has been written. The earlier returns skip it, so a failed run
    // leaves no picture files.
    pictures->keepFiles();
    return 0;
}

std::string PsDriver::definitions() const {
    std::string text;
    // The index must be the position in the list, since the body already refers to the hatches by
    // it.
    for (size_t i = 0; i < hatches.size(); ++i)
        text += hatchDefinition(hatches[i], i, settings.illustratorVersion);
    if (!gradients.empty()) text += fmt::format("{} Bn\r\n", gradients.size());
    for (size_t i = 0; i < gradients.size(); ++i)
        text += gradientDefinition(gradients[i], i);
    return text;
}

void PsDriver::endMetafile(const Operation&) {
    // True only if the last picture was ended properly.
    isComplete = mode == AfterPicture;
    mode = Opened;
}

void PsDriver::beginPicture(const Operation&) {
    // Only ".ps" files may have several pages; the second picture of any other file fails before
    // the state changes.
    if (pages > 0 && !isPaged) {
        fail(onePageOnly);
        return;
    }
    forgetLooks();
    indexed.fill(RGB(255, 255, 255));
    isTransparent = true;
    auxiliary.reset();
    // Each page states its attributes anew and relies on none from the page before.
    written = {};
    mode = PictureHeader;
}

// If the picture has no size or exceeds any paper, its longer side gets five inches.
void PsDriver::findPage() {
    constexpr double millimetersPerInch = 25.4, usualLength = 5 * pointsPerInch, longest = 32767 / 4.0;
    const RealBox box = boxOf(Points{extent.first, extent.last});
    // The factor is points per unit. Units of 25.4 / 720 mm give 0.1, so 1000 units become 100
    // points.
    double scale = unit.mode == 1 ? unit.millimeters / millimetersPerInch * pointsPerInch : 0;
    const double length = std::max(box.width(), box.height());
    // The negated comparison also catches a factor that isn't a number. An extent of 1000 x 500
    // without a size gets 360 / 1000 = 0.36 and thus 360 x 180 points; an empty one gets 1, which
    // avoids a division by zero.
    if (!(scale > 0) || length * scale > longest) scale = length > 0 ? usualLength / length : 1;
    page = {{0, 0}, {box.width() * scale, box.height() * scale}};
    // If the extent runs from 1000 to 0, the corners are swapped likewise, so that the smaller
    // coordinate still goes with the left or lower edge.
    const bool isFlipped[] = {extent.first.x > extent.last.x, extent.first.y > extent.last.y};
    Corners corners{page.lower, page.upper};
    if (isFlipped[0]) std::swap(corners.first.x, corners.last.x);
    if (isFlipped[1]) std::swap(corners.first.y, corners.last.y);
    transform = ontoPage(extent, corners);
}

void PsDriver::beginBody(const Operation&) {
    // Everything below needs the page's size: the bounding box, the paper and the background.
    findPage();
    documentBox.add(page.lower);
    documentBox.add(page.upper);
    ++pages;
    regions.clear();
    clips.clear();
    layers.clear();
    openLayers = 0;
    // An EPS file must not set up the device, so only real pages choose their paper. The size is
    // rounded up, so 100.2 points get a paper of 101.
    if (isPaged)
        body.add(fmt::format("%%Page: {0} {0}\r\n%%BeginPageSetup\r\n1 dict dup /PageSize [{1:.0f} {2:.0f}] put "
                             "setpagedevice\r\n%%EndPageSetup\r\n",
                             pages, std::ceil(page.upper.x), std::ceil(page.upper.y)));
    if (hasBackground && settings.hasBackground) paintBackground();
    mode = PictureBody;
}

void PsDriver::paintBackground() {
    // The first corner is repeated to close the outline.
    const Points around{page.lower, {page.upper.x, page.lower.y}, page.upper, {page.lower.x, page.upper.y}, page.lower};
    body.line("u");
    body.line(colorLine({ColorValue::Index, {0}}, ColorUse::Area));
    body.line(colorLine({ColorValue::Index, {0}}, ColorUse::Line));
    layLine(around);
    body.line("F\r\nU");
}

// Closes what is still open from the inside out: clips, layers left open by the metafile, then the
// dictionary of the pictures. The loop relies on endLayer() to count `openLayers` down.
void PsDriver::endPicture(const Operation&) {
    leaveClips();
    clips.clear();
    while (openLayers > 0)
        endLayer({Element::EndLayer});
    if (pictures->takeDictionary()) body.line("end\r\n");
    body.add(pageEnd());
    mode = AfterPicture;
    // The body keeps its write errors, so one test here covers the lines that were written without
    // one.
    if (body.error()) fail(body.error());
}

// If the picture was made from a PostScript file, that replaces everything else.
void PsDriver::beginSource(const Operation& operation) {
    const int* kind = std::get_if<int>(&operation.payload);
    if (!kind || *kind != SourceKind::PostScript || isSource) return;
    isSource = true;
    // Drops the pages drawn so far. In the mode set below, the rows for shapes don't apply, so
    // later shapes add nothing either.
    body.clear();
    mode = Opened;
}

void PsDriver::takeSource(const Operation& operation) {
    const auto* data = std::get_if<Bytes>(&operation.payload);
    if (!isSource || !data) return;
    // The bytes are added unchanged, without line ends of our own.
    body.add(asText(*data));
    if (body.error()) fail(body.error());
}

void PsDriver::pictureCells(const Operation& operation) {
    const auto* cells = std::get_if<Cells>(&operation.payload);
    if (!cells || cells->columns < 1 || cells->rows < 1) return;
    Cells placed = *cells;
    // Three corners are enough to place a turned or slanted picture.
    for (RealPoint* corner : {&placed.first, &placed.last, &placed.rowEnd})
        *corner = onPage(*corner);
    // An error here can also mean that the version has no pictures, as with version 3.
    if (const int error = pictures->add(placed, {palette, rgb(fillColor())})) fail(error);
    if (body.error()) fail(body.error());
}

void PsDriver::beginBands(const Shape& shape) {
    // Without three corners or outside the page's body, the announcement is ignored.
    if (shape.points.size() != 3 || mode != PictureBody) return;
    pictures->beginBands({.first = onPage(shape.points[0]),
                          .last = onPage(shape.points[1]),
                          .rowEnd = onPage(shape.points[2]),
                          .columns = shape.columns,
                          .rows = shape.rows,
                          .bits = shape.bits,
                          .isMask = shape.isMask});
}
