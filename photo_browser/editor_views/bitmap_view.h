// Shows a page of a picture in the editor: zooms, scrolls, and has the tools that change the picture. All changes go
// through ReplaceImage(), which keeps the previous page for a single undo step.
//
// Large photographs are first shown in reduced size while the whole file is read in the background. GetImage() waits
// for all pixels.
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

    static bool CanOpenType(int imageType);            // imageType: a KpxImageType
    static bool CanPasteDataObject(IDataObject* data); // whether it contains a packed bitmap
    static OwnedImage ImageIn(IDataObject& data);      // empty if the data are damaged
    bool OpenImage(OwnedImage image);                  // takes all pages; false if the image is empty
    void SetEditorWnd(EditorHost* window) override;
    // Starts reading another photograph in the reduced size in which this view would show it first. Null if that isn't
    // possible or wouldn't be faster.
    std::shared_ptr<ReducedPhotograph> ReadAhead(const std::string& path) const;

    bool OpenFile(const std::string& path) override;
    bool SaveFile(SaveRequest& request) override;
    void FinishEdits() override { CommitWorkingCopy(); }
    void KeepUnsaved(const std::string& name) override;
    bool CopyToDataObject(IDataObject* data, bool selectionOnly) override;
    bool IsEmpty() const override { return !document && !loading; }
    void CloseDocument() override;
    int GetPageCount() const override;
    bool HasPagesBeside() const override;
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
    HIMAGE GetImage(); // the current page with all changes and all pixels; 0 if there is none
    CImageGeometry GetGeometry() const { return place.GetGeometry(); }
    std::optional<RECT> GetSelection() const; // in pixels; none if the selection tool isn't active
    bool ReplaceImage(OwnedImage image);      // false if the picture couldn't be replaced

    // Whether the copy in half size exists; until then, small zooms of large pictures are slower.
    bool IsReadyForDistantViews() const { return bool(half); }
    void Repaint();                             // to be called when lines or handles have changed
    void ShowPlace(std::optional<POINT> point); // shows pixel and selection in the status bar

    // A copy of the page that a brush stroke changes. Any other command ends the stroke and keeps its changes.
    HIMAGE BeginWorkingCopy(); // returns the present copy if there is one; 0 if it fails
    void RepaintPixels(const RECT& pixels);
    void CommitWorkingCopy();
    void DiscardWorkingCopy();

protected:
    const MessageMap& GetMessageMap() const override;

private:
    struct Tools;
    struct Loading;
    static constexpr FORMATETC packedBitmap{.cfFormat = CF_DIB};
    static FORMATETC transparentPicture(); // the suite's own: a block with the picture as BMI, which keeps its alpha
    static void addTransparent(IDataObject& data, HIMAGE image);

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
    void setSelectionShape(intptr_t shape); // points to a CropSpec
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
    HIMAGE pageImage() const;  // 0 until the whole file is read
    HIMAGE shownImage() const; // the page as it is painted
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
    OwnedImage flat; // the page over white and in true colours; empty if it looks like that anyway
    OwnedImage half; // the page in half size, which is enough for small zooms; made in the background
    LatestRequest halving;
    std::shared_ptr<ReducedPhotograph> reduced; // the photograph as read in reduced size, until it is changed
    int page = 1;
    // Each change gives the document a new state number. It is modified if its state isn't the stored one.
    int state = 0, newestState = 0, storedState = noState;
    static constexpr int noState = -1;
    struct {
        int page = 0, state = noState;
        OwnedImage image; // the page before the last change; the other pages are unchanged
    } undo;

    std::shared_ptr<Loading> loading;
    LatestRequest request;

    PicturePlace place;
    float previousZoom = 1;
    ZoomedPart kept; // the visible part, already zoomed
    ZoomedView keptView;
    bool isSettingBars = false;
};
