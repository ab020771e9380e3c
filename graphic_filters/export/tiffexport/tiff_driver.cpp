/*
 * Turns pages into the images of a TIFF file. Pages arrive in two ways: as operations, which
 * perform() collects from the beginning of a body to its end, or as metafiles in takePages(). A
 * page is then either a picture whose pixels are used directly or a drawing that PagePainting
 * renders in bands. Both become a source of rows for write(), which adds filters for colours and
 * size and feeds the writer. open() must come first, since it creates the writer. `isWanted`
 * connects the host's answer with the threads that draw.
 */
#include "graphic_filters/export/tiffexport/tiff_driver.h"

#include <algorithm>
#include <cmath>

#include "graphic_filters/driver_support/cell_picture.h"
#include "graphic_filters/export/tiffexport/bitmap_rows.h"
#include "graphic_filters/export/tiffexport/reduced_rows.h"
#include "graphic_filters/export/tiffexport/single_picture.h"
#include "graphic_filters/export/tiffexport/translated_rows.h"
#include "graphic_filters/framework/operation_painter.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
// True for operations that set attributes and draw nothing.
bool isSetting(Element element) { return element >= Element::LineType && element < Element::PictureComment; }

// Puts the first pixel into the highest bits: with 4 bits, the indices 3 and 10 become the byte
// 0x3A. The row keeps its size but must be cleared first, because the bits are only added. Each
// index must fit into `bits`.
void pack(const uint8_t* indices, int count, int bits, std::vector<uint8_t>& row) {
    row.assign(row.size(), 0);
    const int perByte = 8 / bits;
    for (int x = 0; x < count; ++x)
        row[size_t(x / perByte)] |= uint8_t(indices[x] << (8 - bits * (x % perByte + 1)));
}
} // namespace

int TiffDriver::open(const OpenRecord& record) {
    settings = settingsOf<TiffSettings>(record.profile);
    session = record.session;
    writer.emplace(record.output);
    return 0;
}

// A file without a single page counts as a failure.
int TiffDriver::close() { return written ? 0 : int(badPage); }

int TiffDriver::perform(const Operation& operation) {
    switch (operation.element) {
    // Kept apart from the operations, which are cleared after each page; writeDrawing() performs
    // the fonts again for every drawing.
    case Element::FontList: fonts = operation; return 0;
    case Element::VdcExtent:
        // Anything but two corners with a real area leaves the former extent in place, so that
        // later divisions by its width and height are possible.
        if (const auto* points = std::get_if<Points>(&operation.payload); points && points->size() == 2) {
            const RealBox box = boxOf(*points);
            if (box.width() > 0 && box.height() > 0) extent = box;
        }
        return 0;
    case Element::ViewportMode:
        if (const auto* wanted = std::get_if<ViewportUnit>(&operation.payload)) unit = *wanted;
        return 0;
    case Element::BeginPictureBody: isInside = true; return 0;
    case Element::EndPicture: return endPage();
    default: break;
    }
    // What comes outside a body is dropped, apart from the elements handled above.
    if (isInside) operations.push_back(operation);
    return 0;
}

// Drawings have a size, but no pixels. With ResolutionMode::Source, they get the resolution of the settings.
SourceSize TiffDriver::drawingSize(double width, double height) const {
    return {width, height, double(std::max(settings.dotsPerInchX, 1)), double(std::max(settings.dotsPerInchY, 1))};
}

SourceSize TiffDriver::sourceSize() const {
    constexpr double millimetersPerInch = 25.4;
    // Without a usable unit, the extent gives only the proportions and the resolution stays unset.
    // Otherwise 0.0254 mm per unit means 1000 units per inch, and an extent of 5300 units is 5.3
    // inches wide.
    if (unit.mode != 1 || !(unit.millimeters > 0)) return {extent.width(), extent.height()};
    const double perInch = std::max(std::round(millimetersPerInch / unit.millimeters), 1.0);
    return drawingSize(extent.width() / perInch, extent.height() / perInch);
}

OutputSize TiffDriver::sizeOf(const Cells& picture) const {
    SourceSize source = sourceSize();
    // A picture brings its own resolution, which replaces that of the settings: 530 columns on 5.3
    // inches are 100 dpi.
    if (source.dotsPerInchX > 0) {
        source.dotsPerInchX = picture.columns / source.width;
        source.dotsPerInchY = picture.rows / source.height;
    }
    return outputSize(source, settings);
}

// True for an upright picture that covers the whole page.
bool TiffDriver::isWholePicture(const Operation& operation) const {
    const auto* cells = std::get_if<Cells>(&operation.payload);
    constexpr int depths[] = {1, 2, 4, 8, 24};
    // The tests for columns and bits come before the division, which needs a row length above
    // zero. Data too short for the rows rules the picture out here, before its pixels are read.
    if (operation.element != Element::CellArray || !cells || cells->isMask || cells->columns < 1 || cells->rows < 1 ||
        std::ranges::find(depths, cells->bits) == std::end(depths) ||
        cells->data.size() / cellRowBytes(cells->columns, cells->bits) < size_t(cells->rows))
        return false;
    const auto lies = [&](const RealPoint& corner, double x, double y) {
        // With 530 columns across 5300 units, a corner may be half a pixel or 5 units off. For
        // finer pictures the limit stays at 1.5 units.
        constexpr double rounding = 1.5, half = 0.5; // tolerances, in units and in pixels
        return std::abs(corner.x - x) <= std::max(rounding, half * extent.width() / cells->columns) &&
               std::abs(corner.y - y) <= std::max(rounding, half * extent.height() / cells->rows);
    };
    const auto& [low, high] = extent;
    // The first row must lie along the upper edge, from left to right. Turned or mirrored pictures
    // fail here and are drawn instead.
    return lies(cells->first, low.x, high.y) && lies(cells->rowEnd, high.x, high.y) && lies(cells->last, high.x, low.y);
}

// The palette isn't set here; write() adds it once the colours are reduced.
TiffImage TiffDriver::imageOf(const OutputSize& wanted) const {
    return {wanted.width,    wanted.height,        wanted.dotsPerInchX, wanted.dotsPerInchY,
            settings.pixels, settings.compression, settings.partition};
}

// Returns the picture if it is the only object on the page and covers it.
Cells* TiffDriver::onlyPicture() {
    Cells* picture = nullptr;
    for (Operation& operation : operations) {
        // Settings don't spoil a single picture, but a second object that draws does. The returned
        // pointer leads into `operations` and ends with them.
        if (isSetting(operation.element)) continue;
        if (picture || !isWholePicture(operation)) return nullptr;
        picture = std::get_if<Cells>(&operation.payload);
    }
    return picture;
}

int TiffDriver::endPage() {
    if (!isInside) return 0;
    isInside = false;
    Cells* picture = onlyPicture();
    // The pixels are moved out, not copied. The operations are cleared only afterwards, because
    // writePicture() still looks for colour tables in them and writeDrawing() performs them.
    const int error = picture ? writePicture(std::move(*picture)) : writeDrawing();
    operations.clear();
    return error;
}

int TiffDriver::writePicture(Cells picture) {
    // Collects the colour tables of the whole page; later entries replace earlier ones, and those
    // beyond index 255 are ignored.
    std::vector<ColorValue> table(256);
    for (const Operation& operation : operations)
        if (const auto* colors = std::get_if<Colors>(&operation.payload))
            for (size_t i = 0; i < colors->colors.size() && size_t(colors->first) + i < table.size(); ++i)
                table[size_t(colors->first) + i] = colors->colors[i];
    const OutputSize size = sizeOf(picture);
    // Size and depth must be taken before the picture is moved into the rows.
    const bool shrinks = size.width <= picture.columns && size.height <= picture.rows;
    const bool isPhotograph = picture.bits == 24;
    BitmapRows rows(std::move(picture), table);
    // Averaging needs at least one source pixel for each result pixel, so it is left out if either
    // direction grows. Pictures with a palette aren't averaged either; write() scales them by
    // repeating or omitting pixels.
    if (!isPhotograph || !shrinks) return write(rows, size);
    AveragedRows smooth(rows, {size.width, size.height});
    return write(smooth, size);
}

int TiffDriver::writeDrawing() {
    return paint(sourceSize(), [this](HDC dc, SIZE size) {
        constexpr int perPixel = 16; // lines and curves need subpixel positions
        // The extents below take effect only in a mode that allows them, so the mode is set first.
        SetMapMode(dc, MM_ANISOTROPIC);
        SetWindowExtEx(dc, size.cx * perPixel, size.cy * perPixel);
        SetViewportExtEx(dc, size.cx, size.cy);
        // The extent's y axis points up and the bitmap's down, hence the negative scale. The upper
        // edge lands on 0 and the lower one on size.cy * 16.
        const double scaleX = size.cx * perPixel / extent.width(), scaleY = -size.cy * perPixel / extent.height();
        OperationPainter painter(dc, {scaleX, scaleY, -extent.lower.x * scaleX, -extent.upper.y * scaleY});
        painter.perform(fonts);
        for (const Operation& operation : operations)
            painter.perform(operation);
    });
}

int TiffDriver::paint(const SourceSize& source, const PagePainting::Draw& draw) {
    const OutputSize size = outputSize(source, settings);
    // Asked before the painting is created, so that an impossible size costs neither memory nor
    // drawing.
    if (!writer->hasRoomFor(imageOf(size))) return pictureTooLarge;
    // Smooth edges are drawn only where pixels are large enough to be seen. With few colours, dithering would dissolve
    // thin lines; and if only greys are inverted, smoothed edges would keep the brightness of the former background.
    constexpr int fine = 200;
    const bool isSmooth = layoutOf(settings.pixels).bits == 8 && size.dotsPerInchX < fine &&
                          settings.colors != ColorTranslation::InverseGraysOnly;
    PagePainting painting({size.width, size.height}, int(size.dotsPerInchX),
                          isSmooth ? PagePainting::Smooth : PagePainting::Sharp, draw, [this] { goesOn(); });
    const int error = painting.isOpen() ? write(painting, size) : int(driverMemory);
    // Set while the painting still exists, so that threads playing a metafile for it stop at their
    // next record.
    if (error) isWanted = false;
    return error;
}

// Draws metafiles directly, which is faster than performing their operations. Only for single pictures the player is
// needed, because perform() then gets their original pixels.
int TiffDriver::takePages(std::span<const GraphicPage> pages, const PagePlayer& play) {
    pageCount = int(pages.size());
    for (const GraphicPage& page : pages) {
        // The first page that fails ends the export.
        if (const int error = isSinglePicture(page) ? play({&page, 1}) : writePage(page)) return error;
    }
    return 0;
}

int TiffDriver::writePage(const GraphicPage& page) {
    // The limits to 1 avoid a division by zero and give an empty box a size of one unit. A box of
    // 5080 units at 2540 per inch is 2 inches wide.
    const double perInch = std::max(page.unitsPerInch, 1);
    const auto inches = [&](int units) { return std::max(units, 1) / perInch; };
    return paint(drawingSize(inches(page.box.width()), inches(page.box.height())), [&](HDC dc, SIZE size) {
        EnumEnhMetaFile(dc, page.picture, {0, 0, size.cx, size.cy},
                        [&](HDC target, MetaHandles& handles, const MetaRecord& record) {
                            // Returning false ends the enumeration, so a cancelled export needn't
                            // wait for a long metafile.
                            if (!isWanted) return false;
                            PlayMetaFileRecord(target, handles, record);
                            return true;
                        });
    });
}

// Once the host has refused, the answer stays false, even if it would agree later. Without a
// session nobody can refuse.
bool TiffDriver::goesOn(int percent) {
    if (session && !session->progress(percent)) isWanted = false;
    return isWanted;
}

int TiffDriver::write(PixelRows& source, const OutputSize& wanted) {
    // Pictures are reduced before dithering and enlarged after it, so that the dots remain intact.
    const SIZE end{wanted.width, wanted.height}, start = source.size();
    // Each stage refers to the one before it, so the optionals must live until the last row is
    // read. Stages that aren't needed stay empty.
    PixelRows* rows = &source;
    std::optional<TranslatedRows> translated;
    if (settings.colors != ColorTranslation::Normal) rows = &translated.emplace(*rows, settings.colors);
    std::optional<ScaledRows> shrunk, grown;
    // If one direction shrinks, this step brings both to their final size: 100 x 10 becomes 50 x
    // 20 here, and nothing is left to enlarge.
    if (end.cx < start.cx || end.cy < start.cy) rows = &shrunk.emplace(*rows, end);
    std::optional<ReducedRows> reduced;
    if (settings.pixels != PixelFormat::TrueColor) rows = &reduced.emplace(*rows, settings.pixels);
    if (!(rows->size() == end)) rows = &grown.emplace(*rows, end);

    TiffImage image = imageOf(wanted);
    if (reduced) image.colors = reduced->colors();
    if (const int error = writer->begin(image)) return error;
    const int bits = layoutOf(settings.pixels).bits;
    std::vector<uint8_t> packed(bits < 8 ? (size_t(end.cx) * size_t(bits) + 7) / 8 : 0);
    for (int y = 0, count; y < end.cy; y += count) {
        const uint8_t* row = rows->row(y);
        // rowsFrom() refers to the row just read, so it follows row(). A painted band can go to
        // the writer in one call; packed rows go singly, since `packed` holds just one.
        count = packed.empty() ? rows->rowsFrom(y) : 1;
        if (!packed.empty()) {
            pack(row, end.cx, bits, packed);
            row = packed.data();
        }
        if (const int error = writer->add(row, count)) return error;
        constexpr int oftenEnough = 256;
        // Finished pages count fully and the current one by its rows: row 48 of 96 on the second
        // of two pages gives 75.
        const int percent = pageCount ? int((written + double(y) / end.cy) * 100 / pageCount) : HostSession::asBefore;
        // Row 0 is included, so even a small page asks the host once. Blocks of several rows ask
        // after each block.
        if ((y % oftenEnough == 0 || count > 1) && !goesOn(percent)) return cancelledByUser;
    }
    ++written;
    return writer->end();
}
