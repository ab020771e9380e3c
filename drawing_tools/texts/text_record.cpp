/*
 * Builds the record of a paragraph text in one buffer: the object's head, a TextBody and, right
 * behind it, the packed outline of the path. The outline is stored in document units first and
 * transformed at the end, because its matrix is derived from the otherwise finished record.
 */
#include "drawing_tools/texts/text_record.h"

#include <cmath>

#include "drawing/geometry/conversions.h"
#include "drawing/geometry/path.h"
#include "drawing/objects/text_placement.h"

RecordBlock makeTextRecord(const ObjectFrame& frame, uint32_t flags, const tagMEGAPPLINE* path, int32_t text,
                           SIZE own) {
    const auto length = [&](POINT to) {
        return int32_t(std::hypot(double(to.x) - frame[0].x, double(to.y) - frame[0].y));
    };
    Path side;
    side.add(frame[0], nodeLine);
    side.add(frame[1], nodeEnd);
    const OutlineHolder line = path ? OutlineHolder(CopyMegaPPLine(path)) : toOutline(side);
    const auto size = uint32_t(mpplMegaPackCalcSizeFromMPPL(line.get()));
    const StyleReference reference = {text, textRole};
    const StyleReferences styles(&reference, text == -1 ? 0 : 1);
    RecordBlock record = makeObjectRecord(recordParagraphText, frame, uint32_t(sizeof(TextBody)) + size, styles);
    auto* head = reinterpret_cast<ObjectRecordHead*>(record.data());
    auto* body = static_cast<TextBody*>(bodyOf(*record.header()));
    // A side from (0, 0) to (300, 400) gives 500.
    head->width = own.cx > 0 ? own.cx : length(frame[1]);
    head->height = own.cy > 0 ? own.cy : length(frame[3]);
    body->flags = flags;
    mpplMegaPackInitFromMPPL(reinterpret_cast<mpplMegaPack*>(body + 1), line.get(), true);

    // place.path refers to the outline inside the record, so transforming it changes the record
    // itself.
    tagTEXTPLACEMENT place;
    tagTRANSFORMMATRIX2D toFrame;
    if (textPreparePlacement(&place, record.header()) == S_OK && textPrepareInvFrameMatrix(&place, &toFrame) == S_OK)
        mtTransformMegalineInplace(PackedOutline(place.path), &toFrame);
    return record;
}
