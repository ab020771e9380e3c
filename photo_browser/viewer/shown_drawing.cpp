/*
 * Shows a drawing through a view that the drawing library attaches to the window.
 * OpenDrawingPage() creates the view, VnxDrawingPage wraps it with its document, and ShownDrawing
 * adapts this page to the viewer's items. The library paints by itself, so the area must have been
 * passed to Fit() before Update() is called.
 */
#include "common/drawing/document.h"
#include "common/drawing/views.h"
#include "photo_browser/viewer/shown_kinds.h"
#include "platform/objects/component.h"

namespace {
constexpr int viewMode = 3;

class VnxDrawingPage : public DrawingPage {
public:
    VnxDrawingPage(Holder<IVnxDocument> document, Holder<IVnxView> view, bool asTemplate)
        : document(std::move(document))
        , view(std::move(view))
        , asTemplate(asTemplate) {
        // The constructor's parameters hide the members, and `view` has already been moved from,
        // so this-> is essential.
        this->view->Command(IVnxView::beginUpdate, nullptr);
        this->view->SetDrawState(asTemplate ? uint32_t(showGeometry) : 0);
        this->view->SetCurrentPage(1);
        this->view->Command(IVnxView::endUpdate, nullptr);
    }

    int GetPageCount() const override { return document->GetPageCount(); }
    int GetCurrentPage() const override {
        // Remains -1 if the view doesn't supply a page.
        int page = -1;
        view->GetCurrentPage(&page);
        return page;
    }
    void SetCurrentPage(int page) override {
        view->SetCurrentPage(page);
        view->Zoom(IVnxView::pageContents, nullptr);
    }
    void Fit(const RECT& area) override {
        view->Command(IVnxView::beginUpdate, nullptr);
        // The client area is set before zooming, since the page is to be fitted into it.
        view->SetClient(&area);
        view->Zoom(IVnxView::wholeSheet, nullptr);
        view->Zoom(asTemplate ? IVnxView::wholePage : IVnxView::pageContents, nullptr);
        view->Command(IVnxView::endUpdate, nullptr);
    }
    void Update() override { view->Update(nullptr, nullptr); }

private:
    // Members are destroyed in reverse order, so the view is released before its document.
    const Holder<IVnxDocument> document;
    const Holder<IVnxView> view;
    const bool asTemplate;
};

class ShownDrawing : public ShownItem {
public:
    ShownDrawing(std::unique_ptr<DrawingPage> page, const RECT& area)
        : page(std::move(page)) {
        Place(area);
    }
    void Place(const RECT& area) override { page->Fit(area); }
    // Ignores the arguments: the view knows its window and got its area from Place().
    void Draw(HDC, const RECT&, COLORREF) override { page->Update(); }
    DrawingPage* GetPages() override { return page.get(); }

private:
    const std::unique_ptr<DrawingPage> page;
};
} // namespace

std::unique_ptr<DrawingPage> OpenDrawingPage(IUnknown* object, HWND window, bool asTemplate) {
    auto document = Holder<IVnxDocument>::query(object);
    const auto views = Holder<IVnxDocumentViews>::query(object);
    // The object must offer both interfaces; otherwise it can't be shown and the caller gets null.
    if (!document || !views) return nullptr;
    document->SetOwnerThread();
    IVnxView* view = nullptr;
    if (views->CreateView(&view, window, viewMode) != S_OK || !view) return nullptr;
    return std::make_unique<VnxDrawingPage>(std::move(document), Holder<IVnxView>::take(view), asTemplate);
}

std::unique_ptr<ShownItem> ShowDrawing(IUnknown* document, const ShownItemOptions& options) {
    auto page = OpenDrawingPage(document, options.window, options.asTemplate);
    if (!page) return nullptr;
    // The constructor places the page at once, so the item can be drawn without a prior call of
    // Place().
    return std::make_unique<ShownDrawing>(std::move(page), options.area);
}
