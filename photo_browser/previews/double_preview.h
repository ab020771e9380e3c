// Shows a picture before and after a change, for dialogs that edit pictures: two panes that zoom and scroll together,
// with common buttons. The result is either created by a filter, which runs in the background on the visible part, or
// set by the dialog.
#pragma once

#include "interface/image_button.h"
#include "photo_browser/previews/filtered_part.h"
#include "photo_browser/previews/image_preview.h"
#include "platform/base/latest_request.h"

class CDoublePreview : public CWnd {
public:
    using FilterSource = std::function<PreviewFilter()>; // reads the dialog's settings; called on the main thread

    // The choice of panes is stored in that section of the settings. Without a filter, the owner must set the results.
    bool Create(HWND parent, const RECT& place, const std::string& section, FilterSource filter = {},
                CImagePreview::Info info = CImagePreview::Info::None);

    void SetImage(HIMAGE image); // takes ownership; both panes show the image until there is a result
    HIMAGE GetSourceImage() const { return source.GetImage(); } // the whole picture, or 0
    // The result if it is a whole picture; not the filtered part.
    HIMAGE GetResultImage() const { return result.GetImage(); }
    // Shows a complete result and takes ownership of it. 0: the settings or the pixels of the current result have
    // changed, so run the filter again, or redraw the result if there is no filter. Can be called for each movement of
    // a slider.
    void SetResult(HIMAGE image);
    void SetInfoTexts(const std::string& sourceSize, const std::string& resultSize); // the sizes of the files
    void SetZoom(float zoom); // 0: fits the picture into the panes

protected:
    const MessageMap& GetMessageMap() const override;

private:
    enum Mode { SideBySide, OneAboveOther, BeforeOnly, AfterOnly };
    static constexpr int buttonCount = 8;

    void OnSize();
    void OnPaint();
    void OnDestroy();
    void OnTimer(uintptr_t id);
    Answer OnCommand(UINT id, int code, HWND control) override;
    void showMode(int next);
    void arrange();
    void follow(const CImagePreview& moved, CImagePreview& other);

    // ---- filtering ----
    bool filterAgain();
    void askFilter();
    void showFiltered(FilteredPart part);
    void askExact();
    void stopFiltering();

    std::string section;
    int mode = SideBySide;
    CImagePreview source, result;
    CImageButton buttons[buttonCount];

    FilterSource filterSource;
    // Filter of the result that is shown or being created; `run` is empty if the result was set as a whole.
    PreviewFilter filter;
    ZoomedPart plain; // the unfiltered part used for the last result
    ZoomedView plainView;
    LatestRequest quick, exact; // requests for the visible part and for the whole picture
    uint32_t askedAt = 0;
    bool askAgain = false;
};
