/*
 * Manages font objects behind handles and the font selected into each context. A handle leads to a
 * description, and the sized font is looked up when it is asked for at a scale. A context keeps
 * the handle together with the shared object, so deleting the handle doesn't take the font away
 * from it.
 */
#include "platform/graphics/font.h"

#include "platform/graphics/context.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/sized_font.h"

std::shared_ptr<SizedFont> Font::at(DeviceScale scale) const {
    std::lock_guard guard(lock);
    // A default scale of 1 would match a first request at 1, hence the test for an empty cache.
    if (!last || scale != lastScale) {
        last = SizedFont::find(request, scale);
        lastScale = scale;
    }
    return last;
}

static HFONT makeInterfaceFont(int weight) {
    LOGFONT font;
    font.lfHeight = -px(12);
    font.lfWeight = weight;
    font.lfFaceName = "Inter";
    return CreateFontIndirect(font);
}

HFONT CreateFontIndirect(const LOGFONT& font) { return fonts().add(std::make_shared<const Font>(font)); }

bool GetFontInfo(HFONT font, LOGFONT* out) {
    const auto found = fonts().find(font);
    if (found && out) *out = found->description();
    return found != nullptr;
}

HFONT GetInterfaceFont() {
    static const HFONT font = makeInterfaceFont(400);
    return font;
}

HFONT GetStrongInterfaceFont() {
    static const HFONT font = makeInterfaceFont(600);
    return font;
}

// Kept apart from the table of handles: contexts draw with it even if a caller has deleted its handle.
std::shared_ptr<const Font> interfaceFont() {
    static const auto* font = new std::shared_ptr<const Font>(fonts().find(GetInterfaceFont()));
    return *font;
}

HFONT SelectObject(HDC dc, HFONT font) {
    const auto context = contexts().find(dc);
    auto object = fonts().find(font);
    // A failed call leaves the context's font as it was.
    if (!context || !object) return nullptr;
    if (Recorder* recorder = context->recorder()) recorder->select(object->description());
    const HFONT old = CurrentFont(dc);
    context->state.font = {font, std::move(object)};
    return old;
}

HFONT CurrentFont(HDC dc) {
    const auto context = contexts().find(dc);
    if (!context) return nullptr;
    return context->state.font ? context->state.font.handle : GetInterfaceFont();
}

bool DeleteObject(HFONT font) {
    // These two handles are shared by all callers, so deleting them reports success but does
    // nothing.
    if (font == GetInterfaceFont() || font == GetStrongInterfaceFont()) return true;
    return fonts().remove(font) != nullptr;
}
