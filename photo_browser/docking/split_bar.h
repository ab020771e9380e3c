// The window that contains the docked galleries, arranged by its layout. There are splitters between them, and they can
// be dragged to other places by their captions.
#pragma once

#include <functional>

#include "photo_browser/base/former_keys.h"
#include "photo_browser/docking/dock_layout.h"
#include "platform/classes/wnd.h"

class CGallery;
class DropMark;

class CGallerySplitBar : public CWnd {
public:
    CGallerySplitBar();
    ~CGallerySplitBar() override;
    bool Create(HWND frame, const RECT& place);

    const DockLayout& GetLayout() const { return layout; }
    std::vector<CGallery*> GetGalleries() const;

    enum class RowChange { Added, Restored };
    // Docks and shows a gallery that is neither docked nor floating. Returns false and changes nothing if there isn't
    // enough room.
    bool Insert(CGallery& gallery, DockPlace place, RowChange change = RowChange::Added);
    void Remove(CGallery& gallery); // hides the gallery without destroying it

    void Save(const std::string& section) const;
    // makeGallery creates the galleries; if it returns null, that gallery is skipped.
    void Load(const std::string& section, const std::function<CGallery*(GalleryKind)>& makeGallery);
    void FitWindow(); // to be called after Load(), as soon as the window has its final size

    bool IsOnSplitter(POINT screen) const;
    // To be called when the caption was pressed. The drag begins when the pointer has moved some pixels.
    void BeginDrag(CGallery& gallery, POINT screen);

    const MessageMap& GetMessageMap() const override;

private:
    void OnPaint();
    void OnDestroy();
    void OnSize();
    void OnSetFocus();
    void OnKeyDown(int key);
    Answer OnSetCursor(HWND window, int hit);
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp();
    void OnCaptureChanged();

    void moveGalleries();
    void attach(CGallery& gallery);
    void dragGallery(POINT point);
    void drop();
    void returnKeys(const FormerKeys& keys);
    void moveSplitter(int way);

    DockLayout layout;

    struct SplitterDrag {
        DockLayout::Splitter splitter;
        POINT from;
        int length = 0;
        FormerKeys keys{}; // during the drag, the bar has the focus to receive Escape
    };
    std::optional<SplitterDrag> splitterDrag;

    struct GalleryDrag {
        CGallery* gallery = nullptr;
        POINT from;
        DockPlace home; // position before the drag
        FormerKeys keys{};
        bool started = false;
        std::optional<DockPlace> target;
    };
    std::optional<GalleryDrag> galleryDrag;
    std::unique_ptr<DropMark> mark;
};
