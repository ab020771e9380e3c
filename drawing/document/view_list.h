// The views that show a document, and the lock that keeps their drawing threads off its pages while these change.
#pragma once

#include <vector>

#include "common/drawing/views.h"
#include "drawing/services/object_base.h"

class CKWDoc;

// The renderer stands above this folder; this is set when the library starts. Without it there are no views.
using MakeView = Holder<IVnxView> (*)(CKWDoc* document, HWND window, int flags, const RECT* area);
inline MakeView makeView = nullptr;

// On the document's thread.
class CPaintServer : public CObjBase {
public:
    explicit CPaintServer(CKWDoc* document) // which owns the list
        : document(document) {}

    Holder<IVnxView> AddPaintOnHWND(HWND window, int flags, const RECT* area); // empty when it can't be made
    void add(Holder<IVnxView> view, HWND window);
    void remove(IVnxView* view); // from now on it may read nothing of the document

    // A position starts at 0 and stays good while views come and go. Empty behind the last one.
    Holder<IVnxView> next(uint32_t& position) const;
    Holder<IVnxView> findByWindow(HWND window) const;
    template <typename Action>
    void forEach(Action action, const IVnxView* skip = nullptr) const {
        uint32_t position = 0;
        while (const auto view = next(position))
            if (view.get() != skip) action(*view);
    }

    void SendCommand(IVnxView* skip, int command, void* data); // of nested pairs only the outermost one
    void HandsOffDB(IVnxView* skip = nullptr) { SendCommand(skip, IVnxView::leaveDatabase, nullptr); }
    void RestoreDB(IVnxView* skip = nullptr) { SendCommand(skip, IVnxView::enterDatabase, nullptr); }

    bool wantsTextAsCurves() const { return textAsCurves; }
    void SetOrigin(POINT origin); // of the document, absolute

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
    int updates = 0; // open pairs
    int databases = 0;
};

// Keeps the views' drawing threads away as long as it lives.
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
