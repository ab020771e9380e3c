// What every view does with files that are dragged over it. A view tells where folders stand and shows what would
// happen; the effect follows from the keys, from what source and folder allow, and from their volumes.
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
    void Revoke(); // before the view goes

    uint32_t dragIdentity = 0; // while a drag of the view's own items runs

    HRESULT DragEnter(IDataObject* data, DWORD keys, POINT point, DWORD* effect) override;
    HRESULT DragOver(DWORD keys, POINT point, DWORD* effect) override;
    HRESULT DragLeave() override;
    HRESULT Drop(IDataObject* data, DWORD keys, POINT point, DWORD* effect) override;

protected:
    explicit CDropTargetBase(CAppContext& context)
        : context(context) {}

    struct Place {
        KpxFolder folder = nullptr; // null: nothing can be dropped there
        KpxItem item = nullptr;     // null: the folder itself
        uintptr_t row = 0;          // the view's own
    };
    virtual Place HitTest(POINT client) = 0;
    virtual void SetHighlight(const Place& place) = 0; // no item: as it was before the drag
    virtual void OnDragEnter() {}
    virtual void OnDragLeave() {}

    // Drags that began in the view may put items between others. Marks the place, or nothing away from any.
    virtual bool MarkGap(const POINT* client) {
        (void)client;
        return false;
    }
    virtual bool DropIntoGap() { return false; }

private:
    std::string pathOf(const Place& place) const;
    DWORD effectsAt(const Place& place, DWORD keys, DWORD offered) const;
    DWORD allowedAt(const Place& place, DWORD offered) const;
    DWORD chooseEffect(DWORD keys, DWORD allowed, const std::string& folder) const;
    DWORD askEffect(DWORD allowed, POINT point) const;
    bool isSenseless(DWORD effect, const std::string& folder) const;
    bool autoScroll(POINT client) const;

    CAppContext& context;
    HWND view = nullptr;
    std::vector<std::string> files; // of the drag that is over the view
    bool hasContents = false;       // files that don't exist yet
    bool isOwn = false, isRightDrag = false;
    Place over; // where the pointer is
    bool isOverGap = false;
};
