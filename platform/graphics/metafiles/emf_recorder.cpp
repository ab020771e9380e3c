/*
 * Turns drawing calls into the bytes of an enhanced metafile. The buffer starts with room for the
 * header, each call appends records through the Record class, and finish() adds the end record and
 * fills in the header, so it must come last. Pens, brushes and fonts pass through a shared object
 * list that gives them indices and remembers which ones are selected. Code that needs another
 * object for a moment selects it, writes its record and goes back to the remembered one.
 */
#include "platform/graphics/metafiles/emf_recorder.h"

#include <bit>
#include <cmath>

#include "platform/base/text.h"
#include "platform/graphics/copy.h"
#include "platform/graphics/font.h"
#include "platform/graphics/metafiles/symbol_text.h"
#include "platform/graphics/text_line.h"

namespace {
// Calls whose numbers are written unchanged.
struct Plain {
    DrawCall call;
    Emf function;
};
// The values are copied one by one, so a call belongs here only if its numbers have the count and
// order of the record's fields.
constexpr Plain plainCalls[] = {
    {DrawCall::SaveDC, Emf::SaveDC},
    {DrawCall::SetMapMode, Emf::SetMapMode},
    {DrawCall::SetWindowOrg, Emf::SetWindowOrg},
    {DrawCall::SetWindowExt, Emf::SetWindowExt},
    {DrawCall::SetViewportOrg, Emf::SetViewportOrg},
    {DrawCall::SetViewportExt, Emf::SetViewportExt},
    {DrawCall::SetROP2, Emf::SetROP2},
    {DrawCall::SetBkMode, Emf::SetBkMode},
    {DrawCall::SetBkColor, Emf::SetBkColor},
    {DrawCall::SetTextColor, Emf::SetTextColor},
    {DrawCall::SetPolyFillMode, Emf::SetPolyFillMode},
    {DrawCall::SetStretchBltMode, Emf::SetStretchBltMode},
    {DrawCall::SetTextAlign, Emf::SetTextAlign},
    {DrawCall::SetBrushOrg, Emf::SetBrushOrg},
    {DrawCall::MoveTo, Emf::MoveTo},
    {DrawCall::LineTo, Emf::LineTo},
    {DrawCall::SetPixel, Emf::SetPixel},
    {DrawCall::FloodFill, Emf::ExtFloodFill},
    {DrawCall::IntersectClipRect, Emf::IntersectClipRect},
    {DrawCall::ExcludeClipRect, Emf::ExcludeClipRect},
    {DrawCall::OffsetClipRgn, Emf::OffsetClipRgn},
    {DrawCall::BeginPath, Emf::BeginPath},
    {DrawCall::CloseFigure, Emf::CloseFigure},
    {DrawCall::EndPath, Emf::EndPath},
    {DrawCall::AbortPath, Emf::AbortPath},
    {DrawCall::SelectClipPath, Emf::SelectClipPath},
};

// Calls whose records store the rectangle with its right and bottom edge included.
constexpr Plain boxCalls[] = {
    {DrawCall::Rectangle, Emf::Rectangle},
    {DrawCall::RoundRect, Emf::RoundRect},
    {DrawCall::Ellipse, Emf::Ellipse},
    {DrawCall::Arc, Emf::Arc},
    {DrawCall::Pie, Emf::Pie},
    {DrawCall::Chord, Emf::Chord},
};

// Calls whose records begin with the bounds of the drawing.
constexpr Plain boundedCalls[] = {
    {DrawCall::FillPath, Emf::FillPath},
    {DrawCall::StrokePath, Emf::StrokePath},
    {DrawCall::StrokeAndFillPath, Emf::StrokeAndFillPath},
    {DrawCall::Polyline, Emf::Polyline},
    {DrawCall::PolylineTo, Emf::PolylineTo},
    {DrawCall::PolyPolyline, Emf::PolyPolyline},
    {DrawCall::PolyBezier, Emf::PolyBezier},
    {DrawCall::PolyBezierTo, Emf::PolyBezierTo},
    {DrawCall::Polygon, Emf::Polygon},
    {DrawCall::PolyPolygon, Emf::PolyPolygon},
};

// Returns null if the table lacks the call, which lets numbers() try one table after another.
const Plain* find(std::span<const Plain> table, DrawCall call) {
    const auto found = std::ranges::find(table, call, &Plain::call);
    return found == table.end() ? nullptr : &*found;
}
} // namespace

// Collects one record and appends it to the file when it is destroyed. A temporary is therefore
// written at the end of its statement, and a named record at the end of its block. If another
// record is written while a named one is still alive, it lands in front of it.
class EmfRecorder::Record : public ByteWriter {
public:
    Record(EmfRecorder& owner, Emf function, std::initializer_list<int> values = {})
        : owner(owner) {
        u32(uint32_t(function));
        // Holds the place of the record's size, which the destructor writes at offset 4.
        u32(0);
        for (int value : values)
            u32(uint32_t(value));
    }
    ~Record() {
        fillTo(4);
        // Records are padded to a multiple of 4 bytes before they are measured. The pixel rows
        // count towards the size although they are not in this writer.
        putU32(4, uint32_t(size() + rows.size()));
        // Reserves twice what is needed, so that the next records don't move a large photograph in memory again.
        std::vector<uint8_t>& all = owner.out.bytes;
        const size_t needed = all.size() + size() + rows.size();
        if (needed > all.capacity()) all.reserve(needed * 2);
        owner.out.add(bytes);
        owner.out.add(rows);
        ++owner.recordCount;
    }
    // An empty rectangle tells players to calculate the bounds themselves.
    void noBounds() { box({0, 0, -1, -1}); }
    void box(const RECT& rect) {
        for (int value : {rect.left, rect.top, rect.right, rect.bottom})
            u32(uint32_t(value));
    }
    // Writes the identity matrix as the bits of six floats; 0x3F800000 is 1.0.
    void plainTransform() {
        constexpr uint32_t one = 0x3F800000;
        for (uint32_t value : {one, 0u, 0u, one, 0u, 0u})
            u32(value);
    }
    // Writes the offsets of the bitmap that will follow at `at`.
    void bitmapPlaces(size_t at, const PixelMemory& pixels) {
        // The head is 40 bytes plus 4 for each color: 1064 for 256 colors, 40 without a color
        // table. With the bitmap at 80 and no colors, the four numbers are 80, 40, 120 and the
        // size of the pixels.
        const size_t head = sizeof(BITMAPINFOHEADER) + pixels.colors.size() * sizeof(RGBQUAD);
        for (size_t value : {at, head, at + head, pixels.byteCount()})
            u32(uint32_t(value));
    }
    // To be called last. The pixels must exist until the record is written.
    void bitmap(const PixelMemory& pixels) {
        writeDibHead(*this, pixels);
        // Keeps a view of the rows, which the destructor adds straight to the file, so a large
        // picture isn't copied into this writer first. Anything written to the record after this
        // would end up between the head and the rows.
        rows = dibRows(pixels);
    }
    // Writes 32 bytes of head, made of four numbers and the enclosing box, then 16 bytes for each
    // rectangle. Callers state this size in a field of their own before the call, and the two must
    // agree: two rectangles make 64.
    void region(std::span<const RECT> rects) {
        constexpr int headSize = 32, rectangles = 1;
        for (size_t value : {size_t(headSize), size_t(rectangles), rects.size(), rects.size() * sizeof(RECT)})
            u32(uint32_t(value));
        box(Region(rects).box());
        for (const RECT& rect : rects)
            box(rect);
    }

private:
    EmfRecorder& owner;
    // Stays empty in records without a bitmap.
    std::span<const uint8_t> rows;
};

// Leaves room for the header, whose sizes and counts are known only at the end.
EmfRecorder::EmfRecorder() { out.bytes.resize(emfHeaderBytes); }

// Completes the file and hands over its bytes. The buffer is moved out, so the recorder cannot go
// on afterwards.
std::vector<uint8_t> EmfRecorder::finish(const std::optional<RECT>& frame, const RECT& bounds) {
    // The last number repeats the size of this record: 8 bytes of head and 12 of values.
    Record(*this, Emf::End, {0, 16, 20});
    const DeviceInfo device = context->sink().device();
    // An inch has 25.4 millimeters: 1920 pixels at 96 dots per inch give 508.
    const auto millimeters = [](int pixels, int dots) { return int(std::lround(pixels * 25.4 / dots)); };
    const SIZE size{millimeters(device.pixels.cx, device.dotsPerInch.cx),
                    millimeters(device.pixels.cy, device.dotsPerInch.cy)};
    // The frame is measured in hundredths of a millimeter: 960 of 1920 pixels on a width of 508 mm
    // give 25400. The product is a double, since it could exceed an int.
    const auto frameUnits = [](int pixels, int whole, int length) {
        return int(std::lround(pixels * 100.0 * length / whole));
    };
    const RECT own{
        frameUnits(bounds.left, device.pixels.cx, size.cx), frameUnits(bounds.top, device.pixels.cy, size.cy),
        frameUnits(bounds.right, device.pixels.cx, size.cx), frameUnits(bounds.bottom, device.pixels.cy, size.cy)};
    ByteWriter header;
    header.u32(uint32_t(Emf::Header));
    header.u32(emfHeaderBytes);
    const auto box = [&](const RECT& rect) {
        for (int value : {rect.left, rect.top, rect.right, rect.bottom})
            header.u32(uint32_t(value));
    };
    // Some readers scale the bounds of the drawing to the frame, so with a given frame the bounds cover all of it.
    const auto pixels = [](int units, int whole, int length) {
        // Reverses frameUnits: 25400 on the same device gives 960 pixels again.
        return int(std::lround(units * double(whole) / (100.0 * length)));
    };
    const RECT whole =
        frame ? RECT{pixels(frame->left, device.pixels.cx, size.cx), pixels(frame->top, device.pixels.cy, size.cy),
                     pixels(frame->right, device.pixels.cx, size.cx), pixels(frame->bottom, device.pixels.cy, size.cy)}
              : bounds;
    // The header stores the bounds with their right and bottom edge included, hence the
    // subtraction.
    box({whole.left, whole.top, whole.right - 1, whole.bottom - 1});
    box(frame.value_or(own));
    header.u32(emfSignature);
    constexpr uint32_t version = 0x10000;
    header.u32(version);
    header.u32(uint32_t(out.size()));
    header.u32(recordCount);
    header.u16(int(objects.count()) + 1); // index 0 is the metafile itself
    header.u16(0);
    // The zeros stand for a description, a palette and a pixel format, none of which the file has.
    // The last two numbers are the device size in micrometers, so 508 mm becomes 508000.
    for (int value :
         {0, 0, 0, device.pixels.cx, device.pixels.cy, size.cx, size.cy, 0, 0, 0, size.cx * 1000, size.cy * 1000})
        header.u32(uint32_t(value));
    // Overwrites the room left by the constructor. The header must be exactly emfHeaderBytes long;
    // a longer one would run into the first record.
    std::ranges::copy(header.bytes, out.bytes.begin());
    return std::move(out.bytes);
}

// The record of each object begins with its index, counted from 1.
int EmfRecorder::placeOf(Emf function, const ByteWriter& parameters) {
    // Objects are compared by record type and bytes, so an equal pen, brush or font is written
    // once and used again under its index.
    const auto place = objects.find(uint32_t(function), parameters.bytes);
    // The old object must go before the new one takes over its index, so the two records have to
    // stay in this order. Indices in the list start at 0 and those in the file at 1.
    if (place.replaces) Record(*this, Emf::DeleteObject, {place.index + 1});
    if (place.isNew) Record(*this, function, {place.index + 1}).add(parameters.bytes);
    return place.index;
}

// Writes the selection without changing objects.selected, which is what makes a temporary
// selection possible.
void EmfRecorder::choose(int place) { Record(*this, Emf::SelectObject, {place + 1}); }

int EmfRecorder::penPlace(const Pen& pen) {
    ByteWriter record;
    // The simple record has no room for dashes or geometric styles, so such pens take the extended
    // one below.
    if (!(pen.style & PS_GEOMETRIC) && pen.kind() != PS_USERSTYLE) {
        // The zero is the second coordinate of the width, which createPen in the player skips.
        for (int value : {pen.kind(), pen.width, 0, int(pen.color)})
            record.u32(uint32_t(value));
        return placeOf(Emf::CreatePen, record);
    }
    // The first four zeros say that there is no pattern bitmap. The zeros around the color are a
    // solid brush style and no hatch.
    for (int value : {0, 0, 0, 0, pen.style, pen.width, 0, int(pen.color), 0, int(pen.dashes.size())})
        record.u32(uint32_t(value));
    for (DWORD dash : pen.dashes)
        record.u32(dash);
    return placeOf(Emf::ExtCreatePen, record);
}

int EmfRecorder::brushPlace(const Brush& brush) {
    ByteWriter record;
    if (brush.kind != Brush::Pattern) {
        // The kind is written as the style number, so its values must match the ones the player
        // reads: 0 solid, 1 null, 2 hatched.
        for (int value : {int(brush.kind), int(brush.color), brush.hatch})
            record.u32(uint32_t(value));
        return placeOf(Emf::CreateBrushIndirect, record);
    }
    const PixelMemory& pixels = *brush.pattern.pixels;
    // Offsets count from the start of the finished record. Its head has eight numbers: type, size,
    // index, color use and the four places. The first three are not in this writer, because
    // placeOf() and Record add them.
    constexpr size_t recordHead = 32;
    const size_t head = sizeof(BITMAPINFOHEADER) + pixels.colors.size() * sizeof(RGBQUAD);
    for (size_t value : {size_t(0), recordHead, head, recordHead + head, pixels.byteCount()})
        record.u32(uint32_t(value));
    writeDibHead(record, pixels);
    // The rows are copied here, unlike in Record::bitmap, because the object list compares the
    // complete bytes to find an equal pattern.
    record.add(dibRows(pixels));
    return placeOf(brush.pattern.monochrome ? Emf::CreateMonoBrush : Emf::CreateDibPatternBrush, record);
}

// Remembers the place as well as writing it, so that fills with another brush and symbol text can
// return to the selected object.
void EmfRecorder::select(const Pen& pen) { choose(objects.selected.pen = penPlace(pen)); }
void EmfRecorder::select(const Brush& brush) { choose(objects.selected.brush = brushPlace(brush)); }

void EmfRecorder::select(const LOGFONT& font) { choose(objects.selected.font = fontPlace(font)); }

int EmfRecorder::fontPlace(const LOGFONT& font) {
    ByteWriter record;
    for (int value : {font.lfHeight, font.lfWidth, font.lfEscapement, font.lfOrientation, font.lfWeight})
        record.u32(uint32_t(value));
    for (int value : {int(font.lfItalic), int(font.lfUnderline), int(font.lfStrikeOut), int(font.lfCharSet), 0, 0, 0,
                      int(font.lfPitchAndFamily)})
        record.u8(value);
    std::u16string face = toUtf16(font.lfFaceName);
    // The field for the name has 32 units, and the last one must stay zero to end it.
    face.resize(std::min<size_t>(face.size(), 31));
    for (char16_t unit : face)
        record.u16(unit);
    constexpr size_t wholeDescription = 320; // including the full name and the classification, which are left empty
    // Fills the rest with zeros, which also ends the name.
    record.bytes.resize(wholeDescription);
    return placeOf(Emf::ExtCreateFontIndirect, record);
}

void EmfRecorder::selectClip(std::span<const RECT> pixels, int mode) {
    constexpr int regionHead = 32;
    // The size comes before the mode, in the order in which selectClip in the player reads them.
    Record record(*this, Emf::ExtSelectClipRgn, {regionHead + int(pixels.size_bytes()), mode});
    record.region(pixels);
}

void EmfRecorder::fill(std::span<const RECT> region, const Brush& brush) {
    // This may write records of its own to create the brush, and they precede the fill that names
    // it. The fill refers to the brush by index, so the selection doesn't change.
    const int place = brushPlace(brush);
    constexpr size_t regionHead = 32;
    Record record(*this, Emf::FillRgn);
    record.noBounds();
    record.u32(uint32_t(regionHead + region.size_bytes()));
    record.u32(uint32_t(place + 1));
    record.region(region);
}

void EmfRecorder::gradient(std::span<const TRIVERTEX> corners, std::span<const DWORD> mesh, UINT mode) {
    // A triangle takes three indices and a rectangle two, so a mesh of six indices is two
    // triangles or three rectangles.
    const size_t indices = mode == GRADIENT_FILL_TRIANGLE ? 3 : 2;
    Record record(*this, Emf::GradientFill);
    record.noBounds();
    for (size_t value : {corners.size(), mesh.size() / indices, size_t(mode)})
        record.u32(uint32_t(value));
    for (const TRIVERTEX& corner : corners) {
        record.u32(uint32_t(corner.x));
        record.u32(uint32_t(corner.y));
        for (WORD value : {corner.Red, corner.Green, corner.Blue, corner.Alpha})
            record.u16(value);
    }
    for (DWORD index : mesh)
        record.u32(index);
}

// The stored size is that of the data without padding: 5 bytes are announced as 5, while the
// record grows from 17 to 20.
void EmfRecorder::comment(std::span<const uint8_t> data) { Record(*this, Emf::Comment, {int(data.size())}).add(data); }

// The record fills with whichever brush is selected, so another brush is selected around it. An
// operation that doesn't read a pattern needs no brush and leaves the selection alone.
void EmfRecorder::fill(const RECT& area, const Brush& brush, DWORD rop) {
    int& selected = objects.selected.brush;
    const int place = readsPattern(tableOf(rop)) ? brushPlace(brush) : selected;
    if (place != selected) choose(place);
    {
        // The block ends the record here, so that it is written before the selection below goes
        // back.
        Record record(*this, Emf::BitBlt);
        record.noBounds();
        for (int value : {area.left, area.top, area.width(), area.height(), int(rop), 0, 0})
            record.u32(uint32_t(value));
        record.plainTransform();
        // Six zeros for the background color, the color use and the places of a source bitmap,
        // which a plain fill lacks.
        for (int i = 0; i < 6; ++i)
            record.u32(0);
    }
    // If no brush was selected in the file yet, there is nothing to return to. The brush of the
    // context is then written, selected and remembered.
    if (place != selected) choose(selected >= 0 ? selected : selected = brushPlace(*context->state.brush.object));
}

// Tries the tables in turn, then the calls that need special treatment. A call found nowhere
// writes nothing.
void EmfRecorder::numbers(DrawCall call, std::span<const int> values) {
    // The list of objects saves its selections along with the device state, because restoring
    // brings back the earlier pen, brush and font as well. The record itself comes from the plain
    // table.
    if (call == DrawCall::SaveDC) objects.save();
    if (const Plain* plain = find(plainCalls, call)) {
        Record record(*this, plain->function);
        for (int value : values)
            record.u32(uint32_t(value));
    } else if (const Plain* box = find(boxCalls, call)) {
        Record record(*this, box->function);
        // Only the right and bottom edge are reduced: a rectangle of 10, 10, 50, 40 is stored as
        // 10, 10, 49, 39. Later values, such as the corner size or the ends of an arc, stay as
        // they are.
        for (size_t i = 0; i < values.size(); ++i)
            record.u32(uint32_t(i == 2 || i == 3 ? values[i] - 1 : values[i]));
    } else if (const Plain* path = find(boundedCalls, call)) {
        Record(*this, path->function).noBounds();
    } else if (call == DrawCall::RestoreDC) {
        // The list decides how far back the record goes; with 0 nothing is written.
        if (const int back = objects.restore(values[0])) Record(*this, Emf::RestoreDC, {back});
    } else if (call == DrawCall::RemoveClip) {
        Record(*this, Emf::ExtSelectClipRgn, {0, RGN_COPY});
    } else if (call == DrawCall::SetMiterLimit) {
        // The record has whole numbers only.
        Record(*this, Emf::SetMiterLimit, {std::max((values[0] + 500) / 1000, 1)});
    }
}

void EmfRecorder::points(DrawCall call, std::span<const POINT> points, std::span<const int> counts) {
    const Plain* shape = find(boundedCalls, call);
    if (!shape) return;
    Record record(*this, shape->function);
    record.noBounds();
    // Records with several shapes begin with the number of shapes, then the total of points, then
    // the points of each shape. A triangle and a square give 2, 7, 3, 4. For other calls counts
    // must be empty, since the loop below writes whatever it holds.
    if (call == DrawCall::PolyPolygon || call == DrawCall::PolyPolyline) record.u32(uint32_t(counts.size()));
    record.u32(uint32_t(points.size()));
    for (int count : counts)
        record.u32(uint32_t(count));
    for (const POINT& point : points) {
        record.u32(uint32_t(point.x));
        record.u32(uint32_t(point.y));
    }
}

void EmfRecorder::text(const RecordedText& recorded) {
    LOGFONT font = (context->state.font ? *context->state.font.object : *interfaceFont()).description();
    // Before the first font is selected, players would use a default of their own, so the current
    // font is written now.
    if (objects.selected.font < 0) select(font);
    if (!hasSigns(font)) return writeText(recorded, toUtf16(recorded.text));
    std::u16string units;
    // Text that the symbol font can show is stored as its byte codes, moved to 0xF000: byte 0xB7
    // becomes 0xF0B7. The cast matters where char is signed, as the same byte would otherwise give
    // 0xEFB7. Other text goes out in a font for letters.
    if (const auto signs = symbolBytes(font, recorded.text)) {
        font.lfCharSet = symbolCharset;
        for (const char sign : *signs)
            units += char16_t(0xF000 + uint8_t(sign));
    } else {
        font = fontForLetters(font);
        units = toUtf16(recorded.text);
    }
    choose(fontPlace(font));
    writeText(recorded, units);
    // Returns to the font the drawing selected, which choose() has left in the list.
    choose(objects.selected.font);
}

void EmfRecorder::writeText(const RecordedText& recorded, std::u16string_view units) {
    const TextLine line = setLine(*context, recorded.text, recorded.advances);
    const DeviceScale scale = scaleOf(*context);

    // The text begins after 76 bytes of fixed fields, so this number must change if fields are
    // added or removed below.
    constexpr uint32_t compatible = 1, textAt = 76;
    Record record(*this, Emf::ExtTextOutW);
    record.noBounds();
    record.u32(compatible);
    record.u32(0x3F800000);
    record.u32(0x3F800000);
    // Rounds the end of the text up to a multiple of 4: three units end at 82, so the widths begin
    // at 84. The padding after the text has to arrive at the same place.
    const uint32_t advancesAt = (textAt + uint32_t(units.size()) * 2 + 3) / 4 * 4;
    // Filling and clipping make sense only with a rectangle, and the other options are not stored.
    const UINT options = recorded.rect ? recorded.options & (ETO_OPAQUE | ETO_CLIPPED) : 0;
    for (uint32_t value : {uint32_t(recorded.x), uint32_t(recorded.y), uint32_t(units.size()), textAt, options})
        record.u32(value);
    record.box(recorded.rect ? *recorded.rect : RECT{0, 0, -1, -1});
    record.u32(advancesAt);
    for (char16_t unit : units)
        record.u16(unit);
    record.fillTo(4);
    // Stores the width of each character, since players may use another font: so the line keeps its length.
    long before = 0; // 64 bits, since letters of a damaged line may lie anywhere
    size_t unit = 0;
    for (size_t i = 0; i < line.count() && unit < units.size(); ++i) {
        // Rounds the end of each character, not its width, so that errors don't add up: ends at
        // 3.4, 6.8 and 10.2 give widths of 3, 4 and 3, together 10.
        const long end = std::lround(line.character(i).reach / scale.x);
        record.u32(uint32_t(end - before));
        before = end;
        // A character outside the basic plane takes two units but has one width. The second unit
        // gets 0, which keeps one number for each unit.
        const bool pair = units[unit] >= 0xD800 && units[unit] < 0xDC00;
        if (pair) record.u32(0);
        unit += pair ? 2 : 1;
    }
}

// Takes the cheapest way that keeps the picture: stored pixels as they are for upright copies
// without blending, otherwise a picture made for this copy. If none can be made, nothing is
// recorded.
void EmfRecorder::copy(const RecordedCopy& copy) {
    if (!copy.blends && !copy.to.turned()) {
        // Declared outside the condition so that the lock lasts until write() has finished,
        // because the record reads the pixels up to its end.
        std::unique_lock<std::recursive_mutex> guard;
        if (copy.source.lock) guard = std::unique_lock(*copy.source.lock);
        if (const auto stored = storedSource(copy.source)) return write(*stored, copy.to.box(), copy);
    }
    // Blending needs an alpha value for each pixel, hence the 32 bits.
    const auto picture = pictureOf(copy, copy.blends ? 32 : 0);
    if (!picture) return;
    const PixelMemory& pixels = *picture->pixels;
    if (!picture->to.turned()) return write(pixels, picture->to.box(), copy);
    // Temporarily, the picture's pixels are the logical units.
    const auto [start, right, down] = picture->to;
    // Gives the step on the target for one pixel of the picture. A width of 100 running from (10,
    // 10) to (10, 210) gives (0, 2), a picture turned by a quarter and doubled.
    const auto along = [](POINT from, POINT to, int length) {
        return std::pair(float(double(to.x) - from.x) / float(length), float(double(to.y) - from.y) / float(length));
    };
    const auto [xx, xy] = along(start, right, pixels.width);
    const auto [yx, yy] = along(start, down, pixels.height);
    transform({xx, xy, yx, yy, float(start.x), float(start.y)});
    write(pixels, {0, 0, pixels.width, pixels.height}, copy);
    // Later records use ordinary coordinates, so the transform must not stay in force.
    transform({1, 0, 0, 1, 0, 0});
}

// Stores the floats by their bits, in the order in which readMatrix in the player takes them.
void EmfRecorder::transform(const std::array<float, 6>& matrix) {
    Record record(*this, Emf::SetWorldTransform);
    for (const float value : matrix)
        record.u32(std::bit_cast<uint32_t>(value));
}

void EmfRecorder::write(const PixelMemory& pixels, const RECT& to, const RecordedCopy& copy) {
    if (copy.blends) {
        constexpr int ownAlpha = 1;
        Record record(*this, Emf::AlphaBlend);
        record.noBounds();
        // The blend settings share one number: the alpha format in the top byte and the opacity in
        // the next. An opacity of 128 gives 0x01800000.
        for (int value : {to.left, to.top, to.width(), to.height(), ownAlpha << 24 | copy.opacity << 16, 0, 0})
            record.u32(uint32_t(value));
        record.plainTransform();
        record.u32(0);
        record.u32(0);
        // The bitmap follows 108 bytes of fixed fields, including the two sizes written after this
        // call. In the other record below it follows 80.
        record.bitmapPlaces(108, pixels);
        record.u32(uint32_t(pixels.width));
        record.u32(uint32_t(pixels.height));
        record.bitmap(pixels);
        return;
    }
    Record record(*this, Emf::StretchDIBits);
    record.noBounds();
    for (int value : {to.left, to.top, 0, 0, pixels.width, pixels.height})
        record.u32(uint32_t(value));
    record.bitmapPlaces(80, pixels);
    // The size on the target comes at the end here, apart from the position at the front, while
    // the numbers in between describe the source.
    for (int value : {0, int(copy.rop), to.width(), to.height()})
        record.u32(uint32_t(value));
    record.bitmap(pixels);
}
