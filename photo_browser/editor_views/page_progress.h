// Shows a progress window if work on pages takes longer than a moment.
#pragma once

#include <functional>

#include "common/drawing/progress.h"

// `status` is the id of a text with a place for the name. The window is closed when this returns.
HRESULT WithPageProgress(HWND owner, UINT caption, UINT status, const std::string& name,
                         const std::function<HRESULT(IVnxProgress*)>& work);
