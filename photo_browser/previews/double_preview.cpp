#include "photo_browser/previews/double_preview.h"

#include "imaging/core/image_sources.h"

bool CDoublePreview::Create(HWND parent, const RECT& place, const std::string&, FilterSource given,
                            CImagePreview::Info info) {
    filter = std::move(given);
    return CWnd::Create(parent, 0, place) && source.Create(*this, {}, info) && result.Create(*this, {}, info);
}
void CDoublePreview::SetImage(HIMAGE image) {
    source.SetImage(image);
    result.SetImage(KBLCreateImageFrom(image, false));
}
HIMAGE CDoublePreview::GetSourceImage() const { return source.GetImage(); }
HIMAGE CDoublePreview::GetResultImage() const { return result.GetImage(); }
void CDoublePreview::SetResult(HIMAGE image) {
    if (image) result.SetImage(image);
}
void CDoublePreview::SetInfoTexts(const std::string& sourceSize, const std::string& resultSize) {
    source.SetSizeText(sourceSize);
    result.SetSizeText(resultSize);
}
void CDoublePreview::SetZoom(float zoom) {
    source.SetZoom(zoom);
    result.SetZoom(zoom);
}
