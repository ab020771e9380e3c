// Converts the objects of an old drawing to records of the drawing library. Each object sends the records of its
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

    IVnxDocumentFile& file; // receives the records, together with `target`
    CRecordTarget* target;
    POINT origin = {};     // subtracted from all positions
    bool ungroups = false; // members are sent one by one, without their groups

    // Sends an object that is no member of a combined group or blend; those send their members themselves, by
    // ConvertToTransport(). For groups see V3PageGroups. False: nothing was sent.
    bool Send(CV3Object& object);
    bool Put(tagVNXTRANSPORTHEADER& record); // false: the receiver refused it
    bool Put(RecordBlock record) { return Put(*record.header()); }
    bool PutMark(uint32_t code); // a record without content

    POINT Place(POINT point) const;
    ObjectFrame Place(const Frame& frame) const;

    // These send a style when it is used first, and return its id, which is -1 if there is none.
    ShapeStyles StylesOf(const CV3Object& look) { return StylesOf(look, look.GetPen(), look.GetShadow()); }
    ShapeStyles StylesOf(const CV3Object& look, const CV3Pen& pen, const CV3Shadow& shadow); // with others than its own
    int32_t SendFill(const CV3Fill& fill, uint32_t recordType = recordFillStyle);
    int32_t SendTransparency(const CV3Object& look);
    int32_t SendPen(const CV3Pen& pen, int32_t cap = 0); // the cap is that of tagVNXPENSTYLEDATA
    int32_t SendShadow(const CV3Shadow& shadow);
    int32_t SendPicture(const CV3PictureUse& picture);
    int32_t SendFont(const CV3TextStyle& style); // in the colour of the style
    int32_t SendFont(const CV3TextStyle& style, int32_t fill, int32_t pen);
    int32_t SendParagraph(const CV3TextStyle& style, int32_t font);
    int32_t SendText(std::string_view letters, int32_t paragraph); // sent again with each call

private:
    int32_t SendArrow(int32_t code, int32_t penWidth);
    int32_t once(const std::string& key, const std::function<void(int32_t&)>& send);

    std::unordered_map<std::string, int32_t> sent;
};
