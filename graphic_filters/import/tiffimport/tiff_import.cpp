// Imports TIFF files: each directory becomes a page.
#include <cmath>

#include "graphic_filters/framework/exported_filter.h"
#include "graphic_filters/framework/import_format.h"
#include "graphic_filters/import/tiffimport/tiff_file_info.h"
#include "graphic_filters/import/tiffimport/tiff_pixels.h"
#include "platform/base/file.h"

const char FileDescription[] = "TIF Graphic Import Filter";
const char FilterDefinitions[] = "Tag Image File Format,0,.TIF";

namespace {
constexpr double millimetersPerInch = 25.4, millimetersPerCentimeter = 10;

// A unit is the height of a pixel. Pixels of faxes are wider than high.
struct PageShape {
    // Stays unchanged for a picture whose resolution has no unit; otherwise the constructor
    // replaces it.
    ViewportUnit unit{2, 0};
    double width = 0, height = 0;

    explicit PageShape(const TiffPicture& picture)
        : width(picture.width)
        , height(picture.height) {
        constexpr double usualResolution = 72;
        const double across = picture.xResolution > 0 ? picture.xResolution : usualResolution,
                     down = picture.yResolution > 0 ? picture.yResolution : usualResolution;
        // The height keeps one unit for a pixel row, so the width carries the whole correction. A
        // fax of 1728 pixels with 204 dots per inch across and 98 down becomes round(1728 * 98 /
        // 204) = 830 units wide. The minimum of 1 keeps a narrow picture from losing its extent.
        width = std::max(std::round(width * down / across), 1.0);
        const double length = picture.unit == TiffPicture::Centimeter ? millimetersPerCentimeter : millimetersPerInch;
        // The millimeters that one pixel row takes: 25.4 / 98, about 0.26, for 98 rows per inch.
        if (picture.unit != TiffPicture::None) unit = {1, length / down};
    }
};

// Empties `pixels`: its cells and colors are moved into the operations, so the corners must be set
// before that. Returns the first nonzero result and performs nothing after it.
int performPage(ImportRun& run, const TiffPicture& picture, TiffPixels& pixels, std::span<const Operation> source) {
    const PageShape shape(picture);
    Cells& cells = pixels.cells;
    // With a height of 100 and 60 decoded rows, the cells reach from 100 down to 40, and the rest
    // of the page stays empty.
    const double bottom = shape.height - cells.rows; // y goes upwards, and rows may be missing at the end
    cells.first = {0, shape.height};
    cells.rowEnd = {shape.width, shape.height};
    cells.last = {shape.width, bottom};
    std::vector<Operation> operations{{Element::BeginPicture, "PICTURE 1"},
                                      {Element::ViewportMode, shape.unit},
                                      {Element::VdcExtent, Points{{0, 0}, {shape.width, shape.height}}},
                                      {Element::BeginPictureBody}};
    operations.insert(operations.end(), source.begin(), source.end());
    operations.push_back({Element::ColorTable, std::move(pixels.colors)});
    operations.push_back({Element::CellArray, std::move(cells)});
    operations.push_back({Element::EndPicture});
    for (const Operation& operation : operations)
        if (const int result = run.perform(operation)) return result;
    return 0;
}

int importTiff(ImportRun& run) {
    const std::vector<uint8_t> bytes = run.readSource();
    if (bytes.empty()) return run.firstError();
    TiffFile file(bytes);
    if (file.error()) return run.report(file.error());
    const int count = int(file.count());
    std::vector<Operation> source;
    if (run.keepsSource())
        source = {{Element::BeginSource, SourceKind::Tiff}, {Element::SourceData, bytes}, {Element::EndSource}};
    for (int page = 1; file.hasNext(); ++page) {
        // Reading also moves the file on to the next directory, so it must happen before an
        // unwanted page is skipped.
        const auto picture = file.readNext();
        if (!run.wants(page)) continue;
        if (!picture) {
            // A damaged directory costs just its own page, but a cancellation ends the import.
            if (run.report(picture.error().code) == cancelledByUser) return cancelledByUser;
            continue;
        }
        TiffPixels pixels = readTiffPixels(*picture, bytes, [&](int rows, int all) {
            // In percent of the whole file: halfway through page 2 of 4 this is 100 / 4 + 50 / 4 =
            // 25 + 12 = 37.
            return run.progress((page - 1) * 100 / count + rows * 100 / all / count);
        });
        if (pixels.error == cancelledByUser) return cancelledByUser;
        if (pixels.error && run.report(pixels.error) == cancelledByUser) return cancelledByUser;
        // A picture with an error is still shown if it has at least one whole row.
        if (pixels.cells.rows < 1) continue;
        performPage(run, *picture, pixels, source);
        // The source file goes with the first page that is performed, and later pages get an empty
        // list.
        source.clear();
    }
    return run.firstError();
}
} // namespace

const ImportFormat importFormat{"tiffimport", importTiff};

int GetFileInfo(const FilterRequest& request, TiffFileInfo& out) {
    const auto work = [&]() -> int {
        const auto bytes = readFile(request.fileName);
        if (!bytes) return cannotOpen;
        const std::span<const uint8_t> all(*bytes);
        // The picture may begin later in the file, and its offsets count from there. A start
        // beyond the end is cut to the size and gives an empty span, because subspan must not
        // begin outside.
        TiffFile file(all.subspan(std::min<size_t>(request.start, all.size())));
        if (file.error()) return file.error();
        const auto picture = file.readNext();
        if (!picture) return picture.error().code;
        out = {picture->width, picture->height, int(std::ceil(picture->xResolution)),
               int(std::ceil(picture->yResolution)), picture->bitsPerSample * picture->samples};
        return filterDone;
    };
    return exportedFilter(work);
}
