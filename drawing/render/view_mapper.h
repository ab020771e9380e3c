// How a view of a document maps, for those inside of the library's process who know its mapper.
#pragma once

#include "platform/objects/unknown.h"

class CMapper;
class IVnxView;

#pragma GCC visibility push(default)
// The view's own; null when it shows another document.
extern "C" CMapper* KmfGetCMapperFromView(IUnknown* document, IVnxView* view);
#pragma GCC visibility pop
