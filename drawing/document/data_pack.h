// Records that are kept by themselves: copies of objects in undo steps, selections and on the clipboard. They name
// styles of their document, which must not go meanwhile.
#pragma once

#include "drawing/document/style.h"
#include "drawing/document/transport_record.h"

#pragma GCC visibility push(default)

// Gets each id in turn and may change it. A failure ends the walk.
using StyleIdVisitor = HRESULT (*)(int32_t id, int32_t* newId, void* context);
HRESULT KmfDataPackEnumStyles(tagVNXTRANSPORTHEADER* record, StyleIdVisitor visit, void* context);
// One use of each style more or less, in the document's style table.
HRESULT KmfDataPackAddStyleRef(tagVNXTRANSPORTHEADER* record, IUnknown* document);
HRESULT KmfDataPackReleaseStyleRef(tagVNXTRANSPORTHEADER* record, IUnknown* document);

#pragma GCC visibility pop

enum class StyleUse { add, release };
HRESULT countStyleUses(tagVNXTRANSPORTHEADER& record, IVnxStyleList& styles, StyleUse use);
