// Writes the calls of a context as an enhanced metafile, in the context's logical units.
#pragma once

#include "platform/graphics/context.h"
#include "platform/graphics/metafiles/emf_file.h"
#include "platform/graphics/metafiles/recorded_objects.h"
#include "platform/graphics/metafiles/recorded_picture.h"
#include "platform/graphics/silent_sink.h"

class EmfRecorder : public Recorder {
public:
    EmfRecorder();
    void listenTo(const Context& one) { context = &one; }
    // Without a frame, the drawing's own bounds are taken.
    std::vector<uint8_t> finish(const std::optional<RECT>& frame, const RECT& bounds);

    void numbers(Call call, std::span<const int> values) override;
    void points(Call call, std::span<const POINT> points, std::span<const int> counts) override;
    void select(HPEN handle, const Pen& pen) override;
    void select(HBRUSH handle, const Brush& brush) override;
    void select(HFONT handle, const Font& font) override;
    void selectClip(const Region* region) override;
    void pattern(const RECT& area, const Brush& brush, DWORD rop) override;
    void fillRegion(const Region& region, const Brush& brush) override;
    void text(const RecordedText& text) override;
    void copy(const RecordedCopy& copy) override;

private:
    class Record;

    int placeOf(Emf function, const ByteWriter& parameters);
    int penPlace(const Pen& pen);
    int brushPlace(const Brush& brush);
    void choose(int place);

    const Context* context = nullptr;
    ByteWriter out;
    uint32_t recordCount = 1;
    RecordedObjects objects;
};
