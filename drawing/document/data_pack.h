// Records that are stored outside of a document: copies of objects in undo steps, in selections and on the clipboard.
// They refer to styles of their document, so they must keep these styles in use.
#pragma once

#include "drawing/document/style.h"
#include "drawing/document/transport_record.h"

#pragma GCC visibility push(default)

// Called with each style id, which it may replace through newId. A failure ends the enumeration.
using StyleIdVisitor = HRESULT (*)(int32_t id, int32_t* newId, void* context);
HRESULT KmfDataPackEnumStyles(tagVNXTRANSPORTHEADER* record, StyleIdVisitor visit, void* context);
// Add or release one use of each style of the record in the document's style table.
HRESULT KmfDataPackAddStyleRef(tagVNXTRANSPORTHEADER* record, IUnknown* document);
HRESULT KmfDataPackReleaseStyleRef(tagVNXTRANSPORTHEADER* record, IUnknown* document);

#pragma GCC visibility pop

enum class StyleUse { add, release };
HRESULT countStyleUses(tagVNXTRANSPORTHEADER& record, IVnxStyleList& styles, StyleUse use);
