// The base class for views that accept dropped files. Derived classes find the folder at a point and highlight it. This
// class chooses the effect, depending on the keys, the source, the target folder and their volumes.
#pragma once

#include <string>
#include <vector>

#include "browser_core/folders.h"
#include "photo_browser/base/app_context.h"
#include "platform/objects/component.h"
#include "platform/objects/drag_drop.h"

class CDropTargetBase : public Component<IDropTarget> {
public:
    bool Register(HWND newView);
    void Revoke(); // to be called before the view is destroyed

    uint32_t dragIdentity = 0; // the mark of the drag that began in this view; 0 if there is none

    HRESULT DragEnter(IDataObject* data, DWORD keys, POINT point, DWORD* effect) override;
    HRESULT DragOver(DWORD keys, POINT point, DWORD* effect) override;
    HRESULT DragLeave() override;
    HRESULT Drop(IDataObject* data, DWORD keys, POINT point, DWORD* effect) override;

protected:
    explicit CDropTargetBase(CAppContext& context)
        : context(context) {}

    struct Place {
        KpxFolder folder = nullptr; // null if nothing can be dropped there
        KpxItem item = nullptr;     // null for the folder itself
        uintptr_t row = 0;          // for the derived class
    };
    virtual Place HitTest(POINT client) = 0;
    virtual void SetHighlight(const Place& place) = 0; // without an item: restores the state before the drag
    virtual void OnDragEnter() {}
    virtual void OnDragLeave() {}

    // For drags that began in this view and can move items between others. Marks the gap at the point and returns true
    // if there is one; null removes the mark.
    virtual bool MarkGap(const POINT* client) {
        (void)client;
        return false;
    }
    virtual bool DropIntoGap() { return false; }

private:
    std::string pathOf(const Place& place) const;
    DWORD effectsAt(const Place& place, DWORD keys, POINT point, DWORD offered) const;
    DWORD allowedAt(const Place& place, const std::string& folder, DWORD offered) const;
    DWORD chooseEffect(DWORD keys, DWORD allowed, const std::string& folder) const;
    DWORD askEffect(DWORD allowed, POINT point) const;
    bool isSenseless(DWORD effect, const std::string& folder) const;
    bool autoScroll(POINT client) const;

    CAppContext& context;
    HWND view = nullptr;
    std::vector<std::string> files;                // the files that are being dragged over the view
    bool hasContents = false;                      // the data object contains files that don't exist on disk yet
    bool hasAlbumEntries = false, isAlbum = false; // other folders get their pictures, so they aren't moved
    bool isOwn = false, isRightDrag = false;
    Place over; // the place under the pointer
    bool isOverGap = false;
};
