// The child windows of a viewer, and the ids of its timers.
#pragma once

#include <array>

#include "photo_browser/viewer/viewer_info_bar.h"
#include "photo_browser/viewer/viewer_page_bar.h"
#include "photo_browser/viewer/viewer_play_bar.h"
#include "photo_browser/viewer/viewer_property_list.h"
#include "photo_browser/viewer/viewer_wnd.h"

enum ViewerTimer : uintptr_t {
    PlayTimer = 1,
    ShowTimer = 2, // for a slide show
    ImproveTimer = 4,
    LoadingTimer = 5 // until then the previous picture stays visible, which avoids flicker if loading is fast
};

struct CViewerWnd::Parts {
    explicit Parts(CViewerWnd& viewer)
        : playBar(viewer)
        , pageBar(viewer)
        , infoBar(viewer) {}
    std::array<CViewerBar*, 3> bars() { return {&playBar, &pageBar, &infoBar}; } // the first one that applies is shown

    CViewerPlayBar playBar;
    CViewerPageBar pageBar;
    CViewerInfoBar infoBar;
    CViewerPropertyList details;
};
