// Changes to the selected objects that the selection doesn't make itself, such as new styles and data.
#pragma once

#include <functional>

#include "common/drawing/document.h"

// No view draws the document meanwhile. What was and is selected is drawn anew, unless the caller does that.
enum class Redraw { none, selected };
HRESULT changeSelected(IVnxDocument& document, Redraw redraw, const std::function<HRESULT()>& change);
