#include "photo_browser/previews/image_preview.h"

bool CImagePreview::Create(HWND parent, const RECT& place, Info) { return CWnd::Create(parent, 0, place); }
void CImagePreview::SetImage(HIMAGE next) { image.reset(next); }
void CImagePreview::SetSizeText(const std::string&) {}
void CImagePreview::SetZoom(float next) { zoom = next; }
void CImagePreview::ZoomIn() {}
void CImagePreview::ZoomOut() {}
void CImagePreview::ScrollTo(POINT) {}
