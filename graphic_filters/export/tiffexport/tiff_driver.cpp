#include "graphic_filters/export/tiffexport/tiff_driver.h"

#include <algorithm>
#include <cmath>

#include "graphic_filters/driver_support/cell_picture.h"
#include "graphic_filters/export/tiffexport/bitmap_rows.h"
#include "graphic_filters/export/tiffexport/reduced_rows.h"
#include "graphic_filters/export/tiffexport/single_picture.h"
#include "graphic_filters/export/tiffexport/translated_operation.h"
#include "graphic_filters/framework/operation_painter.h"
#include "graphic_filters/geometry/point_lists.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
// Says how things shall look, but shows nothing.
bool isSetting(Element element) { return element >= Element::LineType && element < Element::PictureComment; }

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

int TiffDriver::close() { return written ? 0 : int(badPage); }

int TiffDriver::perform(const Operation& operation) {
    switch (operation.element) {
    case Element::FontList: fonts = operation; return 0;
    case Element::VdcExtent:
        if (const auto* points = std::get_if<Points>(&operation.payload); points && points->size() == 2)
            extent = {points->front(), points->back()};
        return 0;
    case Element::ViewportMode:
        if (const auto* wanted = std::get_if<ViewportUnit>(&operation.payload)) unit = *wanted;
        return 0;
    case Element::BeginPictureBody: isInside = true; return 0;
    case Element::EndPicture: return endPage();
    default: break;
    }
    if (isInside) operations.push_back(translated(operation, settings.colors));
    return 0;
}

SourceSize TiffDriver::sourceSize() const {
    constexpr double millimetersPerInch = 25.4;
    const double width = std::max(std::abs(extent.last.x - extent.first.x), 1e-3),
                 height = std::max(std::abs(extent.last.y - extent.first.y), 1e-3);
    if (unit.mode != 1 || !(unit.millimeters > 0)) return {width, height};
    const double perInch = std::round(millimetersPerInch / unit.millimeters);
    return {width / perInch, height / perInch, perInch, perInch};
}

OutputSize TiffDriver::sizeOf(const Cells& picture) const {
    SourceSize source = sourceSize();
    if (source.dotsPerInchX > 0) {
        source.dotsPerInchX = picture.columns / source.width;
        source.dotsPerInchY = picture.rows / source.height;
    }
    return outputSize(source, settings);
}

// Upright, and as large as the page. Photographs that change their size aren't meant: painting makes them smooth.
bool TiffDriver::isWholePicture(const Operation& operation) const {
    const auto* cells = std::get_if<Cells>(&operation.payload);
    constexpr int depths[] = {1, 2, 4, 8, 24};
    if (operation.element != Element::CellArray || !cells || cells->isMask || cells->columns < 1 || cells->rows < 1 ||
        std::ranges::find(depths, cells->bits) == std::end(depths) ||
        cells->data.size() / cellRowBytes(cells->columns, cells->bits) < size_t(cells->rows))
        return false;
    const double left = std::min(extent.first.x, extent.last.x), right = std::max(extent.first.x, extent.last.x),
                 low = std::min(extent.first.y, extent.last.y), high = std::max(extent.first.y, extent.last.y);
    const auto lies = [&](const RealPoint& corner, double x, double y) {
        constexpr double rounding = 1.5, half = 0.5; // of a unit, and of a pixel
        return std::abs(corner.x - x) <= std::max(rounding, half * (right - left) / cells->columns) &&
               std::abs(corner.y - y) <= std::max(rounding, half * (high - low) / cells->rows);
    };
    if (!lies(cells->first, left, high) || !lies(cells->rowEnd, right, high) || !lies(cells->last, right, low))
        return false;
    const OutputSize wanted = sizeOf(*cells);
    return cells->bits < 24 || (wanted.width == cells->columns && wanted.height == cells->rows);
}

TiffImage TiffDriver::imageOf(const OutputSize& wanted) const {
    return {wanted.width,    wanted.height,        wanted.dotsPerInchX, wanted.dotsPerInchY,
            settings.pixels, settings.compression, settings.partition};
}

// The only thing on the page, if it is a picture as large as the page.
Cells* TiffDriver::onlyPicture() {
    Cells* picture = nullptr;
    for (Operation& operation : operations) {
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
    const int error = picture ? writePicture(std::move(*picture)) : writeDrawing();
    operations.clear();
    return error;
}

int TiffDriver::writePicture(Cells picture) {
    std::vector<ColorValue> table(256);
    for (const Operation& operation : operations)
        if (const auto* colors = std::get_if<Colors>(&operation.payload))
            for (size_t i = 0; i < colors->colors.size() && size_t(colors->first) + i < table.size(); ++i)
                table[size_t(colors->first) + i] = colors->colors[i];
    const OutputSize size = sizeOf(picture);
    BitmapRows rows(std::move(picture), table);
    return write(rows, size);
}

int TiffDriver::writeDrawing() {
    return paint(sourceSize(), [this](HDC dc, SIZE size) {
        constexpr int perPixel = 16; // lines and curves need finer places than pixels
        SetMapMode(dc, MM_ANISOTROPIC);
        SetWindowExtEx(dc, size.cx * perPixel, size.cy * perPixel);
        SetViewportExtEx(dc, size.cx, size.cy);
        const Box box = boxOf(Points{extent.first, extent.last});
        const double scaleX = size.cx * perPixel / box.width(), scaleY = -size.cy * perPixel / box.height();
        OperationPainter painter(dc, {scaleX, scaleY, -box.lower.x * scaleX, -box.upper.y * scaleY});
        painter.perform(fonts);
        for (const Operation& operation : operations)
            painter.perform(operation);
    });
}

int TiffDriver::paint(const SourceSize& source, const PagePainting::Draw& draw) {
    const OutputSize size = outputSize(source, settings);
    if (!writer->hasRoomFor(imageOf(size))) return pictureTooLarge;
    // Steps are seen where pixels are large. With few colours, thin lines would become dots.
    constexpr int fine = 200;
    const bool isSmooth = layoutOf(settings.pixels).bits == 8 && size.dotsPerInchX < fine;
    PagePainting painting({size.width, size.height}, isSmooth ? PagePainting::Smooth : PagePainting::Sharp, draw);
    return painting.isOpen() ? write(painting, size) : int(driverMemory);
}

// Pages are drawn as they are: operations would only be a longer way. A single picture comes that way nevertheless,
// since its own pixels count, and so does what changes its colours.
int TiffDriver::takePages(std::span<const GraphicPage> pages, const PagePlayer& play) {
    pageCount = int(pages.size());
    for (const GraphicPage& page : pages) {
        const bool isPlayed = settings.colors != ColorTranslation::Normal || isSinglePicture(page);
        if (const int error = isPlayed ? play({&page, 1}) : writePage(page)) return error;
    }
    return 0;
}

int TiffDriver::writePage(const GraphicPage& page) {
    const double perInch = std::max(page.unitsPerInch, 1);
    const SourceSize source{std::max(page.box.width(), 1) / perInch, std::max(page.box.height(), 1) / perInch, perInch,
                            perInch};
    return paint(source, [&](HDC dc, SIZE size) {
        int heard = 0;
        EnumEnhMetaFile(dc, page.picture, {0, 0, size.cx, size.cy},
                        [&](HDC target, MetaHandles& handles, const MetaRecord& record) {
                            constexpr int oftenEnough = 64;
                            if (++heard % oftenEnough == 0 && !goesOn(0)) return false;
                            PlayMetaFileRecord(target, handles, record);
                            return true;
                        });
    });
}

bool TiffDriver::goesOn(double partOfPage) const {
    if (!session) return true;
    return session->progress(pageCount ? int((written + partOfPage) * 100 / pageCount) : HostSession::asBefore);
}

int TiffDriver::write(PixelRows& source, const OutputSize& wanted) {
    // Smaller pictures shrink first, and larger ones grow last: so their dots stay whole.
    const SIZE end{wanted.width, wanted.height}, start = source.size();
    PixelRows* rows = &source;
    std::optional<ScaledRows> shrunk, grown;
    if (end.cx < start.cx || end.cy < start.cy) rows = &shrunk.emplace(*rows, end);
    std::optional<ReducedRows> reduced;
    if (settings.pixels != PixelFormat::TrueColor) rows = &reduced.emplace(*rows, settings.pixels);
    if (!(rows->size() == end)) rows = &grown.emplace(*rows, end);

    TiffImage image = imageOf(wanted);
    if (reduced) image.colors = reduced->colors();
    if (const int error = writer->begin(image)) return error;
    const int bits = layoutOf(settings.pixels).bits;
    std::vector<uint8_t> packed(bits < 8 ? (size_t(end.cx) * size_t(bits) + 7) / 8 : 0);
    for (int y = 0; y < end.cy; ++y) {
        const uint8_t* row = rows->row(y);
        if (!packed.empty()) {
            pack(row, end.cx, bits, packed);
            row = packed.data();
        }
        if (const int error = writer->add(row)) return error;
        constexpr int oftenEnough = 256;
        if (y % oftenEnough == 0 && !goesOn(double(y) / end.cy)) return cancelledByUser;
    }
    ++written;
    return writer->end();
}
