// Access to the mapper of a view, for code in this process that needs the class CMapper.
#pragma once

#include "platform/objects/unknown.h"

class CMapper;
class IVnxView;

#pragma GCC visibility push(default)
// Borrowed. Null if the view belongs to another document.
extern "C" CMapper* KmfGetCMapperFromView(IUnknown* document, IVnxView* view);
#pragma GCC visibility pop
