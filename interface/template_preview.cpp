/*
 * Paints a picture centred in the window on the button face colour. SetImage() stores the bare
 * handle and asks for a repaint, so the picture must outlive each painting until another one is
 * set.
 */
#include "interface/template_preview.h"

#include "imaging/core/images.h"
#include "imaging/effects/painting.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/windows/theme.h"

const MessageMap& CTemplatePreview::GetMessageMap() const {
    static const MessageMap map{CWnd::GetMessageMap(), on<WM_PAINT>(&CTemplatePreview::OnPaint)};
    return map;
}

void CTemplatePreview::SetImage(HIMAGE picture) {
    image = picture;
    InvalidateRect(*this);
}

void CTemplatePreview::OnPaint() {
    const CPaintDC dc(*this);
    RECT client;
    GetClientRect(*this, &client);
    if (image) {
        const int width = px(KBLWidth(image)), height = px(KBLHeight(image));
        const int x = client.right / 2 - width / 2, y = client.bottom / 2 - height / 2;
        paintImage(dc, image, {x, y, x + width, y + height}, client);
        // With the picture's place out of the clip region, the fill below covers just the
        // surroundings and can't wipe out what was painted.
        ExcludeClipRect(dc, x, y, x + width, y + height);
    }
    FillSolidRect(dc, client, GetSysColor(COLOR_BTNFACE));
}
