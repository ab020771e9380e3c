/*
 * Writes a PDF file from the operations of a metafile. `mode` follows the structure from open()
 * through pictures to the end, and rows() ties operations to modes. beginBody() finds the page's
 * scale and reserves its objects; drawing is gathered in `content`, which endPicture() writes
 * before the page object that refers to it. endMetafile() completes the tree and adds the catalog.
 * Object numbers are reserved early, so that objects can refer to others that are written later.
 */
#include "graphic_filters/export/pdfexport/pdf_driver.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "graphic_filters/export/pdfexport/packing.h"
#include "graphic_filters/geometry/text_layout.h"

namespace {
enum EscapeCode { AskSupport = 0, BackgroundStyle = -45, FillRule = -47 };
enum RegionEscape { EscapeBeginRegion = -32757, EscapeEndRegion, EscapeSwitchRegion };
constexpr double unitsPerInch = 72;

RealBox boxOf(const Corners& corners) { return boxOf(Points{corners.first, corners.last}); }
} // namespace

std::span<const VectorDriver::Row> PdfDriver::rows() const {
    using enum Element;
    // Modes are bits, so one row can name several in which its handler applies.
    constexpr int pictures = InMetafile | AfterPicture;
    constexpr int inside = InMetafile | PictureHeader | PictureBody | AfterPicture | InFigure | CollectingText;
    static constexpr Row table[] = {
        {Polygon, Drawing, handledBy<&PdfDriver::polygon>},
        {Polyline, Drawing, handledBy<&PdfDriver::line>},
        {Primitive, Drawing, handledBy<&PdfDriver::primitive>},
        {BeginFigure, PictureBody, handledBy<&PdfDriver::beginFigure>},
        {EndFigure, InFigure, handledBy<&PdfDriver::endFigure>},
        {NewRegion, InFigure | InRegion, handledBy<&PdfDriver::newRegion>},
        {Rectangle, Drawing, handledBy<&PdfDriver::rectangle>},
        {DisjointPolyline, Drawing, handledBy<&PdfDriver::pairs>},
        {Polymarker, PictureBody | InRegion, handledBy<&PdfDriver::markers>},
        {PolygonSet, Drawing, handledBy<&PdfDriver::polygonSet>},
        {CellArray, PictureBody, handledBy<&PdfDriver::pictureCells>},
        {BeginProtectionRegion, Always, handledBy<&PdfDriver::beginRegion>},
        {EndProtectionRegion, Always, handledBy<&PdfDriver::endRegion>},
        {RegionIndicator, Drawing, handledBy<&PdfDriver::switchRegion>},
        {BeginMetafile, Opened, handledBy<&PdfDriver::beginMetafile>},
        {EndMetafile, inside, handledBy<&PdfDriver::endMetafile>},
        {BeginPicture, pictures, handledBy<&PdfDriver::beginPicture>},
        {BeginPictureBody, PictureHeader, handledBy<&PdfDriver::beginBody>},
        {EndPicture, PictureBody, handledBy<&PdfDriver::endPicture>},
        {VdcExtent, PictureHeader, handledBy<&PdfDriver::takeExtent>},
        {ViewportMode, PictureHeader, handledBy<&PdfDriver::takeUnit>},
        {BackgroundColor, PictureHeader, handledBy<&PdfDriver::takeBackground>},
        {ColorTable, PictureBody | InRegion, handledBy<&PdfDriver::takeColors>},
        {Escape, Always, handledBy<&PdfDriver::escape>},
        {ViewportInquiry, inside, handledBy<&PdfDriver::tellExtent>},
        {PageWindowInquiry, inside, handledBy<&PdfDriver::tellPage>},
        {BackgroundInquiry, PictureHeader | PictureBody | InFigure | CollectingText,
         handledBy<&PdfDriver::tellBackground>},
        {FontMetricsInquiry, PictureBody | InRegion, handledBy<&PdfDriver::tellFont>},
        {TextExtentInquiry, PictureBody | InRegion, handledBy<&PdfDriver::tellTextBox>},
    };
    return table;
}

int PdfDriver::open(const OpenRecord& record) {
    settings = settingsOf<PdfSettings>(record.profile);
    // The file must exist first, as the tree and the pictures are built on it.
    file.emplace(record.output);
    tree.emplace(*file);
    pictures.emplace(*file, settings);
    fonts.setDriverFonts(fontsOf(record.profile));
    mode = Opened;
    return file->error();
}

int PdfDriver::close() {
    // The first recorded error wins. Without one, a metafile that never reached its proper end
    // gives badPage.
    if (errors().first().code) return errors().first().code;
    return isComplete ? file->error() : int(badPage);
}

void PdfDriver::beginMetafile(const Operation&) {
    file->begin();
    mode = InMetafile;
}

void PdfDriver::endMetafile(const Operation&) {
    // Only a finished picture leaves this mode. Otherwise isComplete stays false, and the catalog,
    // which beginBody() reserves, may have no number yet.
    const bool hasPages = mode == AfterPicture;
    mode = Opened;
    if (!hasPages) return;
    // The tree must be finished before the catalog is written, since only then is the root known.
    const int root = tree->finish();
    file->open(catalog);
    file->line("<<\r\n/Type /Catalog\r\n/Pages " + PdfFile::reference(root) + "\r\n>>");
    file->close();
    file->open(information);
    file->line("<<\r\n/Producer (Quillon Export PDF filter)\r\n>>");
    file->close();
    file->finish(catalog, information);
    isComplete = true;
    if (file->error()) fail(file->error());
}

void PdfDriver::beginPicture(const Operation&) {
    forgetLooks();
    mode = PictureHeader;
}

// Pages are at most 45 inches long; otherwise, their short side has at least one inch.
void PdfDriver::findScale() {
    constexpr double millimetersPerInch = 25.4, usualInches = 10, longest = 45 * unitsPerInch, shortest = unitsPerInch;
    const RealBox box = boxOf(extent);
    // Without a metric unit, the longer side becomes 10 inches: an extent of 20000 by 10000 has
    // 2000 units per inch, a scale of 0.036 and a page of 720 by 360 points. With units of 0.01
    // mm, the resolution is 2540.
    double resolution = std::max(box.width(), box.height()) / usualInches;
    if (unit.mode == 1 && unit.millimeters > 0) resolution = millimetersPerInch / unit.millimeters;
    constexpr double nearly = 1e-6; // for whole numbers that are the result of a division
    if (resolution >= 1) resolution = std::floor(resolution + nearly);
    scale = resolution > 0 ? unitsPerInch / resolution : 1;
    // Each edge is truncated separately because endPicture() does the same for the /MediaBox.
    const double width = std::abs(std::trunc(box.lower.x * scale) - std::trunc(box.upper.x * scale)),
                 height = std::abs(std::trunc(box.lower.y * scale) - std::trunc(box.upper.y * scale));
    if (std::max(width, height) > longest)
        scale *= longest / std::max(width, height);
    else if (std::min(width, height) < shortest)
        scale *= shortest / std::max(std::min(width, height), 1.0);
}

void PdfDriver::beginBody(const Operation&) {
    const RealBox box = boxOf(extent);
    transform = ontoPage(extent, {box.lower, box.upper});
    // Must come before paintBackground(), which uses the scale.
    findScale();
    regions.clear();
    clips.clear();
    // Reserved once, with the first page, and shared by the whole file.
    if (!catalog) {
        catalog = file->reserve();
        information = file->reserve();
    }
    page = tree->addPage();
    beginContent();
    // This state stays open for the whole page, until restoreAll() in endPicture().
    content.save();
    // The exchange makes a background request count for one picture only, even if the settings
    // suppress it.
    if (std::exchange(hasBackground, false) && settings.hasBackground) paintBackground();
    mode = PictureBody;
}

void PdfDriver::paintBackground() {
    const RealBox box = boxOf(extent);
    const auto whole = [this](double value) { return int(value * scale); };
    const int x = whole(box.lower.x), y = whole(box.lower.y), width = whole(box.upper.x) - x,
              height = whole(box.upper.y) - y;
    constexpr int beyond = 100;
    content.save();
    // Limits painting to the page. PDF can't widen a clipping path again except by restoring the
    // state, hence the save() and restore() around it.
    content.line(fmt::format("{} {} {} {} re\r\nW\r\nn", x, y, width, height));
    setColor({ColorValue::Index, {0}}, false);
    content.line(fmt::format("{} {} {} {} re\r\nf", x - beyond, y - beyond, width + beyond, height + beyond));
    content.restore();
}

void PdfDriver::beginContent() {
    contents.push_back(file->reserve());
    // The length is known only after encoding, so it gets its own object, which closeStream()
    // receives.
    contentLength = file->reserve();
}

void PdfDriver::endContent() {
    file->open(contents.back());
    Packing packing = contentPacking(settings);
    file->line("<<\r\n/Length " + PdfFile::reference(contentLength) + "\r\n" + packing.filter + ">>");
    file->openStream(std::move(packing.encoder));
    // Takes the text but not the depth of saved states, which therefore carries over into a
    // further stream of the page.
    file->write(content.take());
    file->closeStream(contentLength);
}

void PdfDriver::endPicture(const Operation&) {
    if (pictures->isOpen()) endPictureObject();
    // Balances "q" and "Q" before the content is taken; later operators would miss the stream.
    content.restoreAll();
    endContent();
    // This has to happen before the page's object is opened, as PDF objects can't nest.
    pageFonts.write(*file);
    const RealBox box = boxOf(extent);
    const auto whole = [this](double value) { return int(value * scale); };
    const std::string images = pictures->endPage();
    // The parent is still the node that got this page in beginBody(), because only the next
    // addPage() or finish() lifts it.
    file->open(page);
    file->line(fmt::format("<<\r\n/Type /Page\r\n/Parent {}\r\n/MediaBox [ {} {} {} {} ]\r\n/Resources\r\n<<\r\n"
                           "/ProcSet [/PDF /Text /ImageB /ImageC /ImageI]",
                           PdfFile::reference(tree->parent()), whole(box.lower.x), whole(box.lower.y),
                           whole(box.upper.x), whole(box.upper.y)));
    file->write(images);
    file->write(pageFonts.endPage(!images.empty()));
    file->line(">>");
    if (contents.size() == 1) {
        file->line("/Contents " + PdfFile::reference(contents[0]));
    } else {
        // Readers join the streams in this order, so it must be the order in which they were
        // begun.
        file->line("/Contents [");
        for (int each : contents)
            file->line(PdfFile::reference(each));
        file->line("]");
    }
    file->line(">>");
    file->close();
    contents.clear();
    mode = AfterPicture;
    if (file->error()) fail(file->error());
}

void PdfDriver::escape(const Operation& operation) {
    const auto* numbers = std::get_if<Numbers>(&operation.payload);
    if (!numbers || numbers->empty()) return;
    // Parameters that are absent count as 0.
    const auto number = [&](size_t index) { return index < numbers->size() ? (*numbers)[index] : 0; };
    constexpr size_t backgroundStyle = 15;
    switch (number(0)) {
    case AskSupport: return tellSupport(number(1), number(2));
    case FillRule: fillsWinding = number(1) != 0; return;
    // Requests add up until beginBody() clears them, so a later escape with another style doesn't
    // withdraw one.
    case BackgroundStyle: hasBackground |= number(backgroundStyle) == 6; return;
    // The region escapes become the corresponding elements and share their handlers.
    case EscapeBeginRegion: return beginRegion({Element::BeginProtectionRegion, number(1)});
    case EscapeEndRegion: return endRegion({Element::EndProtectionRegion});
    case EscapeSwitchRegion: return switchRegion({Element::RegionIndicator, RegionSwitch{number(1), number(2)}});
    default: return;
    }
}

// Answers with 2 if the operation is supported, 1 if it is approximated, and 0 if it is ignored.
void PdfDriver::tellSupport(int element, int identifier) {
    constexpr int escapes[] = {0, -3, -6, -10, -17, -36, -41, -45, -47, -32757, -32756, -32755, -32754};
    const bool isKnownEscape = std::ranges::find(escapes, identifier) != std::end(escapes);
    const bool isPicture = identifier == Shape::BeginBands || identifier == Shape::EndBands;
    const bool isShape = identifier >= Shape::RoundRectangle && identifier <= Shape::Spline;
    int answer = supports(Element(element)) ? 2 : 0;
    // The table of rows knows only whole elements, so the answers for escapes and primitives
    // depend on the identifier instead. Bands count as supported, the shapes from RoundRectangle
    // to Spline as approximated.
    if (Element(element) == Element::Escape) answer = isKnownEscape ? 2 : 0;
    if (Element(element) == Element::Primitive) answer = isPicture ? 2 : isShape ? 1 : 0;
    reply = answer;
}

void PdfDriver::tellPage(const Operation&) {
    const RealBox box = boxOf(extent);
    // The answer is in the units of the extent, without the scale of the page.
    reply = Points{{box.lower.x, box.upper.y}, {box.upper.x, box.lower.y}};
}

void PdfDriver::tellFont(const Operation&) {
    // Laying out a single blank is enough to get the metrics of the current font.
    const TextRun blank{{.text = " "}, attributes.text};
    const auto box = layOutText({&blank, 1}, attributes.text, fonts);
    if (!box) {
        fail(driverFile);
        return;
    }
    const RunMetrics& m = box->runs[0];
    Numbers numbers;
    // The receiver can tell these eleven numbers apart only by their order, so the zeros must keep
    // their places. Depths below the baseline are negated.
    for (double value : {m.ascent, m.capitals, m.halfAscent, 0.0, m.leading, 0.0, -m.descent, -m.descent, m.widest,
                         m.height, m.average})
        numbers.push_back(int(std::lround(value)));
    reply = std::move(numbers);
}

void PdfDriver::tellTextBox(const Operation& operation) {
    const auto* piece = std::get_if<TextPiece>(&operation.payload);
    // Without a text, an empty one is measured.
    const TextRun run{piece ? *piece : TextPiece{}, attributes.text};
    const auto box = layOutText({&run, 1}, attributes.text, fonts);
    if (!box) {
        fail(driverFile);
        return;
    }
    // The end point of the text comes first, then the corners of its box.
    Points points{box->end};
    points.insert(points.end(), box->corners.begin(), box->corners.end());
    reply = std::move(points);
}
