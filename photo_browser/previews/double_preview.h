// A picture before and after, for dialogs that change pictures: two panes that zoom and move together, and buttons for
// both. The result comes from a filter, which runs in the background on what is seen, or is given as a whole.
#pragma once

#include "photo_browser/previews/image_preview.h"
#include "photo_browser/previews/preview_filter.h"

class CDoublePreview : public CWnd {
public:
    using FilterSource = std::function<PreviewFilter()>; // reads the dialog's settings, on the main thread

    // Keeps which panes are shown in that section of the settings. Without a filter the owner sets results himself.
    bool Create(HWND parent, const RECT& place, const std::string& section, FilterSource filter = {},
                CImagePreview::Info info = CImagePreview::Info::None);

    void SetImage(HIMAGE image);   // takes it over; shown in both panes until there is a result
    HIMAGE GetSourceImage() const; // the whole picture; 0: none
    HIMAGE GetResultImage() const; // what the result pane holds as a whole; not what a filter makes of a part
    // Takes a whole result over. 0: the settings or the image's pixels have changed, make or draw it again. Can be
    // called as often as a slider moves.
    void SetResult(HIMAGE image);
    void SetInfoTexts(const std::string& source, const std::string& result); // sizes of the files
    void SetZoom(float zoom);                                                // 0: fitted

private:
    CImagePreview source, result;
    FilterSource filter;
};
