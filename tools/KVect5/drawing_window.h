// A drawing in a window, with all that tools expect of their host: commands, readouts, rulers, looks of new shapes.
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

// Where the page is seen.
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
    bool open(const std::string& path);       // "": a new drawing
    void tellMissingPages();                  // of what was opened
    bool start(const std::string& toolClass); // with all that stands on the first page selected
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
    void OnSetFocus() { SetFocus(page); } // also when the palette has got its answer
    void OnLButtonDown(UINT keys, POINT at);
    void OnActivate(UINT state);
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
    bool save();                            // false: it isn't, as with the next two
    bool saveAs();                          // where the user wants it
    bool saveTo(const std::string& path);   // false too for another program's format
    void exportTo(const std::string& path); // in another program's format
    bool mayClose();                        // asks where changes would be lost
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
    int countSelected() const; // a group counts once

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
    std::string missingPages; // why not all came
    Owned<HACCEL> pageKeys;   // which fields need for their texts
    bool hasRulers = true;
    bool isModified = false;
    bool hasClipboard = false; // something to paste
    int newestPage = 0;        // the last one that came
    CImageListToolBar bar;
    PageList pages;
    LayerList layers;
    StatusRow status;
    Holder<ToolSettings> settings;
    Palette palette;
    Ruler top{Ruler::Edge::top}, left{Ruler::Edge::left};
};
