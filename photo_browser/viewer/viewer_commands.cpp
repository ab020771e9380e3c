// Commands that switch between picture and details.
#include "KPX5Res_viewer_ids.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/viewer/viewer_wnd.h"

namespace ids = KPX5Res_ids;

namespace {
// Both commands depend on the same state, the second on its negation, so exactly one of them is
// marked as chosen.
const CommandFamily<CViewerWnd> viewerCommands{
    {.id = ids::ShowPicture, .run = &CViewerWnd::ShowImagePage, .isChosen = &CViewerWnd::IsImagePage},
    {.id = ids::ShowFileDetails,
     .run = &CViewerWnd::ShowInfoPage,
     .isChosen = [](CViewerWnd& viewer) { return !viewer.IsImagePage(); }},
};
} // namespace
