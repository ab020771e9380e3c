// Where the objects of an old drawing go when it becomes one of the drawing library: each sends the records of its
// styles, then its own.
#pragma once

#include <functional>
#include <string>
#include <unordered_map>

#include "drawing/document/object_records.h"
#include "v3_engine/document/object.h"
#include "v3_engine/document/text_style.h"

class CRecordTarget;
class IVnxDocumentFile;

struct V3Conversion {
    V3Conversion(IVnxDocumentFile& file, CRecordTarget* target)
        : file(file)
        , target(target) {}

    IVnxDocumentFile& file; // what the records go through, with the target
    CRecordTarget* target;
    POINT origin = {};     // is taken from all places
    bool ungroups = false; // groups come apart

    // What the page shows itself. Members are sent by their owners, who call ConvertToTransport().
    bool Send(CV3Object& object);
    bool Put(tagVNXTRANSPORTHEADER& record); // false: it wasn't taken
    bool Put(RecordBlock record) { return Put(*record.header()); }
    bool PutMark(uint32_t code); // a record without content

    POINT Place(POINT point) const;
    ObjectFrame Place(const Frame& frame) const;

    // Each style is sent once and known by its id from then on; -1: none.
    ShapeStyles StylesOf(const CV3Object& look);
    int32_t SendFill(const CV3Fill& fill, uint32_t recordType = recordFillStyle);
    int32_t SendTransparency(const CV3Object& look);
    int32_t SendPen(const CV3Pen& pen);
    int32_t SendShadow(const CV3Shadow& shadow);
    int32_t SendPicture(const CV3PictureUse& picture);
    int32_t SendFont(const CV3TextStyle& style); // in its own colour
    int32_t SendFont(const CV3TextStyle& style, int32_t fill, int32_t pen);
    int32_t SendParagraph(const CV3TextStyle& style, int32_t font);
    int32_t SendText(std::string_view letters, int32_t paragraph); // each time anew

private:
    int32_t once(const std::string& key, const std::function<void(int32_t&)>& send);

    std::unordered_map<std::string, int32_t> sent;
};
