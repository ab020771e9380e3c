// What the two views of a browser, thumbnails and item list, ask of the browser window around them. It also tells them
// what to show; who calls whom:
//
//     views -> owner   everything here and in item_selection.h, for clicks, keys and drags
//     owner -> views   the public functions of CKpxPrvListCtrl and CKpxItemListCtrl, for each change of folder, items,
//                      selection and focus, also when the view itself has caused it
#pragma once

#include <functional>

#include "photo_browser/browser/item_selection.h"

struct OpenWay {
    bool inPlace = true;    // a folder in this browser, a file in the editor that is open; else in new ones
    bool filesOnly = false; // folders stay closed, and only the editor is asked
    bool queryOnly = false; // only answers whether there is something to open
    int imageMode = 0;      // of the editor; 0 leaves its own
};

class CAppContext;

class BrowserViewOwner : public CItemSelection {
public:
    virtual CAppContext& GetContext() const = 0;
    virtual bool OpenItem(KpxItem item, const OpenWay& way) = 0;
    virtual void TrackItemMenu(POINT point) = 0; // in client coordinates of the browser window
    // Drags the selection out. The mark tells a view later that a drop is its own; 0: only files can have one.
    virtual void StartDrag(uint32_t* mark) = 0;
    // What the work brings into the shown folder is selected then: sorted among the others it would be hard to find.
    virtual void SelectWhatComes(const std::function<void()>& work) = 0;
    virtual bool RenameFocused(const std::string& name) = 0;
    virtual void ActivateBrowser() = 0; // a view has got the keyboard focus
    virtual std::string GetItemTipText(KpxItem item) const = 0;
    virtual int GetSortOrder() const = 0; // KpxSortKey, negative: downwards
    virtual void SetSortOrder(int order) = 0;
    virtual bool IsSearching() const = 0; // the pointer shows it
};
