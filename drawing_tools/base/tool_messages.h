// What tools tell each other through their host, and what hosts of drawings answer them, besides ToolEvent.
#pragma once

#include "common/drawing/objects.h"
#include "drawing/services/tool_events.h"

class IVnxDocumentFile;
class CRecordTarget;

namespace ToolMessage {
enum : uint32_t {
    suspend = 27, // until resume a tool hears of input only in OnOtherEvent
    resume = 28,
    editObject = 29, // EditedObject
    panningEnded = 300,
    panningBegan = 301,
    leave = 302,       // whoever is there only for a while goes
    finishEdits = 303, // the document is about to change
    zoomChanges = 304,
    colorPickerStarts = 305,
    scaleSelection = 306, // selecting tools show the handles that they begin with
    pathBegan = 307,      // one that takes several clicks
    pathEnded = 308,
    dragChangedNothing = 309, // PointerEvent, as the next one
    dragBegins = 310,         // S_OK refuses it
    defaultStyle = 432,       // DefaultStyleRequest
};
}

struct EditedObject {
    uint32_t size = sizeof(EditedObject);
    int32_t kind = 1;
    IUnknown* document = nullptr;
    tagOBJECTDATA object;
};

// How the next shape looks. Nobody has to answer.
struct DefaultStyleRequest {
    uint32_t size = sizeof(DefaultStyleRequest);
    int32_t kind = 1;
    IVnxDocumentFile* file = nullptr; // where a style that the document doesn't have yet is put
    CRecordTarget* target = nullptr;
    uint32_t style = 0;  // which kind: recordFillStyle to recordShadowStyle
    int32_t answer = -1; // its id; -1: none
};
