#include "file_dialogs/preview_static.h"

#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/effects/painting.h"
#include "imaging/effects/previews.h"
#include "platform/classes/device_contexts.h"
#include "platform/windows/theme.h"

namespace {
constexpr int frame = 1;
}

CPreviewStatic::~CPreviewStatic() {
    KBLDeleteImage(image);
    KBLDeleteImage(original);
}

const MessageMap& CPreviewStatic::GetMessageMap() const {
    static const MessageMap map{CStatic::GetMessageMap(), on<WM_PAINT>(&CPreviewStatic::OnPaint)};
    return map;
}

void CPreviewStatic::SetImage(HIMAGE newImage) {
    KBLDeleteImage(std::exchange(original, newImage));
    fit();
}

void CPreviewStatic::SetArea(const RECT& newArea) {
    area = newArea;
    fit();
}

void CPreviewStatic::fit() {
    KBLDeleteImage(std::exchange(image, HIMAGE(0)));
    if (original) {
        image = KxlNormalizePreviewSize(original, area.width() - 2 * frame, area.height() - 2 * frame, 0);
        if (!image) image = KBLCreateImageFrom(original, 1);
    }
    const int width = image ? KBLWidth(image) + 2 * frame : area.width();
    const int height = image ? KBLHeight(image) + 2 * frame : area.height();
    MoveWindow(*this, area.left + (area.width() - width) / 2, area.top + (area.height() - height) / 2, width, height,
               true);
    InvalidateRect(*this);
}

void CPreviewStatic::OnPaint() {
    const CPaintDC dc(*this);
    RECT client;
    GetClientRect(*this, &client);
    FillSolidRect(dc, client, image ? RGB(0, 0, 0) : GetSysColor(COLOR_BTNFACE));
    if (image) paintImage(dc, image, {frame, frame, client.right - frame, client.bottom - frame});
}
