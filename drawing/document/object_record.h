// Reads a drawing object into a new record.
#pragma once

#include <optional>

#include "drawing/document/draw_object.h"
#include "drawing/document/record_block.h"

// Kind 0 is the object's own kind. The flags are IVnxDrawObject::RecordFlags.
inline HRESULT readObject(IVnxDrawObject& object, uint32_t kind, uint32_t flags, std::optional<RecordBlock>& record) {
    uint32_t size = 0;
    const HRESULT result = object.GetDataSize(kind, &size, flags);
    if (FAILED(result)) return result;
    record.emplace(size);
    return object.ReadData(kind, size, record->data(), flags);
}
