// Adds imported content to a drawing, as records of styles and objects. All coordinates are in document units.
#pragma once

#include <map>
#include <span>
#include <string>

#include "drawing/document/object_records.h"
#include "drawing/files/record_receiver.h"
#include "drawing/geometry/outline.h"
#include "drawing/geometry/styles.h"
#include "drawing/objects/style_data.h"
#include "drawing/objects/styles.h"
#include "platform/graphics/pixels.h"
#include "platform/graphics/text.h"

class ImportRecords {
public:
    ImportRecords(IVnxRecordSink& sink, uint32_t flags, void* context)
        : sink(sink)
        , flags(flags)
        , context(context) {}

    void putMark(uint32_t code);
    void putCurve(const tagMEGAPPLINE& outline, int32_t fill, int32_t pen); // style ids; -1: none
    void putPicture(const PixelMemory& pixels, bool hasAlpha, const ObjectFrame& corners);

    // Returns the distance from the beginning of the text to the end of each character, in ems, in the font that the
    // drawing will use.
    std::vector<double> widthsOf(const LOGFONT& font, std::string_view text);

    struct Letters {
        std::string text;
        LOGFONT font;                  // only name and style are used
        double em = 0;                 // in document units, like the other lengths
        double width = 0, natural = 0; // required width, and width without stretching
        POINT start;                   // the beginning of the baseline
        double angle = 0;
        COLORREF color = 0;
    };
    void putText(const Letters& letters);

    int32_t solid(COLORREF color);
    int32_t gradient(COLORREF from, COLORREF to, bool downwards);
    int32_t tiles(const PixelMemory& tile, SIZE size);
    template <typename Data>
    int32_t style(const CLSID& id, const Data& data) {
        return style(id, &data, sizeof data);
    }

    HRESULT result = S_OK; // the first failure; later records are ignored

private:
    void put(tagVNXTRANSPORTHEADER* record);
    int32_t put(const Holder<IVnxStyle>& made);
    int32_t style(const CLSID& id, const void* data, size_t size, std::span<const StyleReference> references = {});
    int32_t bitmap(const PixelMemory& pixels, bool hasAlpha);
    const std::string& faceOf(const LOGFONT& font);

    IVnxRecordSink& sink;
    const uint32_t flags;
    void* const context;
    std::map<std::string, int32_t> styles; // reuses styles with the same data
    std::map<std::pair<std::string, int>, std::string> faces;
};
