#include "graphic_filters/import/psimport/event_reader.h"

#include <array>
#include <utility>

#include "graphic_filters/import/psimport/bitmap_outline.h"
#include "graphic_filters/import/psimport/color_space.h"

namespace {
constexpr size_t longestLine = 64 << 20;
constexpr size_t deepestCells = 20;
constexpr int highestNumber = 1 << 30;
constexpr int longestSide = 1 << 20; // of a picture, in pixels

// What a cell of one colour covers, when areas alone do.
std::optional<Path> outlineOf(const Cell& cell) {
    Path whole;
    for (const PaintEvent& event : cell.events) {
        const auto* fill = std::get_if<FillEvent>(&event);
        const auto* image = std::get_if<ImageEvent>(&event);
        if (fill && !fill->isEvenOdd && !fill->clip && !fill->ink.pattern)
            whole.add(fill->path, {});
        else if (image && image->cells->isMask && !image->clip && !image->ink.pattern)
            whole.add(outlineOfBits(*image->cells), image->place);
        else
            return std::nullopt;
    }
    return whole;
}
} // namespace

bool EventReader::take(std::span<const uint8_t> bytes) {
    std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    for (size_t end; (end = text.find('\n')) != text.npos; text.remove_prefix(end + 1)) {
        if (begun.empty()) {
            line(text.substr(0, end));
            continue;
        }
        begun += text.substr(0, end);
        line(begun);
        begun.clear();
    }
    begun += text;
    return begun.size() <= longestLine;
}

void EventReader::finish() { finishImage(); }

void EventReader::line(std::string_view text) {
    if (text.empty()) return;
    const char kind = text.front();
    EventLine line(text.substr(1));
    if (readPath(kind, line)) return;
    if (kind == 'd') {
        takeData(line.bytes());
        return;
    }
    finishImage();
    switch (kind) {
    case 'k': readClip(line, false); break;
    case 'K': readClip(line, true); break;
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
    case 'P': endPage(line); break;
    case 'E': ended = true; break;
    case '!': failure = line.rest(); break;
    default: break;
    }
    path.clear();
}

bool EventReader::readPath(char kind, EventLine& line) {
    switch (kind) {
    case 'm': path.add(Path::Move, {line.point()}); break;
    case 'l': path.add(Path::Line, {line.point()}); break;
    case 'c': {
        const RealPoint first = line.point(), second = line.point();
        path.add(Path::Curve, {first, second, line.point()});
        break;
    }
    case 'h': path.add(Path::Close); break;
    default: return false;
    }
    return true;
}

int EventReader::readClipNumber(EventLine& line) {
    const int number = line.integer(0, highestNumber);
    return tables.clips.contains(number) ? number : 0;
}

Ink EventReader::readInk(EventLine& line) {
    Ink ink;
    const bool isPattern = line.word() == "Pattern";
    if (isPattern) ink.pattern = line.integer(-1, highestNumber);
    if (!tables.patterns.contains(ink.pattern)) ink.pattern = 0;
    const std::vector<double> parts = line.numbers();
    if (isPattern) {
        ink.color = ColorSpace({}, parts.size()).color(parts); // of the space below, which isn't told
    } else if (line.word() == "~") {
        ink.color = ColorSpace(line.value()).color(parts);
    } else {
        const double red = line.number(), green = line.number();
        ink.color = ColorSpace({}, 3).color(std::array{red, green, line.number()});
    }
    return ink;
}

void EventReader::paint(PaintEvent event) {
    if (cells.empty())
        listener.paint(event, tables);
    else
        cells.back().cell->events.push_back(std::move(event));
}

void EventReader::readClip(EventLine& line, bool isEvenOdd) {
    const int number = line.integer(1, highestNumber), parent = readClipNumber(line);
    if (line.failed() || parent >= number) return; // so that none is its own parent
    Clip clip{std::move(path), isEvenOdd, parent, {}};
    clip.bounds = clip.path.bounds();
    if (parent) clip.bounds = clip.bounds.within(tables.clips[parent].bounds);
    tables.clips[number] = std::move(clip);
}

void EventReader::readFill(EventLine& line, bool isEvenOdd) {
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
    line.number(); // the miter limit
    event.pen = line.linear();
    event.dashOffset = line.number();
    for (int left = line.integer(0, 1000); left > 0 && !line.failed(); --left)
        event.dashes.push_back(line.number());
    event.ink = readInk(line);
    if (!line.failed() && !event.path.isEmpty()) paint(std::move(event));
}

void EventReader::readFont(EventLine& line) {
    const int number = line.integer(1, highestNumber);
    Font font;
    font.type = line.integer(0, 100);
    font.units = line.number();
    font.isLatin = line.integer(0, 1) != 0;
    const bool isOutlined = line.integer(0, 3) == 2;
    const double width = line.number();
    if (isOutlined) font.strokeWidth = width;
    font.name = line.rest();
    if (!line.failed() && font.units > 0) tables.fonts[number] = std::move(font);
}

void EventReader::readGlyph(EventLine& line) {
    const int font = line.integer(1, highestNumber), code = line.integer(0, 0xFFFF);
    Glyph glyph{std::move(path), line.point(), line.integer(-1, 0x10FFFF), {}};
    const auto found = tables.fonts.find(font);
    if (!line.failed() && found != tables.fonts.end()) found->second.glyphs[code] = std::move(glyph);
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
    if (line.failed()) spacing = {};
}

void EventReader::readText(EventLine& line) {
    TextEvent event;
    event.font = line.integer(1, highestNumber);
    event.clip = readClipNumber(line);
    event.codes = line.bytes();
    event.matrix = line.matrix();
    event.ink = readInk(line);
    event.spacing = std::exchange(spacing, {});
    if (!line.failed() && tables.fonts.contains(event.font)) paint(std::move(event));
}

// ---- pictures -------------------------------------------------------------------------------------------------------

void EventReader::readImage(EventLine& line) {
    ImageSamples samples;
    imageEvent = {readClipNumber(line)};
    samples.columns = line.integer(1, longestSide);
    samples.rows = line.integer(1, longestSide);
    samples.bits = line.integer(1, 16);
    samples.components = line.integer(1, 64);
    samples.sources.resize(size_t(line.integer(1, 64)));
    imageEvent.place = line.matrix();
    samples.space = line.value();
    samples.decode = line.value().numbers();
    samples.maskedColors = line.value().numbers();
    samples.mask = std::exchange(mask, std::nullopt);
    if (!line.failed() && (samples.sources.size() == 1 || int(samples.sources.size()) == samples.components))
        image = std::move(samples);
}

void EventReader::readMask(EventLine& line) {
    ImageSamples samples;
    imageEvent = {readClipNumber(line)};
    samples.columns = line.integer(1, longestSide);
    samples.rows = line.integer(1, longestSide);
    samples.bits = 1;
    samples.decode = {line.number()};
    imageEvent.place = line.matrix();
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

void EventReader::takeData(const Bytes& bytes) {
    if (image)
        image->take(bytes);
    else if (mask)
        mask->data.insert(mask->data.end(), bytes.begin(), bytes.end());
}

void EventReader::finishImage() {
    if (!image) return;
    const ImageSamples samples = std::move(*image);
    image.reset();
    imageEvent.cells = cellsOf(samples);
    if (!imageEvent.cells) return;
    const int rows = samples.mask ? samples.rows : imageEvent.cells->rows;
    imageEvent.place = Affine{double(samples.columns), 0, 0, double(rows), 0, 0}.then(imageEvent.place);
    paint(std::move(imageEvent));
}

// ---- cells and gradients --------------------------------------------------------------------------------------------

void EventReader::readGradient(EventLine& line) {
    GradientEvent event{readClipNumber(line), line.matrix(), std::make_shared<Value>(line.value())};
    if (!line.failed()) paint(std::move(event));
}

void EventReader::readPatternGradient(EventLine& line) {
    const int number = line.integer(1, highestNumber);
    auto cell = std::make_shared<Cell>();
    cell->matrix = line.matrix();
    cell->gradient = std::make_shared<Value>(line.value());
    if (!line.failed()) tables.patterns[number] = std::move(cell);
}

void EventReader::beginCell(EventLine& line, bool isGlyph) {
    OpenCell open{std::make_shared<Cell>(), line.integer(1, highestNumber)};
    Cell& cell = *open.cell;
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
    if (cells.size() < deepestCells) cells.push_back(std::move(open));
}

void EventReader::endCell(EventLine& line) {
    if (cells.empty()) return;
    const OpenCell open = std::move(cells.back());
    cells.pop_back();
    if (open.code < 0) {
        tables.patterns[open.number] = open.cell;
        return;
    }
    const bool isUsable = line.integer(0, 1) != 0;
    Glyph glyph{{}, line.point(), -1, nullptr};
    const auto font = tables.fonts.find(open.number);
    if (!isUsable || line.failed() || font == tables.fonts.end()) return;
    open.cell->hasOwnColors = false;
    if (auto outline = outlineOf(*open.cell))
        glyph.outline = std::move(*outline);
    else
        glyph.cell = open.cell;
    font->second.glyphs[open.code] = std::move(glyph);
}

void EventReader::endPage(EventLine& line) {
    const double width = line.number(), height = line.number();
    if (!line.failed()) listener.endPage(width, height);
}
