/*
 * Splits a stream of bytes into lines and picture data, and turns each line into a change of state
 * or a paint event. Path lines build up `path`, which the next line that isn't a path or 'd' line
 * uses or discards. Clips, fonts, glyphs, patterns and colour spaces are stored under numbers, so
 * they have to be defined before the lines that refer to them. A picture is spread over a line and
 * the data after it, and is painted when the next such line or finish() ends it. Painted objects
 * go to the listener, or into the innermost open cell.
 */
#include "graphic_filters/import/psimport/event_reader.h"

#include <utility>

#include "graphic_filters/import/psimport/bitmap_outline.h"
#include "graphic_filters/import/psimport/clip_slices.h"
#include "graphic_filters/import/psimport/color_space.h"
#include "platform/base/bytes.h"

namespace {
// In bytes, 67108864. It is compared only when a piece ends in the middle of a line.
constexpr size_t longestLine = 64 << 20;
constexpr size_t deepestCells = 20;
constexpr int highestNumber = 1 << 30;
constexpr int longestSide = 1 << 20; // of a picture, in pixels

// The outline of a cell in one colour, if it consists only of areas.
std::optional<Outline> outlineOf(const Cell& cell) {
    Outline whole;
    for (const PaintEvent& event : cell.events) {
        const auto* fill = std::get_if<FillEvent>(&event);
        const auto* image = std::get_if<ImageEvent>(&event);
        // The areas are merged into one outline, which can't keep a fill rule, clip or pattern for
        // a part of it. One object that needs these, or is neither a fill nor a mask, rules out
        // the whole cell. A cell without events gives an empty outline, not nullopt.
        if (fill && !fill->isEvenOdd && !fill->clip && !fill->ink.pattern)
            whole.add(fill->path);
        else if (image && image->cells->isMask && !image->clip && !image->ink.pattern)
            whole.add(outlineOfBits(*image->cells), image->place);
        else
            return std::nullopt;
    }
    return whole;
}
} // namespace

bool EventReader::take(std::span<const uint8_t> bytes) {
    while (!bytes.empty()) {
        // Has to come before the search for a line end, because picture data may contain '\n'
        // bytes. With 10 bytes left and a piece of 4, all 4 are data and 6 remain for the next
        // call.
        if (dataLeft > 0) {
            const auto data = bytes.first(std::min(dataLeft, bytes.size()));
            bytes = bytes.subspan(data.size());
            // Reduced before takeData(), which recognises the last bytes of the data by a
            // `dataLeft` of 0.
            dataLeft -= data.size();
            takeData(data);
            continue;
        }
        const std::string_view text = asText(bytes);
        const size_t end = text.find('\n');
        if (end == text.npos) {
            begun += text;
            return begun.size() <= longestLine;
        }
        bytes = bytes.subspan(end + 1);
        // A line that lies completely in this piece is read in place, without a copy.
        if (begun.empty()) {
            line(text.substr(0, end));
            continue;
        }
        begun += text.substr(0, end);
        line(begun);
        // Not earlier: line() works on a view of `begun`.
        begun.clear();
    }
    return true;
}

// A picture at the end of the output has no further line that would paint it. An incomplete line
// in `begun` is dropped.
void EventReader::finish() { finishImage(); }

void EventReader::line(std::string_view text) {
    if (text.empty()) return;
    const char kind = text.front();
    EventLine line(text.substr(1));
    // Returns before path.clear() below, so that the path can grow over many lines.
    if (readPath(kind, line)) return;
    if (kind == 'd') {
        dataLeft = size_t(line.integer(0, highestNumber));
        // take() calls takeData() only for data that has bytes, so an empty piece is passed on
        // here and still counts as complete.
        if (dataLeft == 0) takeData({});
        return;
    }
    // Before the switch, because the next picture overwrites `imageEvent`, and because the
    // finished picture has to be painted below whatever this line paints.
    finishImage();
    switch (kind) {
    case 'C': readSpace(line); break;
    case 'k': readClip(line, false); break;
    case 'K': readClip(line, true); break;
    case 'T': readTransfer(line); break;
    case 'f': readFill(line, false); break;
    case 'F': readFill(line, true); break;
    case 's': readStroke(line); break;
    case 'N': readFont(line); break;
    case 'O': readGlyph(line); break;
    case 'A': readSpacing(line, false); break;
    case 'X': readSpacing(line, true); break;
    case 't': readText(line); break;
    case 'I': readImage(line); break;
    case 'J': readMaskOfImage(line); break;
    case 'M': readMask(line); break;
    case 'S': readGradient(line); break;
    case 'G': readPatternGradient(line); break;
    case 'g': beginCell(line, false); break;
    case 'D': beginCell(line, true); break;
    case 'q': endCell(line); break;
    case 'B':
    case 'P': readPaper(kind, line); break;
    case 'E': ended = true; break;
    case '!': failure = line.rest(); break;
    default: break;
    }
    // A path serves one line only, even if that line ignored it or was invalid. This also gives
    // `path` a defined state after it was moved from.
    path.clear();
}

bool EventReader::readPath(char kind, EventLine& line) {
    switch (kind) {
    case 'm': path.moveTo(line.point()); break;
    case 'l': path.lineTo(line.point()); break;
    case 'c': {
        // The order in which arguments of a call are evaluated is open, so the first two points
        // are read into variables beforehand.
        const RealPoint first = line.point(), second = line.point();
        path.curveTo(first, second, line.point());
        break;
    }
    case 'h': path.close(); break;
    default: return false;
    }
    return true;
}

// Works for maps to plain and to shared pointers, since `&*` turns both into a plain one. Null if
// the number is unknown.
template <typename Known>
static auto findIn(const Known& known, int number) {
    const auto found = known.find(number);
    return found == known.end() ? nullptr : &*found->second;
}

// An unknown number means no clip and unchanged colours. Callers have to read the clip before the
// ink, because readInk() uses the `transfer` that is set here.
const Clip* EventReader::readClipNumber(EventLine& line) {
    const auto found = knownClips.find(line.integer(0, highestNumber));
    const KnownClip known = found == knownClips.end() ? KnownClip() : found->second;
    transfer = known.transfer;
    return known.clip;
}

Ink EventReader::readInk(EventLine& line) {
    Ink ink;
    const std::string_view kind = line.word();
    const ColorSpace* space = nullptr;
    if (kind == "~") space = findIn(knownSpaces, line.integer(1, highestNumber));
    if (kind == "Pattern") ink.pattern = findIn(knownPatterns, line.integer(-1, highestNumber));
    const std::vector<double> parts = line.numbers();
    // Without a known numbered space, only the count of the parts selects the colour space.
    ink.color = space ? space->color(parts) : ColorSpace({}, parts.size()).color(parts);
    ink.transfer = transfer;
    if (transfer) ink.color = (*transfer)(ink.color);
    return ink;
}

void EventReader::readSpace(EventLine& line) {
    const int number = line.integer(1, highestNumber);
    const Value definition = line.value();
    // Checked before the map is touched, so an invalid line leaves an earlier space with this
    // number in place.
    if (line.failed()) return;
    memory.add(bytesOf(definition));
    knownSpaces[number] = std::make_shared<ColorSpace>(definition);
}

void EventReader::paint(PaintEvent event) {
    if (openCells.empty()) return listener->paint(std::move(event));
    // Counted only here, because the event stays in the cell until the document ends.
    memory.add(bytesOf(event));
    openCells.back().cell->events.push_back(std::move(event));
}

void EventReader::readClip(EventLine& line, bool isEvenOdd) {
    const int number = line.integer(1, highestNumber);
    const Clip* parent = readClipNumber(line);
    if (line.failed()) return;
    Clip clip{joinSlices(std::move(path)), isEvenOdd, parent, {}};
    clip.bounds = clip.path.controlBounds();
    const size_t size = bytesOf(clip.path);
    // Makes the bounds cover the whole chain of clips: a path from 0 to 100 in a parent from 50 to
    // 200 gets 50 to 100. The size was taken before, since the clip is moved away below.
    if (parent) clip.bounds = clip.bounds.within(parent->bounds);
    knownClips[number] = {&keep(clips, std::move(clip), size), transfer};
}

// Defines a new number for an existing clip with other colour tables. They replace the transfer of
// that clip and aren't combined with it. One table of the wrong length discards the line.
void EventReader::readTransfer(EventLine& line) {
    const int number = line.integer(1, highestNumber);
    const Clip* clip = readClipNumber(line);
    Transfer next;
    for (auto& table : next.tables) {
        const Bytes values = line.bytes();
        if (values.size() != table.size()) return;
        std::ranges::copy(values, table.begin());
    }
    // Tables without effect are stored as null, which spares later colours the lookup.
    knownClips[number] = {clip, next.changesNothing() ? nullptr : &keep(transfers, next)};
}

void EventReader::readFill(EventLine& line, bool isEvenOdd) {
    // Braces evaluate their parts from left to right, so the clip sets `transfer` before the ink
    // needs it. Parentheses wouldn't guarantee that.
    FillEvent event{std::move(path), isEvenOdd, readClipNumber(line), readInk(line)};
    if (!line.failed() && !event.path.isEmpty()) paint(std::move(event));
}

void EventReader::readStroke(EventLine& line) {
    StrokeEvent event;
    event.path = std::move(path);
    event.clip = readClipNumber(line);
    event.width = std::abs(line.number());
    event.cap = line.integer(0, 3);
    event.join = line.integer(0, 5);
    event.miterLimit = line.number();
    event.pen = line.linear();
    event.dashOffset = line.number();
    // Stops at the first missing number, whatever count the line announced.
    for (int left = line.integer(0, 1000); left > 0 && !line.failed(); --left)
        event.dashes.push_back(line.number());
    event.ink = readInk(line);
    if (!line.failed() && !event.path.isEmpty()) paint(std::move(event));
}

void EventReader::readFont(EventLine& line) {
    const int number = line.integer(1, highestNumber);
    OpenFont open;
    constexpr int composite = 0, outlined = 2;
    if (line.integer(0, 100) == composite) open.bytes = 2;
    open.units = line.number();
    Font font;
    font.isLatin = line.integer(0, 1) != 0;
    const bool isOutlined = line.integer(0, 3) == outlined;
    // Read for every font to reach the name behind it, but used only for outlined ones. A width of
    // 0.02 with 1000 units becomes 20.
    const double width = line.number();
    if (isOutlined) font.strokeWidth = width * open.units;
    font.name = line.rest();
    // readText() divides by the units. The negated comparison also rejects NaN.
    if (line.failed() || !(open.units > 0)) return;
    open.font = &keep(fonts, std::move(font));
    // A number that is defined again starts without glyphs. The earlier font stays in `fonts`, so
    // events that point to it remain valid.
    knownFonts[number] = std::move(open);
}

void EventReader::readGlyph(EventLine& line) {
    const auto font = knownFonts.find(line.integer(1, highestNumber));
    const int code = line.integer(0, 0xFFFF);
    Glyph glyph{std::move(path), {}, line.point(), line.integer(-1, 0x10FFFF)};
    if (line.failed() || font == knownFonts.end()) return;
    glyph.bounds = glyph.outline.controlBounds();
    const size_t size = bytesOf(glyph.outline);
    font->second.glyphs[code] = &keep(glyphs, std::move(glyph), size);
}

void EventReader::readSpacing(EventLine& line, bool replaces) {
    spacing = {line.linear()};
    if (replaces) {
        spacing.which = line.integer(1, 3);
        spacing.moves = line.numbers();
    } else {
        spacing.characterX = line.number();
        spacing.characterY = line.number();
        spacing.character = line.integer(-1, 0xFFFF);
        spacing.x = line.number();
        spacing.y = line.number();
    }
    // A damaged line leaves no spacing at all instead of a half-read one.
    if (line.failed()) spacing = {};
}

void EventReader::readText(EventLine& line) {
    const auto font = knownFonts.find(line.integer(1, highestNumber));
    TextEvent event;
    event.clip = readClipNumber(line);
    const Bytes codes = line.bytes();
    const Matrix matrix = line.matrix();
    event.ink = readInk(line);
    if (!line.failed() && font != knownFonts.end()) {
        const double unit = 1 / font->second.units;
        event.font = font->second.font;
        // Scales from glyph units: with 1000 units, an m11 of 12 becomes 0.012, and an advance of
        // 500 moves the text by 6.
        event.matrix = {matrix.m11 * unit, matrix.m12 * unit, matrix.m21 * unit, matrix.m22 * unit};
        placeGlyphs(event, font->second, codes, {matrix.dx, matrix.dy});
        if (!event.glyphs.empty()) paint(std::move(event));
    }
    // Also after an invalid text, so that its spacing can't reach a later one.
    spacing = {};
}

void EventReader::placeGlyphs(TextEvent& event, const OpenFont& font, const Bytes& codes, const RealPoint& start) {
    RealPoint at = start;
    size_t nextMove = 0;
    // Once the moves are used up, the remaining glyphs stay where they are.
    const auto move = [&] { return nextMove < spacing.moves.size() ? spacing.moves[nextMove++] : 0; };
    const auto advance = [&](const RealPoint& by) { at = {at.x + by.x, at.y + by.y}; };
    // Codes of two bytes have the high byte first: 1 and 2 give 258. An odd last byte is ignored.
    for (size_t i = 0; i + font.bytes <= codes.size(); i += font.bytes) {
        const int code = font.bytes == 2 ? codes[i] << 8 | codes[i + 1] : codes[i];
        const Glyph* glyph = findIn(font.glyphs, code);
        if (glyph) event.glyphs.push_back({glyph, at});
        if (spacing.which) {
            // x has to be taken before y. If `which` is 3, the moves 5, 1, 7, 2 give (5, 1) and
            // then (7, 2).
            const double x = spacing.which & 1 ? move() : 0;
            advance(spacing.units.way({x, spacing.which & 2 ? move() : 0}));
        } else {
            const bool isMeant = code == spacing.character;
            if (glyph) advance(event.matrix.way(glyph->advance));
            // Added even for codes without a glyph. If x is 1 and characterX is 3 for code 32,
            // that code moves by 4 more and the others by 1.
            advance(spacing.units.way(
                {spacing.x + (isMeant ? spacing.characterX : 0), spacing.y + (isMeant ? spacing.characterY : 0)}));
        }
    }
    event.end = at;
}

// ---- pictures -------------------------------------------------------------------------------------------------------

void EventReader::readImage(EventLine& line) {
    ImageSamples samples;
    imageEvent = {readClipNumber(line)};
    imageTransfer = transfer;
    samples.columns = line.integer(1, longestSide);
    samples.rows = line.integer(1, longestSide);
    samples.bits = line.integer(1, 16);
    samples.components = line.integer(1, 64);
    samples.sources.resize(size_t(line.integer(1, 64)));
    imageEvent.place = line.matrix();
    samples.space = line.value();
    samples.decode = line.value().numbers();
    samples.maskedColors = line.value().numbers();
    // Taken out even if this line is invalid, so the mask can't end up in a later picture.
    samples.mask = std::exchange(mask, std::nullopt);
    // Either one source holds all components, or each has its own: 3 components need 1 or 3
    // sources.
    if (!line.failed() && (samples.sources.size() == 1 || int(samples.sources.size()) == samples.components))
        image = std::move(samples);
    if (image) image->begin();
}

void EventReader::readMask(EventLine& line) {
    ImageSamples samples;
    imageEvent = {readClipNumber(line)};
    samples.columns = line.integer(1, longestSide);
    samples.rows = line.integer(1, longestSide);
    samples.bits = 1;
    samples.decode = {line.number()};
    imageEvent.place = line.matrix();
    // The transfer is already applied to this colour by readInk().
    imageEvent.ink = readInk(line);
    if (!line.failed()) image = std::move(samples);
}

void EventReader::readMaskOfImage(EventLine& line) {
    ImageMask next;
    next.place = ImageMask::Place(line.integer(1, 3));
    next.columns = line.integer(1, longestSide);
    next.rows = line.integer(1, longestSide);
    next.paintsOnes = line.number() != 0;
    if (!line.failed()) mask = std::move(next);
}

// The data of a mask comes before the line of its picture, which moves the mask into the samples.
// Without a picture or mask the bytes are dropped, but take() has still counted them, so the next
// line is found.
void EventReader::takeData(std::span<const uint8_t> bytes) {
    if (image)
        image->take(bytes, dataLeft == 0);
    else if (mask)
        mask->data.insert(mask->data.end(), bytes.begin(), bytes.end());
}

void EventReader::finishImage() {
    if (!image) return;
    ImageSamples samples = std::move(*image);
    // A moved-from optional still has a value; without the reset, the next line would paint the
    // picture again.
    image.reset();
    imageEvent.cells = cellsOf(samples);
    if (!imageEvent.cells) return;
    if (imageTransfer && !imageEvent.cells->isMask) imageTransfer->applyTo(*imageEvent.cells);
    const int rows = samples.mask ? samples.rows : imageEvent.cells->rows;
    // Lets the unit square cover the samples. Without a mask the rows of the cells count, not the
    // announced ones: if there are 40 instead of 100, the picture gets lower and isn't stretched.
    imageEvent.place = Matrix{double(samples.columns), 0, 0, double(rows), 0, 0}.then(imageEvent.place);
    paint(std::move(imageEvent));
}

// ---- cells and gradients --------------------------------------------------------------------------------------------

void EventReader::readGradient(EventLine& line) {
    // `transfer` stands last because reading the clip sets it.
    GradientEvent event{readClipNumber(line), line.matrix(), std::make_shared<Value>(line.value()), transfer};
    if (!line.failed()) paint(std::move(event));
}

void EventReader::readPatternGradient(EventLine& line) {
    const int number = line.integer(1, highestNumber);
    Cell cell;
    cell.matrix = line.matrix();
    cell.gradient = std::make_shared<Value>(line.value());
    const size_t size = bytesOf(*cell.gradient);
    if (!line.failed()) knownPatterns[number] = &keep(cells, std::move(cell), size);
}

void EventReader::beginCell(EventLine& line, bool isGlyph) {
    if (openCells.size() >= deepestCells) return;
    // The deque keeps this address valid while nested cells are added.
    Cell& cell = keep(cells, Cell());
    OpenCell open{&cell, line.integer(1, highestNumber)};
    if (isGlyph) {
        open.code = line.integer(0, 0xFFFF);
    } else {
        constexpr int uncolored = 2;
        cell.hasOwnColors = line.integer(1, 2) != uncolored;
        cell.stepX = line.number();
        cell.stepY = line.number();
        cell.box.add(line.point());
        cell.box.add(line.point());
        cell.matrix = line.matrix();
    }
    openCells.push_back(open);
}

void EventReader::endCell(EventLine& line) {
    if (openCells.empty()) return;
    const OpenCell open = openCells.back();
    openCells.pop_back();
    if (open.code < 0) {
        // Registered only at its end, so an object inside the pattern that uses the same number
        // never gets the pattern itself.
        knownPatterns[open.number] = open.cell;
        return;
    }
    const bool isUsable = line.integer(0, 1) != 0;
    Glyph glyph{{}, {}, line.point()};
    const auto font = knownFonts.find(open.number);
    if (!isUsable || line.failed() || font == knownFonts.end()) return;
    open.cell->hasOwnColors = false;
    // A glyph of plain areas becomes an outline, like those of readGlyph(). Otherwise its cell is
    // kept. Both take the colour of the text.
    if (auto outline = outlineOf(*open.cell))
        glyph.outline = std::move(*outline);
    else
        glyph.cell = open.cell;
    glyph.bounds = glyph.outline.controlBounds();
    const size_t size = bytesOf(glyph.outline);
    font->second.glyphs[open.code] = &keep(glyphs, std::move(glyph), size);
}

void EventReader::readPaper(char kind, EventLine& line) {
    const RealPoint size = line.point();
    if (line.failed()) return;
    // The listener learns the size before the page ends. An invalid line does neither.
    listener->usePaper(size);
    if (kind == 'P') listener->endPage();
}
