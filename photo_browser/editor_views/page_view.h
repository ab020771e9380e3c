// Shows the pages of a drawing in the editor. Documents of this program can be edited: mouse and keys then go to the
// drawing library while one of its tools is active. Other drawings are read-only until EnableEditing() is called. Files
// are read in the background, since some take minutes, and the view shows the progress.
#pragma once

#include "imaging/core/owned_image.h"
#include "photo_browser/editor_views/drawing_settings.h"
#include "photo_browser/editor_views/editor_tool.h"
#include "photo_browser/editor_views/hand_tool.h"
#include "photo_browser/editor_views/page_editing.h"
#include "photo_browser/editor_views/zoom_tool.h"
#include "photo_browser/viewer/viewer_load_slot.h"

class CKpxEditorViewVect : public CKpxEditorView {
public:
    CKpxEditorViewVect();
    ~CKpxEditorViewVect() override;

    static bool CanOpenType(int imageType) { return imageType == KpxDrawing; }
    bool OpenFile(const std::string& path) override;    // starts reading; EditorHost::OnFileRead() is called at the end
    bool IsReading() const { return reading.IsBusy(); } // CloseDocument() cancels it
    bool IsEmpty() const override { return !document; }
    void Say(const std::string& text);                   // shows a text in place of the pages
    bool OpenDocument(IUnknown* document, bool isSaved); // opens pages that were just made, for editing
    void EnableEditing();
    IVnxDocument* GetDocument() const { return document.get(); }    // null if it is empty
    const PageEditing* GetEditing() const { return editing.get(); } // null if the pages are read-only
    bool IsInteractive() const;                                     // whether a tool of the drawing library is active
    OwnedImage DrawCurrentPage(); // empty if the user has cancelled or was told of an error

    bool SaveFile(SaveRequest& request) override;
    void FinishEdits() override;
    void KeepUnsaved(const std::string& name) override;
    bool CopyToDataObject(IDataObject* data, bool selectionOnly) override;
    std::string GetDocumentName() const override;
    bool CanReplace(const std::string& path) const override;
    void CloseDocument() override;
    void OnEditorSetFocus() override;
    int GetPageCount() const override;
    int GetCurrentPage() const override;
    void SetCurrentPage(int page) override;

    bool IsToolAvailable(int number) const override;
    CEditorTool* GetTool(int number) override;
    bool SetTool(int number) override;
    int GetCurrentTool() const override;
    bool IsEditingText() const override;
    bool KeepsKey(int key, bool isPlain) const override;

    void ZoomIn(const POINT* point) override;
    void ZoomOut(const POINT* point) override;
    void ZoomToRect(const RECT& rect) override;
    void ToggleFitToWindow() override;
    void ScrollBy(POINT distance) override;
    void EndScroll() override;

protected:
    const MessageMap& GetMessageMap() const override;

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool isForPages(UINT message) const;
    bool hasOpenWork() const; // whether a tool has unfinished input
    void OnPaint();
    void OnFrameActive(WPARAM isActive);
    void OnTimer(uintptr_t id);
    void onRead();

    // ---- commands ----
    static std::span<const Command> commandTable();
    bool isEdited() const { return editing != nullptr; }
    bool hasSelection() const;
    bool isPlacing() const; // whether an object waits for its place, or something is dragged
    bool canUndo() const;
    bool canCopy() const;
    bool canCut() const;
    bool canPaste() const;
    void print(intptr_t);
    void exportPdf(intptr_t);
    void undo(intptr_t);
    void selectAll(intptr_t);
    void deselect(); // also completes open edits
    void copy(intptr_t);
    void cut(intptr_t);
    bool copyObjects(); // tells a failure
    void paste(intptr_t);
    bool isToolCommand(int item) const; // whether the active tool handles this one of ViewCommands

    bool attach(IUnknown* object);
    void showPageNumber() const;
    void zoom(IVnxView::ZoomMode mode, void* data = nullptr);

    const std::shared_ptr<const HostState> settings = HoldDrawingSettings();
    CZoomTool zoomTool{*this};
    CHandTool handTool{*this};
    CEditorTool pageTool; // stands for all tools of the drawing library

    CViewerLoadSlot reading;
    Holder<IVnxDocument> document;
    Holder<IVnxView> view;
    std::unique_ptr<PageEditing> editing;
    // When the whole page was last fitted to the window. While the scale is the same, the page follows the window's
    // size. Not a flag, since the tools of the drawing library zoom, too.
    int fittedScale = 0;
};
