#include "interface/placement_wnd.h"

bool CPlacementWnd::RegisterPlacementClass() { return false; }
void CPlacementWnd::SetPaper(const PaperSize& next) { paper = next; }
void CPlacementWnd::SetOptions(const PlacementOptions& next) { options = next; }
void CPlacementWnd::SetImage(HIMAGE next) { image = next; }
void CPlacementWnd::SetKeepProportions(bool on) { options.keepProportions = on; }
void CPlacementWnd::SetCaption(bool on) { options.captionOn = on; }
void CPlacementWnd::SetCaptionBelow(bool on) { options.captionBelow = on; }
void CPlacementWnd::SetCaptionAlign(int align) { options.captionAlign = align; }
void CPlacementWnd::ResetPlacement() { options.placement = {}; }
RECT CPlacementWnd::GetPlacement() const { return {}; }
