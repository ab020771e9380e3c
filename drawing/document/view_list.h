// The views of a document, and the lock that keeps their drawing threads from reading the document while it changes.
#pragma once

#include <vector>

#include "common/drawing/views.h"
#include "drawing/services/object_base.h"

class CKWDoc;

// Creates a view. Implemented by the renderer in a higher folder and set when the library starts; if null, there are no
// views.
using MakeView = Holder<IVnxView> (*)(CKWDoc* document, HWND window, int flags, const RECT* area);
inline MakeView makeView = nullptr;

// Document's thread only.
class CPaintServer : public CObjBase {
public:
    explicit CPaintServer(CKWDoc* document) // the document owns the list
        : document(document) {}

    Holder<IVnxView> AddPaintOnHWND(HWND window, int flags, const RECT* area); // empty on failure
    void add(Holder<IVnxView> view, HWND window);
    void remove(IVnxView* view); // afterwards the view mustn't access the document

    // The position starts at 0 and stays valid when views are added or removed. Returns an empty holder after the last
    // one.
    Holder<IVnxView> next(uint32_t& position) const;
    Holder<IVnxView> findByWindow(HWND window) const;
    template <typename Action>
    void forEach(Action action, const IVnxView* skip = nullptr) const {
        uint32_t position = 0;
        while (const auto view = next(position))
            if (view.get() != skip) action(*view);
    }

    // Of nested begin and end commands only the outermost ones are sent.
    void SendCommand(IVnxView* skip, int command, void* data);
    void HandsOffDB(IVnxView* skip = nullptr) { SendCommand(skip, IVnxView::leaveDatabase, nullptr); }
    void RestoreDB(IVnxView* skip = nullptr) { SendCommand(skip, IVnxView::enterDatabase, nullptr); }

    bool wantsTextAsCurves() const { return textAsCurves; }
    void SetOrigin(POINT origin); // absolute, in document units

private:
    struct Entry {
        uint32_t number = 0; // in ascending order
        HWND window = nullptr;
        Holder<IVnxView> view;
    };
    CKWDoc* const document;
    std::vector<Entry> views;
    uint32_t lastNumber = 0;
    bool textAsCurves = false;
    int updates = 0; // nesting depths
    int databases = 0;
};

// Prevents the drawing threads of the views from reading the document during its lifetime.
class DatabaseLock {
public:
    explicit DatabaseLock(CPaintServer& views)
        : views(&views) {
        views.HandsOffDB();
    }
    ~DatabaseLock() { views->RestoreDB(); }
    DatabaseLock(const DatabaseLock&) = delete;
    DatabaseLock& operator=(const DatabaseLock&) = delete;

private:
    Holder<CPaintServer> views;
};
