// Reads and writes tables. The oldest versions store fonts instead of text styles.
#include <algorithm>

#include "v3_engine/base/archive.h"
#include "v3_engine/tables/table_grid.h"

namespace {
using Styles = std::shared_ptr<CV3TextStyles>;

constexpr size_t mostCells = 1 << 20;

// Reads or writes an optional part, preceded by a flag that tells whether it exists.
template <typename Exchange>
void optional(CV3Archive& archive, bool isThere, const Exchange& exchange) {
    // When reading, Flag replaces isThere with the stored value, so what callers pass counts only
    // when writing.
    archive.Flag(isThere);
    if (isThere) exchange();
}

void exchangeColor(CV3Archive& archive, uint32_t version, std::shared_ptr<const CV3Color>& color) {
    // The color is shared and constant, so a copy is exchanged. Reading puts a new object in its
    // place and leaves other holders of the old one untouched.
    CV3Color held = color ? *color : CV3Color();
    held.Exchange(archive, version); // without a record header
    if (archive.IsLoading()) color = std::make_shared<CV3Color>(held);
}

void exchangeAlignment(CV3Archive& archive, CV3TableCell::Alignment& alignment) {
    using enum CV3TableCell::Alignment;
    // Start is stored as a single false flag, center as true and true, end as true and false. When
    // reading, a false first flag leaves the alignment as it was.
    optional(archive, alignment != start, [&] {
        bool isCentered = alignment == center;
        archive.Flag(isCentered);
        if (archive.IsLoading()) alignment = isCentered ? center : end;
    });
}

// Reads a font. All other properties are those of the document's last text style.
CV3TextStyleUse readFont(CV3Archive& archive, uint32_t version, const Styles& styles) {
    const CV3TextStyleEntry* last = styles ? styles->GetEntry(0) : nullptr;
    CV3TextStyle style = last ? *last->value : CV3TextStyle();
    uint32_t size = 0, charset = 0, pitch = 0;
    bool isBold = false, isItalic = false, isUnderlined = false, isStruckOut = false;
    archive.Value(size);
    for (bool* flag : {&isBold, &isItalic, &isUnderlined, &isStruckOut})
        archive.Flag(*flag);
    archive.Values(charset, pitch);
    // Keeps the color of the last style from carrying over if the font is stored without one.
    style.color = CV3Color();
    optional(archive, false, [&] { style.color.Exchange(archive, version); });
    archive.Text(style.fontName);
    uint8_t end = 0;
    archive.Value(end);
    constexpr int32_t bold = 800, light = 200;
    style.size = float(size);
    style.font = {0,
                  0,
                  1,
                  0,
                  isBold ? bold : light,
                  isItalic,
                  isUnderlined,
                  isStruckOut,
                  uint8_t(charset),
                  3,
                  2,
                  1,
                  uint8_t(pitch)};
    style.TakeFlagsOfFont();
    // Without styles the use stays empty, but the font has been read completely by now, so the
    // archive stands at the next part.
    return styles ? addTextStyle(styles, style) : CV3TextStyleUse();
}

void exchangeStyle(CV3Archive& archive, uint32_t version, const Styles& styles, CV3TextStyleUse& style) {
    // Fonts are only read. Writing takes the other branch even with version 0 and stores a text
    // style.
    if (version == 0 && archive.IsLoading())
        style = readFont(archive, version, styles);
    else
        style.Exchange(archive, styles);
}

// Decides whether a cell is written at all. A border counts by its color alone, which matches
// CV3Border::Exchange: without a color, its style and width are not stored.
bool hasContent(const CV3TableCell& cell) {
    return cell.bottom.color || cell.right.color || cell.background || !cell.text.empty() ||
           cell.horizontal != CV3TableCell::Alignment::start || cell.vertical != CV3TableCell::Alignment::start ||
           cell.style.GetHandle() != 0;
}

void exchangeCell(CV3Archive& archive, uint32_t version, const Styles& styles, CV3TableCell& cell) {
    constexpr uint32_t beforeBackground = 458, behindBackground = 453;
    cell.bottom.Exchange(archive, version);
    cell.right.Exchange(archive, version);
    archive.Unused(beforeBackground);
    optional(archive, cell.background != nullptr, [&] { exchangeColor(archive, version, cell.background); });
    archive.Unused(behindBackground);
    exchangeAlignment(archive, cell.vertical);
    exchangeAlignment(archive, cell.horizontal);
    optional(archive, !cell.text.empty(), [&] {
        uint8_t end = 0;
        archive.Counted(cell.text);
        // A byte of 0 is written behind the text. When reading, the byte is consumed to keep the
        // position right, and its value is dropped.
        archive.Value(end);
    });
    optional(archive, cell.style.GetHandle() != 0, [&] { exchangeStyle(archive, version, styles, cell.style); });
}

void exchangeLine(CV3Archive& archive, uint32_t version, CV3TableLine& line) {
    archive.Lengths(line.size);
    // A negative size from a file becomes 0, so that positions summed up from sizes can't run
    // backwards.
    if (archive.IsLoading()) line.size = std::max(line.size, 0);
    line.edge.Exchange(archive, version);
}
} // namespace

void CV3Border::Exchange(CV3Archive& archive, uint32_t version) {
    optional(archive, color != nullptr, [&] {
        archive.Value(style);
        archive.Lengths(width);
        exchangeColor(archive, version, color);
    });
}

void CV3TableGrid::Exchange(CV3Archive& archive, uint32_t version, const Styles& styles) {
    constexpr size_t lineBytes = 8, cellBytes = 4; // minimum sizes in the file
    columns.resize(archive.Count(columns.size(), lineBytes));
    rows.resize(archive.Count(rows.size(), lineBytes));
    cells.resize(archive.Fitting(columns.size() * rows.size(), cellBytes));
    // The limit is 1,048,576 cells: 1024 by 1024 passes, 1025 by 1024 fails. The failure also
    // keeps the loop over the rows from starting, so no cell is touched.
    if (archive.IsLoading() && (cells.empty() || cells.size() > mostCells)) archive.Fail(ArchiveCode::damaged);
    archive.Flag(showsLines);
    exchangeStyle(archive, version, styles, style);
    for (CV3TableLine& column : columns)
        exchangeLine(archive, version, column);
    // The row is compared before it is decreased, so 3 rows are visited as 2, 1, 0 and the
    // unsigned index never wraps within the body.
    for (size_t row = rows.size(); row-- > 0 && !archive.Failed();) { // rows are stored in reverse order
        exchangeLine(archive, version, rows[row]);
        // Written rows are always marked as present. A false flag in a file skips all cells of the
        // row.
        optional(archive, true, [&] {
            for (size_t column = 0; column < columns.size(); ++column) {
                CV3TableCell& cell = GetCell(column, row);
                optional(archive, hasContent(cell), [&] { exchangeCell(archive, version, styles, cell); });
            }
        });
    }
}
