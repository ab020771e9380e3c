// Shows a drawing in a window, one page at a time.
#pragma once

#include <memory>

#include "browser_core/events.h"

class DrawingPage {
public:
    virtual ~DrawingPage() = default;
    virtual int GetPageCount() const = 0;
    virtual int GetCurrentPage() const = 0; // the first page is 1
    virtual void SetCurrentPage(int page) = 0;
    virtual void Fit(const RECT& area) = 0; // fits the page into this part of the window's client area
    virtual void Update() = 0;              // to be called in the window's WM_PAINT
};

// document: as delivered by the loader. Returns null if the drawing library can't show it.
std::unique_ptr<DrawingPage> OpenDrawingPage(IUnknown* document, HWND window, bool asTemplate);
