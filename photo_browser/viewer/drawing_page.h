// A drawing in a window: it shows one of its pages at a time, and draws it by itself.
#pragma once

#include <memory>

#include "browser_core/events.h"

class DrawingPage {
public:
    virtual ~DrawingPage() = default;
    virtual int GetPageCount() const = 0;
    virtual int GetCurrentPage() const = 0; // 1 is the first
    virtual void SetCurrentPage(int page) = 0;
    virtual void Fit(const RECT& area) = 0; // in the window's client area
    virtual void Update() = 0;              // for the window's WM_PAINT
};

// The document is what the loader delivered. Null: the drawing library can't show it.
std::unique_ptr<DrawingPage> OpenDrawingPage(IUnknown* document, HWND window, bool asTemplate);
