// Writes the calls of a context as an old metafile. What this format doesn't support (paths, curves, smooth edges)
// becomes lines, polygons and masked pictures.
#pragma once

#include "platform/graphics/context.h"
#include "platform/graphics/metafiles/recorded_objects.h"
#include "platform/graphics/metafiles/recorded_picture.h"
#include "platform/graphics/metafiles/wmf_file.h"
#include "platform/graphics/text.h"

class WmfRecorder : public Recorder {
public:
    WmfRecorder();
    void listenTo(const Context& one) { context = &one; }
    std::vector<uint8_t> finish();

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
    // Writes a record: numbers in the order of the file; the destructor completes it.
    class Record;

    int placeOf(Wmf function, const ByteWriter& parameters);
    int penPlace(const Pen& pen);
    int brushPlace(const Brush& brush);
    int fontPlace(const LOGFONT& font);
    void choose(int place);
    void chooseSelected();
    void writeClip();
    int addRegion(std::vector<RECT> rects); // deleted by the caller
    void remove(int place);

    void shape(Wmf function, std::span<const POINT> points);
    void polyPolygon(std::span<const POINT> points, std::span<const int> counts);
    struct Figure {
        std::vector<POINT> points;
        RECT box = {};
    };
    void writeFigures(std::span<Figure> figures);
    void drawPath(DrawCall call);
    void writeText(const RecordedText& recorded, std::string_view bytes, UINT codePage);
    void stretch(const RecordedPicture& picture, DWORD rop);
    void blend(const RecordedCopy& copy);
    void blendTurned(const RecordedCopy& copy);

    const Context* context = nullptr;
    ByteWriter out;
    uint32_t largestRecord = 3;
    RecordedObjects objects;
    std::vector<LOGFONT> savedFonts;
    LOGFONT font; // as selected by the caller
    Contours path;
};
