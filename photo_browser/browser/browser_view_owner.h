// The functions of the browser window that its two views, thumbnails and item list, use. The calls in both directions:
//
//     views -> owner   this interface and item_selection.h, for mouse, keyboard and drags
//     owner -> views   the public functions of CKpxPrvListCtrl and CKpxItemListCtrl, for each change of folder, items,
//                      selection and focus, also if the view itself has caused it
#pragma once

#include <functional>

#include "photo_browser/browser/item_selection.h"

struct OpenWay {
    bool inPlace = true;    // opens folders in this browser and files in an existing editor; otherwise in new ones
    bool filesOnly = false; // opens only files that an editor supports, and no folders
    bool queryOnly = false; // opens nothing, but returns whether it would
    int imageMode = 0;      // the editor's mode; 0 keeps the current one
};

class CAppContext;

class BrowserViewOwner : public CItemSelection {
public:
    virtual CAppContext& GetContext() const = 0;
    virtual bool OpenItem(KpxItem item, const OpenWay& way) = 0;
    virtual void TrackItemMenu(POINT point) = 0; // point: in client coordinates of the browser window
    // Drags the selected items. If they are all files, *mark identifies the drag while it runs, so that a view can
    // recognise its own items; otherwise it stays 0.
    virtual void StartDrag(uint32_t* mark) = 0;
    // Runs `work` and selects the items that it has added to the folder, since they would be hard to find among the
    // others.
    virtual void SelectWhatComes(const std::function<void()>& work) = 0;
    virtual bool RenameFocused(const std::string& name) = 0;
    virtual void ActivateBrowser() = 0; // to be called when a view gets the focus
    virtual std::string GetItemTipText(KpxItem item) const = 0;
    virtual int GetSortOrder() const = 0; // KpxSortKey; negative: descending
    virtual void SetSortOrder(int order) = 0;
    virtual bool IsSearching() const = 0; // views then show a busy pointer
};
