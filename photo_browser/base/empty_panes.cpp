/*
 * Provides panes that satisfy the full interface of their kind with nothing but a blank window
 * behind it. CreateEmptyPane() picks the class by kind; each class inherits the window and its
 * handle from EmptyPane and adds fixed answers for its own interface. Only the navigator mode and
 * the folder path are remembered, so that callers can read back what they have set.
 */
#include "photo_browser/base/empty_panes.h"

#include "photo_browser/base/skin.h"
#include "platform/classes/device_contexts.h"
#include "platform/classes/wnd.h"

namespace {
class Ground : public CWnd {
public:
    // Covers the parent's client area as it is at this moment. Nothing in this class follows later
    // size changes, so whoever holds the pane has to resize it through PaneWindow().
    explicit Ground(HWND parent) {
        RECT all;
        GetClientRect(parent, &all);
        Create(parent, 0, all);
    }
    const MessageMap& GetMessageMap() const override {
        // One map serves all Ground windows, as it holds the address of the member function and no
        // object.
        static const MessageMap map{CWnd::GetMessageMap(), on<WM_PAINT>(&Ground::OnPaint)};
        return map;
    }

private:
    void OnPaint() {
        // Needed even for a plain fill: it validates the update region, without which WM_PAINT
        // would be sent again and again.
        const CPaintDC dc(*this);
        FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_WINDOW));
    }
};

// Base is one of the pane interfaces. The window is a member, so it is created with the pane and
// lives as long as it does.
template <typename Base>
class EmptyPane : public Base {
public:
    explicit EmptyPane(HWND parent)
        : ground(parent) {}
    HWND PaneWindow() const override { return ground; }

private:
    Ground ground;
};

class EmptyTree : public EmptyPane<TreePane> {
public:
    using EmptyPane::EmptyPane;
    bool SelectFolder(KpxFolder, bool) override { return false; }
    bool IsEditingLabel() const override { return false; }
    int GetNavigatorMode() const override { return mode; }
    // Takes any number unchecked. Until the first call, GetNavigatorMode() returns 1.
    bool SetNavigatorMode(int wanted) override {
        mode = wanted;
        return true;
    }

private:
    int mode = 1;
};

class EmptyBrowser : public EmptyPane<BrowserPane> {
public:
    using EmptyPane::EmptyPane;
    KpxFolder GetFolder() const override { return nullptr; }
    std::string GetFolderPath() const override { return path; }
    std::string GetFolderDisplayName() const override { return {}; }
    // Reports success without looking at the disk. The path can be read back afterwards, but
    // GetFolder() stays null, so a caller can't infer a valid folder from the result.
    bool OpenPath(const std::string& wanted, const std::string&, bool) override {
        path = wanted;
        return true;
    }
    bool OpenDuplicate(KpxFolder, const std::string&, bool) override { return false; }
    bool FocusFile(const std::string&) override { return false; }
    // Takes over the path alone; a null `other` leaves the present one unchanged.
    void CopyViewFrom(BrowserPane* other, KpxFolder) override {
        if (other) path = other->GetFolderPath();
    }
    bool IsEditingLabel() const override { return false; }
    void PrintFolder() override {}

private:
    std::string path;
};

class EmptyViewer : public EmptyPane<ViewerPane> {
public:
    using EmptyPane::EmptyPane;
    void ShowFile(const std::string&) override {}
    void Prefetch(const std::string&) override {}
    void ForgetFile(const std::string&) override {}
    void PauseLoading(bool) override {}
    void TogglePage() override {}
    bool IsPlaying() const override { return false; }
    void Play() override {}
    void Pause() override {}
};

class EmptyEditor : public EmptyPane<EditorPane> {
public:
    using EmptyPane::EmptyPane;
    bool OpenFile(const std::string&, IDataObject*) override { return false; }
    bool OpenDataObject(IDataObject*) override { return false; }
    bool OpenImage(HIMAGE) override { return false; }
    bool OpenDocument(IUnknown*, const std::string&) override { return false; }
    bool SetImageMode(int) override { return false; }
    bool IsEditingText() const override { return false; }
    std::string GetFileName() const override { return {}; }
    // True lets the caller go on closing: no document is ever opened here, so there are no changes
    // to ask about.
    bool QueryClose() override { return true; }
    void SetFullScreenMode(bool) override {}
};
} // namespace

std::unique_ptr<Pane> CreateEmptyPane(PaneKind kind, HWND parent) {
    switch (kind) {
    case PaneKind::Tree: return std::make_unique<EmptyTree>(parent);
    case PaneKind::Browser: return std::make_unique<EmptyBrowser>(parent);
    case PaneKind::Viewer: return std::make_unique<EmptyViewer>(parent);
    case PaneKind::Editor: return std::make_unique<EmptyEditor>(parent);
    // A value outside the four kinds gives null, so the result needs a check before use.
    default: return nullptr;
    }
}
