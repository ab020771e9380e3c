/*
 * Keeps an ordered list of views, each a zoom state with a page and a name, and converts them to
 * and from records. Adding and updating read a live view through one helper, and applying sends a
 * stored entry back to a view. The position in the list is the index that callers use, so
 * inserting, moving and deleting can renumber other entries. Records are written in list order and
 * appended when read, which preserves the order.
 */
#include "drawing/document/named_views.h"

#include <algorithm>
#include <vector>

#include "common/drawing/views.h"
#include "drawing/document/record_block.h"
#include "platform/base/exported.h"
#include "platform/base/text.h"
#include "platform/objects/component.h"

namespace {
// Offsets from the start of the record, shared by reading and writing. The page takes the four
// bytes before 52, where the name begins.
constexpr uint32_t stateStart = 28, pageStart = 48, nameStart = 52;

struct Entry {
    tagVNXZOOMSTATE state;
    int32_t page = 0;
    std::string name;
};

// Leaves the name alone, which UpdateView relies on. The page is stored only once both calls to
// the view have succeeded.
HRESULT look(IUnknown* shown, Entry& entry) {
    const auto view = Holder<IVnxView>::query(shown);
    if (!view) return E_INVALIDARG;
    int page = 0;
    HRESULT result = view->GetCurrentPage(&page);
    if (SUCCEEDED(result)) result = view->GetZoomState(&entry.state);
    if (SUCCEEDED(result)) entry.page = page;
    return result;
}

class CNamedViews final : public Component<IVnxNamedViews> {
public:
    HRESULT AddView(IUnknown* view, const char* name, int after, int* index) override {
        if (index) *index = -1;
        return exported(
            [&] {
                Entry entry;
                // Comes before the insertion, so a view that can't be read leaves the list as it
                // was and the index at -1.
                if (const HRESULT result = look(view, entry); FAILED(result)) return result;
                if (name) entry.name = name;
                // With three entries, an `after` of 1 gives place 2, while -1 or 7 gives the
                // front.
                const size_t place = exists(after) ? size_t(after) + 1 : 0;
                views.insert(views.begin() + ptrdiff_t(place), std::move(entry));
                if (index) *index = int(place);
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT UpdateView(int index, IUnknown* view) override {
        return exists(index) ? look(view, views[size_t(index)]) : E_INVALIDARG;
    }
    HRESULT MoveView(int index, int after) override {
        if (!exists(index)) return E_INVALIDARG;
        if (index == after) return S_OK;
        // `after` counts positions before the move. In A B C D, moving 0 after 2 gives B C A D,
        // and moving 3 after 0 gives A D B C.
        const auto moved = views.begin() + index, place = views.begin() + (exists(after) ? after + 1 : 0);
        if (moved < place)
            std::rotate(moved, moved + 1, place);
        else
            std::rotate(place, moved, moved + 1);
        return S_OK;
    }
    HRESULT DeleteView(int index) override {
        if (!exists(index)) return E_INVALIDARG;
        views.erase(views.begin() + index);
        return S_OK;
    }
    HRESULT DeleteAllViews() override {
        views.clear();
        return S_OK;
    }

    HRESULT ApplyView(int index, IUnknown* shown) override {
        const auto view = Holder<IVnxView>::query(shown);
        if (!exists(index) || !view) return E_INVALIDARG;
        // A copy, because Zoom gets a pointer to non-const state and must not reach the stored
        // entry.
        Entry entry = views[size_t(index)];
        view->Command(IVnxView::beginUpdate, nullptr);
        view->SetCurrentPage(entry.page);
        view->Zoom(IVnxView::zoomToState, &entry.state);
        view->Command(IVnxView::endUpdate, nullptr);
        return S_OK;
    }

    HRESULT GetViewCount(int* count) override {
        if (!count) return E_INVALIDARG;
        *count = int(views.size());
        return S_OK;
    }
    HRESULT GetViewName(int index, std::string* name) override {
        if (!exists(index) || !name) return E_INVALIDARG;
        return setText(*name, views[size_t(index)].name.c_str());
    }
    HRESULT SetViewName(int index, const char* name) override {
        return exists(index) ? setText(views[size_t(index)].name, name ? name : "") : E_INVALIDARG;
    }

    HRESULT ReadViewRecord(const tagVNXTRANSPORTHEADER* record) override {
        Entry entry;
        if (!record || !readRecord(*record, stateStart, entry.state) || !readRecord(*record, pageStart, entry.page))
            return E_INVALIDARG;
        return exported(
            [&] {
                std::u16string name;
                char16_t unit = 0;
                // Each unit is read within the bounds of the record, so a missing zero ends in an
                // error and not in an endless loop. The name AB has its units at 52 and 54 and
                // stops at 56.
                for (uint64_t at = nameStart;; at += sizeof unit) {
                    if (!readRecord(*record, at, unit)) return E_INVALIDARG; // the name isn't terminated
                    if (!unit) break;
                    name += unit;
                }
                entry.name = fromUtf16(name);
                views.push_back(std::move(entry));
                return S_OK;
            },
            E_OUTOFMEMORY);
    }

    HRESULT WriteViews(IVnxRecordSink* sink, void* context) override {
        if (!sink) return E_INVALIDARG;
        return exported(
            [&]() -> HRESULT {
                for (const Entry& entry : views) {
                    const std::u16string name = toUtf16(entry.name);
                    const auto length = uint32_t(name.size() * sizeof(char16_t));
                    // AB has a length of 4 and makes a record of 60 bytes. Only its two units are
                    // copied, so the zero that ReadViewRecord looks for must already be in the
                    // block.
                    const uint32_t size = nameStart + length + 4; // includes a terminating zero and two unused bytes
                    RecordBlock record(size);
                    RecordWriter writer(record.data(), recordNamedView, size);
                    writer.put(stateStart, entry.state);
                    writer.put(pageStart, entry.page);
                    writer.putBytes(nameStart, name.data(), length);
                    // A failure ends the writing, but the sink has already received the records
                    // before it.
                    if (const HRESULT result = sink->PutRecord(record.header(), 0, context); FAILED(result))
                        return result;
                }
                return S_OK;
            },
            E_OUTOFMEMORY);
    }

private:
    bool exists(int index) const { return index >= 0 && size_t(index) < views.size(); }
    static HRESULT setText(std::string& to, const char* text) {
        return exported(
            [&] {
                to = text;
                return S_OK;
            },
            E_OUTOFMEMORY);
    }

    std::vector<Entry> views;
};
} // namespace

Holder<IVnxNamedViews> makeNamedViews() { return Holder<IVnxNamedViews>::take(new CNamedViews); }
