// Implements IV3Views: finds, creates and changes the views of a document.
#include <algorithm>

#include "platform/base/exported.h"
#include "platform/windows/window.h"
#include "v3_engine/document/document_part.h"
#include "v3_engine/views/view.h"

namespace {
// The public methods need a document with data and work on the list of views. Except for finding
// and creating, they go through forEach() or tellEach(): the first passes on what the views
// answer, the second ignores it. The list has plain pointers that hold no reference, so a view is
// put into a Holder before it is given out or called.
class Views final : public V3DocumentPart<IV3Views> {
public:
    using V3DocumentPart::V3DocumentPart;

    HRESULT GetNextView(IV3View* current, IV3View** next, bool forward) override {
        if (!document.GetData()) return E_UNEXPECTED;
        if (!next) return E_INVALIDARG;
        *next = nullptr;
        const auto found = std::ranges::find(views, current);
        if (current && found == views.end()) return E_INVALIDARG;
        const ptrdiff_t count = std::ssize(views), at = found - views.begin();
        // Without a current view, the search starts at either end. With two views, backward gives
        // 2 - 1 = 1, the newest, and forward from the newest gives 2, which is past the end and
        // leaves *next null.
        const ptrdiff_t wanted = forward ? (current ? at + 1 : 0) : (current ? at : count) - 1;
        if (wanted < 0 || wanted >= count) return S_FALSE;
        *next = Holder<IV3View>(views[size_t(wanted)]).release();
        return S_OK;
    }
    HRESULT CreateView(IV3View** view, HWND window) override {
        if (!document.GetData()) return E_UNEXPECTED;
        if (!view) return E_INVALIDARG;
        *view = nullptr;
        if (!window) return E_INVALIDARG;
        *view = exported([&] { return new CV3View(document, views, window); });
        return *view ? S_OK : E_OUTOFMEMORY;
    }
    HRESULT RedrawAll(const CV3Mapper* mapper, const RulerRect* rect) override {
        return forEach([&](IV3View& view) { return view.Redraw(mapper, rect, nullptr); });
    }
    // The current page is the one that has the selection.
    HRESULT InvalidatePageViews(bool onlyCurrentPage, IV3View::Invalidation how) override {
        if (!onlyCurrentPage)
            return forEach([&](IV3View& view) { return view.InvalidateWindow(nullptr, nullptr, how); });
        const CV3DocData* data = document.GetData();
        if (!data) return E_UNEXPECTED;
        // The same answer as for a document without views.
        if (data->selection.IsEmpty()) return S_FALSE;
        const CV3Mapper mapper(data->GetMeasure(), CV3Unit::Of(CV3Unit::millimetres));
        const RECT& sheet = data->GetMeasure().page;
        // RulerRect is filled with left and right first, unlike RECT.
        const RulerRect rect = {mapper.ToRulerX(sheet.left), mapper.ToRulerX(sheet.right), mapper.ToRulerY(sheet.top),
                                mapper.ToRulerY(sheet.bottom)};
        const size_t page = data->pages.IndexOf(*data->selection.GetPage());
        return InvalidateViewsOfPage(&mapper, &rect, int(page), how);
    }
    HRESULT InvalidateViewsOfPage(const CV3Mapper* mapper, const RulerRect* rect, int page,
                                  IV3View::Invalidation how) override {
        return forEach([&](IV3View& view) {
            // Stays -1 if the view gives no page, which matches no page number. A view of another
            // page answers S_OK, so the loop goes on.
            int shown = -1;
            view.GetCurrentPage(&shown);
            return shown == page ? view.InvalidateWindow(mapper, rect, how) : S_OK;
        });
    }
    HRESULT NotifyOthers(IV3View* sender, int kind) override {
        return tellEach([&](IV3View& view) {
            if (&view != sender) view.PauseDrawing(kind, 0);
        });
    }
    HRESULT SetDrawFlagsAll(uint32_t flags) override {
        return tellEach([&](IV3View& view) { view.SetDrawFlags(flagsOf(view) | flags); });
    }
    HRESULT ClearDrawFlagsAll(uint32_t flags) override {
        return tellEach([&](IV3View& view) { view.SetDrawFlags(flagsOf(view) & ~flags); });
    }

private:
    static uint32_t flagsOf(IV3View& view) {
        uint32_t flags = 0;
        view.GetDrawFlags(&flags);
        return flags;
    }
    // Returns the last result or the first error; S_FALSE if there are no views. Holds all views, since their sinks may
    // release some.
    template <typename Action>
    HRESULT forEach(const Action& action) const {
        if (!document.GetData()) return E_UNEXPECTED;
        HRESULT result = S_FALSE;
        // The copy also keeps the loop valid if the list of views changes meanwhile.
        const std::vector<Holder<IV3View>> held(views.begin(), views.end());
        for (const Holder<IV3View>& view : held)
            if (result = action(*view); FAILED(result)) break;
        return result;
    }
    template <typename Action>
    HRESULT tellEach(const Action& action) const { // returns S_OK also if there are no views
        // The comma drops whatever the action returns. An error can therefore only come from a
        // document without data, and S_FALSE only from an empty list.
        const HRESULT result = forEach([&](IV3View& view) { return action(view), S_OK; });
        return FAILED(result) ? result : S_OK;
    }

    // Passed to each new CV3View; this class itself adds and removes nothing.
    std::vector<CV3View*> views; // the oldest first
};

const V3PartClass part({IV3Views::iid}, [](CV3Document& document) -> std::shared_ptr<V3Part> {
    return std::make_shared<Views>(document);
});
} // namespace
