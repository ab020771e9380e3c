// Inserts data from the clipboard or from a drag on a page.
#pragma once

#include <optional>

#include "platform/objects/data_object.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/interfaces/objects_interface.h"

struct V3PasteRequest {
    IDataObject* data;
    CV3Place layer;
    const CV3Mapper& mapper;
    RECT target;               // in document units; the place for data that weren't dropped
    std::optional<POINT> drop; // the upper left corner of the new objects
    const FORMATETC* only;     // if not null, only this format is used
    IV3View* view;             // both are for colours, which can only be dropped; may be null
    IV3Objects* objects;
};

bool hasPasteFormat(IDataObject& data, const FORMATETC* only);
// Tries the formats in a fixed order, and uses the first one that can be pasted. New objects are selected. E_FAIL if
// there is none. Damaged data change nothing.
HRESULT paste(CV3DocData& document, const V3PasteRequest& request);
