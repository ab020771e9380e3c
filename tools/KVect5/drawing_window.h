// A window with a drawing that implements everything that tools expect of their host: commands, status values, rulers,
// styles for new shapes.
#pragma once

#include "common/drawing/document.h"
#include "common/drawing/library.h"
#include "drawing/document/undo.h"
#include "drawing/services/host_state.h"
#include "drawing/services/tool_events.h"
#include "interface/image_list_toolbar.h"
#include "platform/classes/frame_wnd.h"
#include "tools/KVect5/bar_lists.h"
#include "tools/KVect5/item_commands.h"
#include "tools/KVect5/palette/palette.h"
#include "tools/KVect5/ruler.h"
#include "tools/KVect5/settings/tool_settings.h"
#include "tools/KVect5/status_row.h"

// The part of the window that shows the page.
class PageWindow : public CWnd {
public:
    Holder<IVnxView> view;

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
};

class DrawingWindow : public CFrameWnd {
public:
    DrawingWindow();
    bool create();
    bool open(const std::string& path);       // an empty path creates a new drawing
    void tellMissingPages();                  // reports pages of the opened file that couldn't be loaded
    bool start(const std::string& toolClass); // with all objects of the first page selected
    void close();
    IVnxDocument& document() const { return *drawing; }
    PageWindow page;

private:
    const MessageMap& GetMessageMap() const override;
    bool PreTranslateMessage(MSG& message) override;
    bool leavesObject(const MSG& message) const;
    int OnCreate();
    void OnSize() { arrange(); }
    void OnPaint();
    int OnNcHitTest(POINT screen);
    RECT captionPlace() const;
    void OnSetFocus() { SetFocus(page); } // also after a click in the palette
    void OnLButtonDown(UINT keys, POINT at);
    void OnActivate(UINT state);
    void activateView(UINT state);
    void OnDestroy();
    void arrange();
    void show(Holder<IVnxDocument> shown);
    static void hear(void* self, IUnknown* source, uint32_t code, void* data);
    void itemChanged(int item);
    void showUnit();

    // ---- file_commands.cpp ----
    void OnOpen();
    void OnSave() { save(); }
    void OnSaveAs() { saveAs(); }
    void OnPrint();
    Answer OnClose();
    bool save();                            // false if the drawing wasn't saved; also in the next two functions
    bool saveAs();                          // asks for a file name
    bool saveTo(const std::string& path);   // also returns false after an export to another format
    void exportTo(const std::string& path); // to the format of another program
    bool mayClose();                        // asks whether to save changes
    void showTitle();
    void tellFailure(UINT what, const std::string& path);

    // ---- window_commands.cpp ----
    void OnUndo() { step(&IVnxUndoManager::Undo); }
    void OnRedo() { step(&IVnxUndoManager::Redo); }
    void step(HRESULT (IVnxUndoManager::*move)());
    void OnUpdateUndo(CCmdUI& ui);
    void OnUpdateRedo(CCmdUI& ui);

    void OnCut();
    void OnCopy();
    void OnPaste();
    void OnUpdateCopy(CCmdUI& ui);
    void OnUpdatePaste(CCmdUI& ui);
    void updateClipboard(CCmdUI& ui, int item, bool isPossible) const;
    void lookAtClipboard();
    bool leavesToTool(int item) const;
    int countSelected() const; // a group counts as one object

    void OnZoomIn() { page.view->Zoom(IVnxView::zoomIn, nullptr); }
    void OnZoomOut() { page.view->Zoom(IVnxView::zoomOut, nullptr); }
    void OnWholePage() { page.view->Zoom(IVnxView::wholePage, nullptr); }
    void OnGrid();
    void OnRulers();
    void OnSnap();
    void OnUpdateGrid(CCmdUI& ui);
    void OnUpdateRulers(CCmdUI& ui);
    void OnUpdateSnap(CCmdUI& ui);

    void OnPage() { showPage(pages.chosen()); }
    void showPage(int number);
    void OnAddPage();
    void OnDeletePage();
    void OnUpdateDeletePage(CCmdUI& ui);

    // ---- layer_commands.cpp ----
    void OnLayer();
    void OnAddLayer();
    void OnDeleteLayer();
    void OnUpdateDeleteLayer(CCmdUI& ui);
    void OnLayerSetting(UINT id);
    void OnUpdateLayerSetting(CCmdUI& ui);
    intptr_t layerSetting(int layer, int property, const intptr_t* wanted = nullptr) const;

    void OnSettings();
    void OnEffects();
    void OnArrange(UINT id);
    void OnUpdateArrange(CCmdUI& ui);
    void OnItem(UINT id);
    void OnUpdateItem(CCmdUI& ui);
    const HostState* stateOf(const ItemCommand& command) const;

    Holder<IVnxLibraryServices> library;
    IVnxLibraryServices::ListenerHandle listener = nullptr;
    Holder<IVnxDocument> drawing;
    Holder<IVnxUndoManager> undo;
    Holder<IVnxUnit> unit;
    Holder<HostState> objectCommands, viewCommands;
    std::string file;
    std::string missingPages; // why some pages couldn't be loaded
    Owned<HACCEL> pageKeys;   // accelerators that don't apply in text fields
    bool hasRulers = true;
    bool isModified = false;
    bool hasClipboard = false; // the clipboard contains something that can be pasted
    int newestPage = 0;        // the last page that was inserted
    CImageListToolBar bar;
    PageList pages;
    LayerList layers;
    StatusRow status;
    Holder<ToolSettings> settings;
    Palette palette;
    Ruler top{Ruler::Edge::top}, left{Ruler::Edge::left};
};
