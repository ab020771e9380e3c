/*
 * Keeps one clipboard for the process and connects its data objects with the clipboard of the
 * desktop. Access by format goes through opening, an optional emptying, setting or getting, and
 * closing; new data collect in a pending object, and closing publishes it through set(). Reading
 * asks for the current object once and keeps it, together with the handles given out, until the
 * content changes. A change by another program only marks our data as stale; they are dropped
 * later, by a read or by a posted call, whichever comes first.
 */
#include "platform/objects/clipboard.h"

#include <map>

#include "platform/base/message_queue.h"
#include "platform/objects/exchange_formats.h"
#include "platform/objects/host_exchange.h"
#include "platform/objects/stored_data.h"
#include "platform/windows/host.h"
#include "platform/windows/window.h"

namespace {

class Clipboard {
public:
    static Clipboard& instance() {
        // Never destroyed: its content may need objects that are destroyed earlier.
        static auto* clipboard = new Clipboard;
        return *clipboard;
    }

    // ---- as data objects ----

    void set(IDataObject* data) {
        forget();
        // Also disarms a forgetStale() call that is still posted and would otherwise release the
        // new data.
        stale = false;
        own = data;
        // Programs without windows have a clipboard of their own.
        if (!hasHost()) return viewersChanged();
        // Tells the listener that this change is our own; otherwise it would mark the new data as
        // stale.
        setting = true;
        host().setClipboard(data ? offerToHost(data, OfferedBy::clipboard)
                                 : nullptr); // the host then notifies the viewers
        setting = false;
    }

    Holder<IDataObject> get() {
        forgetStale();
        if (!current) current = hasHost() ? receiveFromHost(host().clipboard()) : own;
        if (!current) current = Holder<IDataObject>::take(new StoredData);
        return current;
    }

    // Having set the object isn't enough: the desktop must still give the same object back, which
    // it doesn't after a change by another program.
    bool isCurrent(IDataObject* data) { return data && own.get() == data && get().get() == data; }

    HRESULT flush() {
        if (!own || !isCurrent(own.get())) return S_OK;
        auto copy = Holder<StoredData>::take(new StoredData);
        Holder<IEnumFORMATETC> formats;
        if (HRESULT result = own->EnumFormatEtc(DATADIR_GET, formats.out()); FAILED(result)) return result;
        FORMATETC format;
        for (uint32_t fetched = 0; formats->Next(1, &format, &fetched) == S_OK;) {
            STGMEDIUM medium;
            // A format that can't be rendered is left out of the copy; the others are kept.
            if (FAILED(own->GetData(&format, &medium))) continue;
            copy->SetData(&format, &medium, false);
            // SetData() with false leaves the medium to us, so it is released here.
            ReleaseStgMedium(&medium);
        }
        set(copy.get());
        if (hasHost()) host().keepClipboard();
        return S_OK;
    }

    // ---- access by format ----

    bool open(HWND window) {
        // The same window may open it again, and an owner that was destroyed no longer blocks
        // others.
        if (isOpen && window != owner && IsWindow(owner)) return false;
        isOpen = true;
        owner = window;
        return true;
    }

    bool close() {
        if (!isOpen) return false;
        isOpen = false;
        // The pending data are taken out before set() runs. If nothing was emptied or set since
        // opening, nothing is pending and the clipboard stays as it was.
        if (auto content = std::exchange(pending, {})) set(content->isEmpty() ? nullptr : content.get());
        return true;
    }

    bool empty() {
        if (!isOpen) return false;
        forget();
        pending = Holder<StoredData>::take(new StoredData);
        return true;
    }

    void* setFormat(UINT format, void* handle) {
        if (!isOpen || !handle) return nullptr;
        if (!pending) {
            // New formats are added to the data that we have set before. Data of other programs are replaced.
            auto* stored = own && isCurrent(own.get()) ? dynamic_cast<StoredData*>(own.get()) : nullptr;
            pending = stored ? Holder<StoredData>(stored) : Holder<StoredData>::take(new StoredData);
        }
        // Releases the handles given out so far, since the new format may replace their content.
        forget();
        const FORMATETC description = formatFor(format);
        STGMEDIUM medium;
        medium.tymed = description.tymed;
        medium.handle = handle;
        return SUCCEEDED(pending->SetData(&description, &medium, true)) ? handle : nullptr;
    }

    void* getFormat(UINT format) {
        if (!isOpen) return nullptr;
        forgetStale();
        // A second request for a format gets the same handle, without another conversion.
        if (auto found = given.find(format); found != given.end()) return found->second.handle;
        STGMEDIUM medium;
        if (!fetch(format, medium)) return nullptr;
        given[format] = medium;
        return medium.handle;
    }

    bool has(UINT format) {
        // For CF_TEXT this asks for CF_TEXT and then for CF_UNICODETEXT. A format without a twin
        // gives 0, which is skipped.
        for (UINT each : {format, twin(format)}) {
            const FORMATETC wanted = formatFor(each);
            if (each && content()->QueryGetData(&wanted) == S_OK) return true;
        }
        return false;
    }

    // ---- changes ----

    HWND addViewer(HWND viewer) {
        // New viewers go to the front: after A and then B have joined, B is first and must pass
        // messages on to A.
        const HWND next = firstViewer;
        firstViewer = viewer;
        PostMessage(viewer, WM_DRAWCLIPBOARD);
        return next;
    }

    bool removeViewer(HWND leaving, HWND next) {
        if (firstViewer == leaving) {
            firstViewer = next;
            return true;
        }
        // Another window comes before the leaving one, so the viewers themselves must close the
        // gap. The answer 0 counts as success.
        return firstViewer && SendMessage(firstViewer, WM_CHANGECBCHAIN, WPARAM(leaving), LPARAM(next)) == 0;
    }

private:
    Clipboard() {
        hostListeners().clipboardChanged = [this] {
            viewersChanged();
            if (setting) return;
            // Another program has changed the clipboard. Our data aren't released here, since that may run any code.
            stale = true;
            MessageQueue::current().postCall([this] { forgetStale(); });
        };
    }

    void viewersChanged() {
        // Posting keeps the viewers from running while set() is still at work.
        if (firstViewer) PostMessage(firstViewer, WM_DRAWCLIPBOARD);
    }

    void forgetStale() {
        // The flag is cleared first, because releasing our object may run code that comes back
        // here.
        if (!std::exchange(stale, false)) return;
        own.reset();
        forget();
    }

    // Drops only what was read; own and pending are left alone.
    void forget() {
        current.reset();
        for (auto& [format, medium] : given)
            ReleaseStgMedium(&medium);
        given.clear();
    }

    Holder<IDataObject> content() { return pending ? Holder<IDataObject>(pending.get()) : get(); }

    // There are two formats each for texts and for pictures, and both can be converted to each other.
    static UINT twin(UINT format) {
        switch (format) {
        case CF_TEXT: return CF_UNICODETEXT;
        case CF_UNICODETEXT: return CF_TEXT;
        case CF_DIB: return CF_BITMAP;
        case CF_BITMAP: return CF_DIB;
        default: return 0;
        }
    }

    bool fetch(UINT format, STGMEDIUM& medium) {
        Holder<IDataObject> data = content();
        const FORMATETC wanted = formatFor(format);
        if (SUCCEEDED(data->GetData(&wanted, &medium))) return true;
        // If CF_DIB is wanted and only CF_BITMAP is there, GetData() has failed above, the twin is
        // found here, and the picture is converted below.
        const FORMATETC other = formatFor(twin(format));
        if (!other.cfFormat || data->QueryGetData(&other) != S_OK) return false;
        // Converts through the desktop's formats, which cover both.
        return SUCCEEDED(receiveFromHostForms(*data, wanted, medium));
    }

    static HRESULT receiveFromHostForms(IDataObject& data, const FORMATETC& wanted, STGMEDIUM& medium) {
        const auto forms = offerToHost(&data, OfferedBy::clipboard);
        return receiveFormat(*forms, forms->formats(), wanted, &medium);
    }

    Holder<IDataObject> own;     // the data that we have set last
    Holder<IDataObject> current; // the current data, from this program or another one; empty = not requested yet
    Holder<StoredData> pending;  // data set since the clipboard was emptied, to be published when it is closed
    // Handles returned by getFormat(), by format; forget() releases them.
    std::map<UINT, STGMEDIUM> given;
    bool isOpen = false, setting = false, stale = false;
    HWND owner = nullptr, firstViewer = nullptr;
};

Clipboard& clipboard() { return Clipboard::instance(); }

} // namespace

bool OpenClipboard(HWND owner) { return clipboard().open(owner); }
bool CloseClipboard() { return clipboard().close(); }
bool EmptyClipboard() { return clipboard().empty(); }
void* SetClipboardData(UINT format, void* handle) { return clipboard().setFormat(format, handle); }
void* GetClipboardData(UINT format) { return clipboard().getFormat(format); }
bool IsClipboardFormatAvailable(UINT format) { return clipboard().has(format); }

HRESULT OleSetClipboard(IDataObject* data) {
    clipboard().set(data);
    return S_OK;
}

HRESULT OleGetClipboard(IDataObject** out) {
    if (!out) return E_INVALIDARG;
    *out = clipboard().get().release();
    return S_OK;
}

HRESULT OleFlushClipboard() { return clipboard().flush(); }
HWND SetClipboardViewer(HWND viewer) { return clipboard().addViewer(viewer); }
bool ChangeClipboardChain(HWND leaving, HWND next) { return clipboard().removeViewer(leaving, next); }
