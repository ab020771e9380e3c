/*
 * Keeps the descriptions behind font handles in one table for the process, without opening font
 * files. The two interface fonts are created on first use and their handles reused from then on.
 */
#include "platform/graphics/font_handles.h"

#include "platform/graphics/scale.h"

HandleTable<HFONT, const LOGFONT>& fontHandles() {
    static auto* table = new HandleTable<HFONT, const LOGFONT>; // outlives every thread that still draws at the end
    return *table;
}

HFONT CreateFontIndirect(const LOGFONT& font) { return fontHandles().add(std::make_shared<const LOGFONT>(font)); }

bool GetFontInfo(HFONT font, LOGFONT* out) {
    auto found = fontHandles().find(font);
    if (found && out) *out = *found;
    return found != nullptr;
}

static HFONT interfaceFont(int weight) {
    LOGFONT font;
    // Evaluated once for each weight, so the size stays that of the first call.
    font.lfHeight = -px(12);
    font.lfWeight = weight;
    font.lfFaceName = "Inter";
    return CreateFontIndirect(font);
}

HFONT GetInterfaceFont() {
    static const HFONT font = interfaceFont(400);
    return font;
}

HFONT GetStrongInterfaceFont() {
    static const HFONT font = interfaceFont(600);
    return font;
}
