// A progress window over work on pages that takes longer than a moment.
#pragma once

#include <functional>

#include "common/drawing/progress.h"

// The status is a text that takes the name. The window is gone when this returns.
HRESULT WithPageProgress(HWND owner, UINT caption, UINT status, const std::string& name,
                         const std::function<HRESULT(IVnxProgress*)>& work);
