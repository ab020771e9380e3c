#include "tools/KVect5/style/shape_style.h"

#include "common/drawing/files.h"
#include "drawing/document/transport_record.h"
#include "drawing/objects/style_transport.h"

void ShapeStyle::answer(DefaultStyleRequest& request) const {
    if (request.style == recordFillStyle && fill)
        styleTransportSolidFill(&request.answer, request.file, request.target, 0, *fill, recordFillStyle);
    if (request.style == recordPenStyle && line) {
        tagVNXPENSTYLEDATA pen;
        pen.width = lineWidth;
        pen.color.color = *line;
        styleTransportPen(&request.answer, request.file, request.target, 0, pen, -1, -1);
    }
}
