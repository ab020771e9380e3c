// The preview controls of dialogs, with the pictures of a folder.
#pragma once

#include "interface/histogram_ctrl.h"
#include "interface/placement_wnd.h"
#include "photo_browser/previews/double_preview.h"
#include "photo_browser/previews/mass_file_view.h"
#include "photo_browser/previews/preview_list.h"

// A main window of its own, used in place of the gallery. open() is to be called once, after the
// shared cache context has been created.
class PreviewsPage : public CWnd {
public:
    bool open(const std::string& folder);

private:
    const MessageMap& GetMessageMap() const override;
    void OnPaint();
    void OnDestroy() { PostQuitMessage(0); }
    void OnFileChosen(WPARAM, LPARAM item);
    // The position is not passed on; filter() reads it from the slider.
    void OnSlider() { preview.SetResult(0); }
    void OnHistogram();
    void OnPlacement();
    void show(const std::string& path);
    PreviewFilter filter() const;

    CMassFileView files;
    CDoublePreview preview;
    CSliderCtrl saturation;
    CButton buttons[2];
    // Two lists of the same files in different layouts.
    CPreviewList marked, tiles;
    CHistogramCtrl histogram;
    CPlacementWnd placement;
};
