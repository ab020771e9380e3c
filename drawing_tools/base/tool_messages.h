// Messages that tools exchange through their host, and requests that the hosts of drawings answer. See also ToolEvent.
#pragma once

#include "common/drawing/objects.h"
#include "drawing/services/tool_events.h"

class IVnxDocumentFile;
class CRecordTarget;

namespace ToolMessage {
enum : uint32_t {
    suspend = 27, // until `resume`, the tool gets input events only in OnOtherEvent()
    resume = 28,
    editObject = 29, // data: EditedObject
    panningEnded = 300,
    panningBegan = 301,
    leave = 302,       // tools that were started for a while end
    finishEdits = 303, // sent before the document is changed
    zoomChanges = 304,
    colorPickerStarts = 305,
    scaleSelection = 306, // selecting tools return to the handles for scaling
    pathBegan = 307,      // the user draws a path with several clicks
    pathEnded = 308,
    dragChangedNothing = 309, // data: PointerEvent, also for the next one
    dragBegins = 310,         // tools return S_OK to refuse the drag
    defaultStyle = 432,       // data: DefaultStyleRequest
};
}

struct EditedObject {
    uint32_t size = sizeof(EditedObject);
    int32_t kind = 1;
    IUnknown* document = nullptr;
    tagOBJECTDATA object;
};

// Asks the host for the style of the next shape. It needn't answer.
struct DefaultStyleRequest {
    uint32_t size = sizeof(DefaultStyleRequest);
    int32_t kind = 1;
    IVnxDocumentFile* file = nullptr; // receives the style if the document doesn't contain it yet
    CRecordTarget* target = nullptr;
    uint32_t style = 0;  // the kind: recordFillStyle to recordShadowStyle
    int32_t answer = -1; // the ID of the style; -1: none
};
