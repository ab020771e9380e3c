// A picture in an editor: one page of it, zoomed and scrolled, with the tools that work on it. Whatever changes the
// page goes through ReplaceImage(), which keeps the page as it was for one step of undo.
//
// Large photographs appear reduced at once, and their pixels follow. Who needs all of them waits in GetImage().
#pragma once

#include "imaging/core/owned_image.h"
#include "interface/picture_place.h"
#include "interface/zoomed_bitmap.h"
#include "photo_browser/base/reduced_photograph.h"
#include "photo_browser/editor_views/editor_view.h"
#include "platform/base/latest_request.h"

class CKpxEditorViewBmp : public CKpxEditorView {
public:
    CKpxEditorViewBmp();
    ~CKpxEditorViewBmp() override;

    static bool CanOpenType(int imageType);            // KpxImageType
    static bool CanPasteDataObject(IDataObject* data); // it has a packed bitmap
    static OwnedImage ImageIn(IDataObject& data);      // none: what it has is damaged
    bool OpenImage(OwnedImage image);                  // with its pages; false: there is none
    void SetEditorWnd(EditorHost* window) override;
    // Another photograph as this view would show it first; null: there is none, or it comes as quickly by itself.
    std::shared_ptr<ReducedPhotograph> ReadAhead(const std::string& path) const;

    bool OpenFile(const std::string& path) override;
    bool SaveFile(SaveRequest& request) override;
    void FinishEdits() override { CommitWorkingCopy(); }
    void KeepUnsaved(const std::string& name) override;
    bool CopyToDataObject(IDataObject* data, bool selectionOnly) override;
    bool IsEmpty() const override { return !document && !loading; }
    void CloseDocument() override;
    int GetPageCount() const override;
    int GetCurrentPage() const override { return page; }
    void SetCurrentPage(int number) override;
    bool IsToolAvailable(int number) const override { return number >= ZoomTool && number <= RedEyeTool; }
    CEditorTool* GetTool(int number) override;
    void OnImageReplaced(bool sizeChanged) override;

    void SetZoom(float zoom) override;
    void ZoomIn(const POINT* point) override;
    void ZoomOut(const POINT* point) override;
    void ZoomToRect(const RECT& rect) override;
    void ToggleFitToWindow() override;
    bool IsFitToWindow() const override { return place.GetZoom() == PicturePlace::fitted; }
    void ScrollBy(POINT distance) override;

    // ---- for commands and tools ----
    HIMAGE GetImage(); // the page as it is being worked on, with all its pixels; 0: none
    CImageGeometry GetGeometry() const { return place.GetGeometry(); }
    std::optional<RECT> GetSelection() const; // in pixels; only while its tool is the active one
    bool ReplaceImage(OwnedImage image);      // false: nothing has changed

    bool IsReadyForDistantViews() const { return bool(half); } // of a large picture: before, they only take longer
    void Repaint();                                            // lines and handles have changed
    void ShowPlace(std::optional<POINT> point);                // in the status bar, with the selection

    // What a stroke changes until it is done. Any other command ends the stroke first.
    HIMAGE BeginWorkingCopy(); // or the one that there is; 0: none can be had
    void RepaintPixels(const RECT& pixels);
    void CommitWorkingCopy();
    void DiscardWorkingCopy();

protected:
    const MessageMap& GetMessageMap() const override;

private:
    struct Tools;
    struct Loading;
    static constexpr FORMATETC packedBitmap{.cfFormat = CF_DIB};

    // ---- commands ----
    static std::span<const Command> commandTable();
    bool hasSelection() const;
    bool hasUndo() const;
    bool isSelecting() const;
    bool isMendingEyes() const;
    bool canCorrect() const;
    void showHistogram(intptr_t);
    void print(intptr_t);
    void transform(intptr_t turn);
    void filter(intptr_t filterPage);
    void crop(intptr_t);
    void setSelectionShape(intptr_t shape); // const CropSpec*
    void undoChange(intptr_t);
    void correct(intptr_t cropsCorners);
    void setRedEyeSize(intptr_t radius);
    void selectAll(intptr_t);
    bool replaceOrTell(OwnedImage image);

    Answer OnMouseMove(UINT keys, POINT point);
    void OnPaint();
    void OnSize();
    template <int bar>
    void OnScroll(int code);

    bool showReduced(const std::string& path);
    void loadWhole();
    void finishLoading();
    bool openDocument(OwnedImage image);
    HIMAGE pageImage() const;  // 0 until its pixels are there
    HIMAGE shownImage() const; // as it looks
    HIMAGE paintedImage() const;
    void prepareShown();
    void changeSource(const std::function<void()>& change);
    bool replacePage(int number, OwnedImage image, int newState);
    SIZE shownSize() const;
    void showPage(bool sizeChanged);
    OwnedImage selectedPart();
    OwnedImage copyToPaintOn();

    ZoomedView zoomedView() const;
    void zoomTo(float zoom, POINT anchor, POINT target);
    void zoomAbout(float zoom, const POINT* point);
    void scrollTo(POINT next);
    void updateBars();
    void updateRoom();

    const std::unique_ptr<Tools> tools;
    OwnedImage document, working;
    OwnedImage flat; // in its place on the screen: over white, and in true colours
    OwnedImage half; // in half its size, which is all that distant views need; comes when it is ready
    LatestRequest halving;
    std::shared_ptr<ReducedPhotograph> reduced; // as the file has it; until the picture is changed
    int page = 1;
    // Numbers for what the document was like. It has changes while it isn't what its file holds.
    int state = 0, newestState = 0, storedState = noState;
    static constexpr int noState = -1;
    struct {
        int page = 0, state = noState;
        OwnedImage image; // the page as it was; all others are still the document's own
    } undo;

    std::shared_ptr<Loading> loading;
    LatestRequest request;

    PicturePlace place;
    float previousZoom = 1;
    ZoomedPart kept; // of the picture, as large as it is shown
    ZoomedView keptView;
    bool isSettingBars = false;
};
