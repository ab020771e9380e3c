// The docked galleries: they fill this window as its layout tells, with splitters between them, and are dragged by
// their captions to other places.
#pragma once

#include <functional>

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
    // Takes and shows a gallery that has no place. False: there is no room, and nothing has changed.
    bool Insert(CGallery& gallery, DockPlace place, RowChange change = RowChange::Added);
    void Remove(CGallery& gallery); // hidden; its object and window stay

    void Save(const std::string& section) const;
    // Its galleries come from makeGallery; null leaves one out.
    void Load(const std::string& section, const std::function<CGallery*(GalleryKind)>& makeGallery);
    void FitWindow(); // after loading, as soon as the window has its size

    bool IsOnSplitter(POINT screen) const;
    // From the press on its caption; it begins when the pointer has moved some pixels.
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
    void moveSplitter(int way);

    DockLayout layout;

    struct SplitterDrag {
        DockLayout::Splitter splitter;
        POINT from;
        int length = 0;
        HWND focus = nullptr; // where it was before; meanwhile the bar hears of Escape
    };
    std::optional<SplitterDrag> splitterDrag;

    struct GalleryDrag {
        CGallery* gallery = nullptr;
        POINT from;
        DockPlace home; // where it returns to
        bool started = false;
        std::optional<DockPlace> target;
    };
    std::optional<GalleryDrag> galleryDrag;
    std::unique_ptr<DropMark> mark;
};
