// Changes the selected objects in ways that IVnxSelection doesn't offer, such as new styles and data.
#pragma once

#include <functional>

#include "common/drawing/document.h"

// Views don't access the document during the change. Redraw::selected: updates the area that is selected before and
// after the change.
enum class Redraw { none, selected };
HRESULT changeSelected(IVnxDocument& document, Redraw redraw, const std::function<HRESULT()>& change);
