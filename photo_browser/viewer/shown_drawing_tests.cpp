// Tests how the viewer configures a drawing, using a fake drawing library that records the calls.
#include <gtest/gtest.h>

#include "common/test_drawings.h"
#include "photo_browser/viewer/shown_item.h"
#include "platform/objects/component.h"

namespace {
// The recorded calls in order, separated by spaces. Global, because the view that writes them is
// created inside the code under test.
std::string notes;
HRESULT note(const std::string& what) {
    notes += (notes.empty() ? "" : " ") + what;
    return S_OK;
}

struct NotingView : Component<SilentView> {
    // Brackets make visible in the notes which calls lie between the beginning and the end of an
    // update.
    HRESULT Command(int code, void*) override { return note(code == 1 ? "(" : ")"); }
    HRESULT SetDrawState(uint32_t state) override { return note("state" + std::to_string(state)); }
    HRESULT SetCurrentPage(int wanted) override {
        page = wanted;
        return note("page" + std::to_string(wanted));
    }
    HRESULT GetCurrentPage(int* out) override {
        *out = page;
        return S_OK;
    }
    HRESULT SetClient(const RECT* client) override { return note("width" + std::to_string(client->width())); }
    HRESULT Zoom(int mode, void*) override { return note("zoom" + std::to_string(mode)); }
    HRESULT Update(const RECT*, HRGN) override { return note("draw"); }
    int page = 0;
};

// Offers both interfaces in one object, as OpenDrawingPage() asks the same object for each of
// them.
struct NotingDocument : Component<SilentDocument, SilentDocumentViews> {
    explicit NotingDocument(bool hasViews)
        : hasViews(hasViews) {}
    HRESULT CreateView(IVnxView** view, HWND, int) override {
        *view = hasViews ? new NotingView : nullptr;
        return hasViews ? S_OK : E_FAIL;
    }
    int GetPageCount() override { return 3; }
    HRESULT SetOwnerThread() override { return S_OK; }
    const bool hasViews;
};

std::unique_ptr<ShownItem> show(bool hasViews, bool asTemplate) {
    notes.clear();
    // This holder ends with the function, so the returned item has to keep the document alive
    // through its own reference.
    const auto document = Holder<NotingDocument>::take(new NotingDocument(hasViews));
    const KpxLoadedImage loaded{.type = KpxDrawing, .object = static_cast<IVnxDocument*>(document.get())};
    return MakeShownItem(loaded, "", {.area = {0, 0, 300, 200}, .asTemplate = asTemplate});
}

TEST(ShownDrawing, IsSetUpForItsPlaceAndTurnsItsPages) {
    const auto drawing = show(true, false);
    ASSERT_TRUE(drawing);
    // The first pair of brackets comes from the page's constructor, the second from placing it in
    // the area 300 pixels wide.
    EXPECT_EQ(notes, "( state0 page1 ) ( width300 zoom0 zoom4 )");
    DrawingPage& pages = *drawing->GetPages();
    EXPECT_EQ(pages.GetPageCount(), 3);
    pages.SetCurrentPage(2);
    EXPECT_EQ(pages.GetCurrentPage(), 2);

    EXPECT_TRUE(show(true, true));
    // As a template, the drawing gets another draw state, and the last zoom is to the whole page
    // instead of its contents.
    EXPECT_EQ(notes, "( state16 page1 ) ( width300 zoom0 zoom1 )");
    // A document that can't create a view must give no item at all.
    EXPECT_FALSE(show(false, false));
}
} // namespace
