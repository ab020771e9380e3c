// A picture before and after, for dialogs that change pictures: two panes that zoom and move together, and buttons for
// both. The result comes from a filter, which runs in the background on what is seen, or is given as a whole.
#pragma once

#include "interface/image_button.h"
#include "photo_browser/previews/filtered_part.h"
#include "photo_browser/previews/image_preview.h"
#include "platform/base/latest_request.h"

class CDoublePreview : public CWnd {
public:
    using FilterSource = std::function<PreviewFilter()>; // reads the dialog's settings, on the main thread

    // Keeps which panes are shown in that section of the settings. Without a filter the owner sets results himself.
    bool Create(HWND parent, const RECT& place, const std::string& section, FilterSource filter = {},
                CImagePreview::Info info = CImagePreview::Info::None);

    void SetImage(HIMAGE image); // takes it over; shown in both panes until there is a result
    HIMAGE GetSourceImage() const { return source.GetImage(); } // the whole picture; 0: none
    // What the result pane holds as a whole; not what a filter makes of a part.
    HIMAGE GetResultImage() const { return result.GetImage(); }
    // Takes a whole result over. 0: the settings or the image's pixels have changed, make or draw it again. Can be
    // called as often as a slider moves.
    void SetResult(HIMAGE image);
    void SetInfoTexts(const std::string& sourceSize, const std::string& resultSize); // sizes of the files
    void SetZoom(float zoom);                                                        // 0: fitted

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
    PreviewFilter filter; // of the result that is shown or on its way; nothing to run: the result is a whole one
    ZoomedPart plain;     // what the last filter got
    ZoomedView plainView;
    LatestRequest quick, exact; // what is seen; the whole picture
    uint32_t askedAt = 0;
    bool askAgain = false;
};
