/*
 * Writes pictures made of cells into a PostScript document, in a form that depends on the
 * Illustrator version: a plain image, an embedded EPS document that may also go to a file of its
 * own, or a raster in hexadecimal comments. Frame turns the corners of the picture into matrices,
 * and Rows turns the cells into the bytes that follow them. A picture may arrive in bands: the
 * first one writes the opening and sets bands->hasBegun, later ones add their rows, and endBands
 * closes what is still open. Errors with files are kept in `failure`, which add returns.
 */
#include "graphic_filters/export/psexport/ps_pictures.h"

#include <algorithm>
#include <cerrno>
#include <cmath>

#include <fmt/format.h>

#include "graphic_filters/driver_support/cell_picture.h"
#include "graphic_filters/export/psexport/document_frame.h"
#include "graphic_filters/export/psexport/inks.h"
#include "graphic_filters/geometry/colors.h"
#include "platform/base/path.h"

namespace {
constexpr COLORREF black = RGB(0, 0, 0), white = RGB(255, 255, 255);
// As hexadecimal digits, 36 bytes fill 72 characters, and 30 bytes with the leading percent sign
// fill 61.
constexpr size_t bytesPerLine = 36, bytesPerComment = 30;

enum class Digits { Small, Capital };
void addHex(std::string& text, std::span<const uint8_t> bytes, Digits digits) {
    const char* const letters = digits == Digits::Small ? "0123456789abcdef" : "0123456789ABCDEF";
    const size_t start = text.size();
    text.resize(start + bytes.size() * 2);
    char* out = text.data() + start;
    for (const uint8_t byte : bytes) {
        *out++ = letters[byte >> 4];
        *out++ = letters[byte & 15];
    }
}

// A COLORREF has red in its lowest byte. RGB(255, 128, 0) gives "1.000 0.502 0.000 setrgbcolor".
std::string rgbLine(COLORREF color) {
    return fmt::format("{:.3f} {:.3f} {:.3f} setrgbcolor", (color & 0xFF) / 255.0, (color >> 8 & 0xFF) / 255.0,
                       (color >> 16 & 0xFF) / 255.0);
}

// Breaks the digits after 36 bytes: 40 bytes give a line of 72 digits and one of 8. Empty input
// gives empty text. The line breaks do no harm, as readhexstring skips characters that aren't
// digits.
std::string hexLines(std::span<const uint8_t> bytes) {
    std::string text;
    text.reserve(bytes.size() * 2 + bytes.size() / bytesPerLine * 2 + 4);
    while (!bytes.empty()) {
        const auto line = bytes.first(std::min(bytes.size(), bytesPerLine));
        addHex(text, line, Digits::Small);
        text += "\r\n";
        bytes = bytes.subspan(line.size());
    }
    return text;
}

// Converts rows of cells to the form in which the document stores them.
class Rows {
public:
    enum Form { Bits, Indices, Colors };
    Rows(const Cells& cells, const Palette& palette, ColorTranslation translation)
        : cells(cells)
        , palette(palette)
        , translation(translation)
        , rowBytes(cellRowBytes(cells.columns, cells.bits)) {}

    // The palette is consulted only for cells of one bit. A palette of two other colors doesn't
    // count, since Form::Bits would lose them.
    bool isBlackAndWhite() const {
        const auto has = [this](COLORREF zero, COLORREF one) { return palette[0] == zero && palette[1] == one; };
        return cells.bits == 1 && (cells.isMask || has(black, white) || has(white, black));
    }

    // With Form::Bits, ones are white; in a mask, they are painted.
    std::vector<uint8_t> row(int y, Form form) const {
        const size_t columns = size_t(cells.columns), start = rowBytes * size_t(y);
        // Leaves out any padding at the end of the stored row. Ten columns of one bit need (10 +
        // 7) / 8 = 2 bytes, or 30 as colors.
        const size_t wanted = form == Colors ? columns * 3 : (columns * size_t(cells.bits) + 7) / 8;
        std::vector<uint8_t> bytes(wanted);
        // A row that the data doesn't fully contain is returned as zeros in full length, because
        // the interpreter counts on receiving every byte announced in the header.
        if (start + rowBytes > cells.data.size()) return bytes;
        const uint8_t* in = cells.data.data() + start;
        if (form != Colors) {
            std::copy_n(in, wanted, bytes.begin());
            // If palette entry 0 is white, the zeros are the white cells and have to be flipped:
            // 0xF0 becomes 0x0F. Unused bits at the end of the row flip too, but the image
            // operator ignores them.
            const bool isInverse = form == Bits && !cells.isMask && palette[0] == white;
            if (isInverse) std::ranges::transform(bytes, bytes.begin(), [](uint8_t byte) { return uint8_t(~byte); });
            return bytes;
        }
        for (size_t x = 0; x < columns; ++x) {
            const COLORREF color = colorAt(in, x);
            for (size_t i = 0; i < 3; ++i)
                bytes[x * 3 + i] = uint8_t(color >> 8 * i);
        }
        return bytes;
    }

private:
    COLORREF colorAt(const uint8_t* row, size_t x) const {
        if (cells.bits >= 24) {
            const uint8_t* cell = row + x * size_t(cells.bits / 8);
            return translated(RGB(cell[0], cell[1], cell[2]), translation);
        }
        // The leftmost cell is in the highest bits. With 4 bits and x = 3, bit is 12, so byte 1 is
        // shifted by 8 - 4 - 4 = 0 and its low half is the index. This needs cells that don't
        // cross bytes, and a palette with an entry for every index.
        const size_t bits = size_t(cells.bits), bit = x * bits;
        return palette[row[bit / 8] >> (8 - bits - bit % 8) & ((1 << bits) - 1)];
    }

    // Only references are held, so the cells and the palette must outlive this object.
    const Cells& cells;
    const Palette& palette;
    const ColorTranslation translation;
    const size_t rowBytes;
};
} // namespace

// The corner and the sides of the parallelogram to which PostScript maps the unit square of a picture.
struct PsPictures::Frame {
    RealPoint origin, right, up;
    bool goesUp = false; // the first row is the bottom one

    // If the rows run downwards, the origin moves to the opposite edge and `up` is reversed. With
    // first (0, 100), rowEnd (200, 100) and last (200, 0), `up` starts as (0, -100); the result is
    // origin (0, 0), up (0, 100) and goesUp false.
    explicit Frame(const Cells& cells)
        : origin(cells.first)
        , right{cells.rowEnd.x - cells.first.x, cells.rowEnd.y - cells.first.y}
        , up{cells.last.x - cells.rowEnd.x, cells.last.y - cells.rowEnd.y}
        , goesUp(up.y > 0) {
        if (goesUp) return;
        origin = {origin.x + up.x, origin.y + up.y};
        up = {0 - up.x, 0 - up.y}; // 0 - x avoids "-0"
    }
    bool isUpright() const { return right.y == 0 && up.x == 0 && right.x > 0; }
    // A side without length counts as 1, so that callers can divide by the result.
    static double length(const RealPoint& side) {
        const double length = std::hypot(side.x, side.y);
        return length > 0 ? length : 1;
    }

    // Translation and scaling are enough for an upright picture; a rotated, skewed or mirrored one
    // needs the full matrix.
    std::string place() const {
        if (isUpright())
            return fmt::format("{:.4f} {:.4f} translate\r\n{:.4f} {:.4f} scale\r\n", origin.x, origin.y, right.x,
                               length(up));
        return fmt::format("[{:.4f} {:.4f} {:.4f} {:.4f} {:.4f} {:.4f}] concat\r\n", right.x, right.y, up.x, up.y,
                           origin.x, origin.y);
    }
    // Maps the unit square to cells. For 200 columns and 100 rows running downwards, "[200 0 0
    // -100 0 100]" puts row 0 at the upper edge, so rows can be written in stored order.
    std::string cells(int columns, int rows) const {
        return goesUp ? fmt::format("[{} 0 0 {} 0 0]", columns, rows)
                      : fmt::format("[{} 0 0 {} 0 {}]", columns, -rows, rows);
    }
};

// Files still listed here are deleted with the object, so any that are to be kept must have been
// taken off the list before.
PsPictures::~PsPictures() {
    for (const std::string& file : files)
        (void)deleteFile(file);
}

// `failure` isn't cleared here, so after an error with a file, later calls that reach the last
// line return it as well.
int PsPictures::add(const Cells& cells, const Look& look) {
    const int version = settings.illustratorVersion;
    if (version == 0) return addPlain(cells, look, Frame(cells));
    if (version < earliestLayers) return noPictures;
    version < earliestGradients ? addPlaced(cells, look) : addRaster(cells, look);
    return failure;
}

int PsPictures::addPlain(const Cells& cells, const Look& look, const Frame& frame) {
    // The procedures are needed once per document, and only by plain pictures. Without them
    // nothing is written.
    if (!hasDictionary) {
        const auto procedures = pictureProcedures();
        if (!procedures) return noSiblingFilter;
        body.add(*procedures);
        hasDictionary = true;
    }
    const Rows rows(cells, look.palette, settings.colors);
    const int columns = cells.columns, height = cells.rows;
    // Cells wider than 24 bits are written as three bytes, hence the limit: 10 columns of 32 bits
    // give 30 bytes, not 40.
    const size_t rowBytes = (size_t(columns) * size_t(std::min(cells.bits, 24)) + 7) / 8;
    body.add("\r\ngsave\r\n" + frame.place());
    Rows::Form form = Rows::Bits;
    if (rows.isBlackAndWhite()) {
        body.line(cells.isMask ? rgbLine(look.maskColor) : "0 setgray");
        // The string holds exactly one row, so each call of the reading procedure delivers one.
        // For a mask, "true" makes ones the painted cells.
        body.line(
            fmt::format("/picstr {} string def {} {} {}", rowBytes, columns, height, cells.isMask ? "true" : "1"));
        body.line(frame.cells(columns, height));
        body.line(fmt::format("{{currentfile\r\npicstr readhexstring pop}}{}", cells.isMask ? "imagemask" : "image"));
    } else {
        // The sign and offset of the height flip the rows in the same way as Frame::cells.
        body.line(fmt::format(" {} {} {} {} {} {} 1 1 0 0 false false 1 beginimage", frame.goesUp ? height : -height,
                              frame.goesUp ? 0 : height, columns, height, cells.bits, rowBytes));
        form = cells.bits >= 24 ? Rows::Colors : Rows::Indices;
        if (form == Rows::Colors) {
            body.line("do24image");
        } else {
            std::vector<uint8_t> grays, colors;
            // The palette must have an entry for every possible index. With 4 bits, this writes 16
            // gray values and 48 color bytes.
            for (const COLORREF color : std::span(look.palette).first(size_t(1) << cells.bits)) {
                grays.push_back(uint8_t(translated(color, ColorTranslation::GrayScale)));
                colors.insert(colors.end(), {uint8_t(color), uint8_t(color >> 8), uint8_t(color >> 16)});
            }
            body.add("<\r\n" + hexLines(grays) + ">\r\n<\r\n" + hexLines(colors) + ">\r\ndoclutimage\r\n");
        }
    }
    for (int y = 0; y < height; ++y)
        body.add(hexLines(rows.row(y, form)));
    body.add(form == Rows::Bits ? "grestore\r\n\r\n" : "endimage\r\ngrestore\r\n\r\n");
    return 0;
}

// ---- documents within the document ----------------------------------------------------------------------------------

void PsPictures::dual(std::string_view text) {
    // Text of the embedded document goes through here, while the comments around it go to `body`
    // alone, as they don't belong in the separate file. A failed write is noted, but the main
    // document is still completed.
    body.add(text);
    if (own.isOpen() && !own.write(text)) failure = driverFile;
}

// Creates "PICT0001.EPS" beside "picture.ai". Existing files are never replaced.
std::string PsPictures::newFile() {
    constexpr int mostFiles = 9999;
    constexpr size_t nameLetters = 4;
    const std::string folder = path::parent(documentName), start = path::baseName(documentName).substr(0, nameLetters);
    // The number is kept between pictures, so a later one continues after the last name used.
    while (++lastNumber <= mostFiles) {
        std::string name = fmt::format("{}{:04}.EPS", start, lastNumber);
        // Without a file of its own, the picture still needs a name for the place comment.
        if (!settings.hasRasterFiles || documentName.empty()) return name;
        auto file = File::open(path::join(folder, name), FileMode::createNew);
        if (!file && file.error().code == EEXIST) continue;
        if (!file) break;
        own = std::move(*file);
        files.push_back(own.path());
        return name;
    }
    // Reached when the numbers run out or a file can't be created for another reason. As `own`
    // stays closed, the picture is then written to the main document only.
    failure = driverFile;
    return {};
}

void PsPictures::addPlaced(const Cells& cells, const Look& look) {
    // Settled before hasBegun changes below. Bands share one image and its head, unless
    // bandsRasterFiles gives each band its own.
    const bool isBand = bands.has_value(), isFirst = !isBand || !bands->hasBegun,
               hasHead = !isBand || isFirst || settings.bandsRasterFiles;
    const Cells& whole = isBand ? bands->whole : cells;
    const Frame frame(whole);
    const double width = Frame::length(frame.right), height = Frame::length(frame.up);
    if (isFirst) {
        const std::string name = newFile();
        body.line("%AI5_BeginPlace");
        // The sides are divided by their lengths because the size follows separately: a right side
        // of (200, 0) is written as "1 0", with width 200.
        body.line(fmt::format("[{:.6g} {:.6g} {:.6g} {:.6g} {:.4f} {:.4f}] 0 0 {:.4f} {:.4f}", frame.right.x / width,
                              frame.right.y / width, frame.up.x / height, frame.up.y / height, frame.origin.x,
                              frame.origin.y, width, height));
        body.line("(" + escaped(name) + ")`\r\n%%BeginDocument:");
        // The sides of the box are rounded up so that no edge is cut off. For colors, `line` holds
        // a third of a row, which is enough because colorimage repeats the procedure until it has
        // all its data.
        dual(fmt::format("%!PS-Adobe-3.0 EPSF-3.0\r\n%%Creator:\r\n%%Title:\r\n%%CreationDate:\r\n%%Origin: 0 0\r\n"
                         "%%BoundingBox: 0 0 {:.0f} {:.0f}\r\n%%EndComments\r\ngsave\r\n10 dict begin\r\n"
                         "/line {} string def\r\n",
                         std::ceil(width), std::ceil(height), whole.isMask ? (whole.columns + 7) / 8 : whole.columns));
        if (isBand) bands->hasBegun = true;
    }
    if (hasHead) {
        // A shared image must announce the size of the whole picture, although this call delivers
        // only the rows of one band.
        const Cells& shown = isBand && !settings.bandsRasterFiles ? whole : cells;
        const Frame part(shown);
        // The distance between the lower edges of this part and the whole picture.
        const double above =
            ((part.origin.x - frame.origin.x) * frame.up.x + (part.origin.y - frame.origin.y) * frame.up.y) / height;
        // The offset is measured along the `up` side, so it also holds for rotated pictures. In an
        // upright picture 100 high, a band covering the top 20 is moved up by 80.
        dual(fmt::format("gsave\r\n0.0 {:.4f} translate\r\n{:.4f} {:.4f} scale\r\n", above, width,
                         Frame::length(part.up)));
        const std::string cellMatrix = part.cells(shown.columns, shown.rows);
        const char* const reading = "{currentfile line readhexstring pop} bind";
        if (shown.isMask)
            dual(fmt::format("{}\r\n{} {} true\r\n{}\r\n{}\r\nimagemask\r\n", rgbLine(look.maskColor), shown.columns,
                             shown.rows, cellMatrix, reading));
        else
            dual(fmt::format("{} {} 8\r\n{}\r\n{}\r\nfalse 3 colorimage\r\n", shown.columns, shown.rows, cellMatrix,
                             reading));
    }
    const Rows rows(cells, look.palette, settings.colors);
    for (int y = 0; y < cells.rows; ++y)
        dual(hexLines(rows.row(y, cells.isMask ? Rows::Bits : Rows::Colors)));
    // A shared image stays open for the rows of further bands; endBands then writes its
    // "grestore".
    if (!isBand || settings.bandsRasterFiles) dual("grestore\r\n");
    if (!isBand) endPlaced();
}

void PsPictures::endPlaced() {
    // "end" and "grestore" match the "10 dict begin" and "gsave" in the opening of addPlaced.
    dual("end\r\ngrestore\r\nshowpage\r\n%%Trailer\r\n\r\n");
    body.add("%%EndDocument\r\n~\r\n\r\n%AI5_EndPlace\r\n");
    if (own.isOpen() && !own.close()) failure = driverFile;
    // With `own` closed and emptied, dual writes nothing more to this file.
    own = {};
}

// ---- pictures of Illustrator itself ---------------------------------------------------------------------------------

void PsPictures::addRaster(const Cells& cells, const Look& look) {
    const bool isBand = bands.has_value(), isWhole = !isBand || !settings.bandsRasterFiles;
    const Cells& shown = isBand && isWhole ? bands->whole : cells;
    const Rows rows(cells, look.palette, settings.colors);
    // A shared raster states its format once, in the head, so all its bands must agree on whether
    // they are black and white.
    const bool isFax = rows.isBlackAndWhite();
    if (!isBand || !bands->hasBegun || settings.bandsRasterFiles) {
        const int columns = shown.columns, height = shown.rows;
        const RealPoint &first = shown.first, &last = shown.last, &rowEnd = shown.rowEnd;
        if (cells.isMask) body.line(inkLine(inksOf(look.maskColor), ColorUse::Area));
        body.line("%AI5_File:\r\n%AI5_BeginRaster");
        // The matrix holds the step from cell to cell. With first (0, 100), rowEnd (200, 100),
        // last (200, 0), 100 columns and 50 rows, it begins "2 0 0 2" and ends at (0, 100).
        // Columns and rows must not be zero.
        body.line(fmt::format("[ {:.7f} {:.7f} {:.7f} {:.7f} {:.4f} {:.4f} ] 0 0 {} {} ",
                              (rowEnd.x - first.x) / columns, (rowEnd.y - first.y) / columns,
                              (rowEnd.x - last.x) / height, (rowEnd.y - last.y) / height, first.x, first.y, columns,
                              height) +
                  fmt::format("{} {} {} {} 0 0 0 {}\r\nXI", columns, height, isFax ? 1 : 8, isFax ? 1 : 3,
                              int(cells.isMask)));
        if (isBand) bands->hasBegun = true;
    }
    for (int y = 0; y < cells.rows; ++y) {
        const std::vector<uint8_t> row = rows.row(y, isFax ? Rows::Bits : Rows::Colors);
        // Rows follow one another without a break, even across bands of a shared raster. With rows
        // of 40 bytes, the first writes 30 and leaves 10; the second makes that 50, writes 30 and
        // leaves 20.
        pending.insert(pending.end(), row.begin(), row.end());
        writeComments(bytesPerComment);
    }
    if (!isBand || settings.bandsRasterFiles) endRaster();
}

// Writes `pending` in lines of the greatest length, as long as at least `fewest` bytes are left.
void PsPictures::writeComments(size_t fewest) {
    size_t done = 0;
    std::string text;
    // With `fewest` at 30 only full lines are written and up to 29 bytes wait; with 1 the short
    // rest is written too.
    for (size_t left; (left = pending.size() - done) >= fewest && left > 0;) {
        const size_t count = std::min(left, bytesPerComment);
        text += '%';
        addHex(text, std::span(pending).subspan(done, count), Digits::Capital);
        text += "\r\n";
        done += count;
    }
    body.add(text);
    pending.erase(pending.begin(), pending.begin() + long(done));
}

void PsPictures::endRaster() {
    // The waiting bytes must go out before the closing comment, or they would be lost to this
    // raster and begin the next one.
    writeComments(1);
    body.line("%AI5_EndRaster\r\nB");
}

// Ends whatever the bands left open. An embedded document is closed in any case once begun, but a
// raster only if shared, since separate ones were ended by addRaster. Without bands, or before the
// first, nothing is written.
void PsPictures::endBands() {
    const bool isOpen = bands && bands->hasBegun && !settings.bandsRasterFiles,
               isPlaced = settings.illustratorVersion == earliestLayers;
    if (isPlaced && bands && bands->hasBegun) {
        if (isOpen) dual("grestore\r\n");
        endPlaced();
    } else if (isOpen && settings.illustratorVersion >= earliestGradients) {
        endRaster();
    }
    bands.reset();
}
