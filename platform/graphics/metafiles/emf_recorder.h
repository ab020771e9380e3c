// Writes the calls of a context as an enhanced metafile, in the logical units of the context.
#pragma once

#include <array>

#include "platform/graphics/context.h"
#include "platform/graphics/metafiles/emf_file.h"
#include "platform/graphics/metafiles/recorded_objects.h"
#include "platform/graphics/metafiles/recorded_picture.h"
#include "platform/graphics/silent_sink.h"

// Receives drawing calls through the overrides of Recorder and keeps the metafile as one growing
// byte buffer, together with the count of its records and the objects that have been given places.
// The context is handed over with listenTo(), and finish() returns the bytes of the file.
class EmfRecorder : public Recorder {
public:
    EmfRecorder();
    void listenTo(const Context& one) { context = &one; }
    size_t size() const { return out.size(); }
    // Without a frame, the bounds of the drawing are used.
    std::vector<uint8_t> finish(const std::optional<RECT>& frame, const RECT& bounds);

    void numbers(DrawCall call, std::span<const int> values) override;
    void points(DrawCall call, std::span<const POINT> points, std::span<const int> counts) override;
    void select(const Pen& pen) override;
    void select(const Brush& brush) override;
    void select(const LOGFONT& font) override;
    void selectClip(std::span<const RECT> pixels, int mode) override;
    void fill(const RECT& area, const Brush& brush, DWORD rop) override;
    void fill(std::span<const RECT> region, const Brush& brush) override;
    void gradient(std::span<const TRIVERTEX> corners, std::span<const DWORD> mesh, UINT mode) override;
    void text(const RecordedText& text) override;
    void copy(const RecordedCopy& copy) override;
    void comment(std::span<const uint8_t> data) override;

private:
    class Record;

    int placeOf(Emf function, const ByteWriter& parameters);
    int penPlace(const Pen& pen);
    int brushPlace(const Brush& brush);
    int fontPlace(const LOGFONT& font);
    void writeText(const RecordedText& recorded, std::u16string_view units);
    void choose(int place);
    void transform(const std::array<float, 6>& matrix);
    void write(const PixelMemory& pixels, const RECT& to, const RecordedCopy& copy);

    // Borrowed, not owned: this is the address of the object given to listenTo(), so that object
    // has to live as long as the recorder uses it. It is null until then.
    const Context* context = nullptr;
    ByteWriter out;
    // Starts at 1 because the header of an enhanced metafile is itself a record and is included in
    // the file's count.
    uint32_t recordCount = 1;
    RecordedObjects objects;
};
