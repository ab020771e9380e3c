// The pages of a drawing in an editor. The program's own page documents can be edited: then the tools of the drawing
// library get the mouse and the keys while one of them is chosen. Any other drawing is shown, until somebody wants
// more. Files come in the background, since some take minutes, and the view tells meanwhile how far they are.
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
    bool OpenFile(const std::string& path) override;    // begins, and the window hears of the end: OnFileRead()
    bool IsReading() const { return reading.IsBusy(); } // CloseDocument() stops it
    bool IsEmpty() const override { return !document; }
    void Say(const std::string& text);     // in place of pages
    bool OpenDocument(IUnknown* document); // new pages, to be edited
    void EnableEditing();
    const PageEditing* GetEditing() const { return editing.get(); } // null: the pages are only shown
    bool IsInteractive() const;                                     // a tool of the drawing library is chosen
    OwnedImage DrawCurrentPage();                                   // none: the user gave up, or has been told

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
    bool KeepsKey(int key) const override;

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
    bool hasOpenWork() const; // of a tool
    void OnPaint();
    void OnFrameActive(WPARAM isActive);
    void OnTimer(uintptr_t id);
    void onRead();

    // ---- commands ----
    static std::span<const Command> commandTable();
    bool isEdited() const { return editing != nullptr; }
    bool hasSelection() const;
    bool canUndo() const;
    bool canCopy() const;
    bool canPaste() const;
    void print(intptr_t);
    void exportPdf(intptr_t);
    void undo(intptr_t);
    void selectAll(intptr_t);
    void deselect(); // and keeps what is being written
    void copy(intptr_t);
    void paste(intptr_t);
    bool isToolCommand(int item) const; // of ViewCommands

    bool attach(IUnknown* object);
    void showPageNumber() const;
    void zoom(IVnxView::ZoomMode mode, void* data = nullptr);

    const std::shared_ptr<const HostState> settings = HoldDrawingSettings();
    CZoomTool zoomTool{*this};
    CHandTool handTool{*this};
    CEditorTool pageTool; // leaves everything to the drawing library

    CViewerLoadSlot reading;
    Holder<IVnxDocument> document;
    Holder<IVnxView> view;
    std::unique_ptr<PageEditing> editing;
    bool isUnseen = false; // it had no size when the pages came
};
