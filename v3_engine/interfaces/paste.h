// Puts what a clipboard or a drag carries on a page.
#pragma once

#include <optional>

#include "platform/objects/data_object.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/interfaces/objects_interface.h"

struct V3PasteRequest {
    IDataObject* data;
    CV3Place layer;
    const CV3Mapper& mapper;
    RECT target;               // document units; where things go that weren't dropped
    std::optional<POINT> drop; // of their left upper corner
    const FORMATETC* only;     // may be null
    IV3View* view;             // both for colours, which only land where they are dropped; may be null
    IV3Objects* objects;
};

bool hasPasteFormat(IDataObject& data, const FORMATETC* only);
// The formats are tried in a fixed order, the first that fits counts. New objects are the selection then; E_FAIL: there
// are none. A damaged block changes nothing.
HRESULT paste(CV3DocData& document, const V3PasteRequest& request);
