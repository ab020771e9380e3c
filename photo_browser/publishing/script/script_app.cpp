/*
 * Defines the named numbers that scripts use for message boxes, files, pictures and fonts.
 * appClass() describes the class to the engine, and a script that calls InitKPXApp() on such an
 * object gets the whole table as global constants; this object doesn't define them before that
 * call. The engine is reached through the shared ScriptWorld, so its pointer must be set by then.
 */
#include "photo_browser/publishing/script/script_app.h"

#include "imaging/core/formats.h"
#include "photo_browser/publishing/script/geometry.h"
#include "photo_browser/publishing/script/global_functions.h"
#include "photo_browser/publishing/script/pictures.h"
#include "photo_browser/publishing/script/script_binding.h"
#include "photo_browser/publishing/script/script_world.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
struct Constant {
    const char* name;
    int value;
};
// #name takes the identifier as written, even if it is a macro itself, so the script's name can't
// differ from the one used here.
#define SAME(name)                                                                                                     \
    { #name, name }
constexpr Constant constants[] = {
    SAME(MB_OK),
    SAME(MB_OKCANCEL),
    SAME(MB_RETRYCANCEL),
    SAME(MB_YESNO),
    SAME(MB_YESNOCANCEL),
    SAME(MB_ABORTRETRYIGNORE),
    SAME(MB_ICONWARNING),
    SAME(MB_ICONINFORMATION),
    SAME(MB_ICONQUESTION),
    SAME(MB_ICONERROR),
    SAME(IDABORT),
    SAME(IDCANCEL),
    SAME(IDIGNORE),
    SAME(IDNO),
    SAME(IDOK),
    SAME(IDRETRY),
    SAME(IDYES),
    {"JPGformat", jpegFormat},
    {"GIFformat", gifFormat},
    {"PNGformat", pngFormat},
    SAME(DLG_SHOW_DIALOG),
    SAME(FIL_OM_ASK),
    SAME(FIL_OM_OVERWRITE),
    SAME(FIL_OM_FAIL),
    SAME(GFX_INTERPOLATE),
    SAME(GFX_SMOOTH_EDGES),
    SAME(GFX_KEEP_ASPECT),
    SAME(GFX_OVER_ALPHA),
    SAME(GFX_KEEP_ALPHA),
    SAME(GFX_TEXT_TRANSPARENT),
    {"GFX_TEXT_LEFT", 0},
    SAME(GFX_TEXT_CENTER),
    SAME(GFX_TEXT_RIGHT),
    {"GFX_TEXT_TOP", 0},
    SAME(GFX_TEXT_MIDDLE),
    SAME(GFX_TEXT_BOTTOM),
    {"GFX_BUTTON_LIGHT_TOPLEFT", 0},
    {"GFX_BUTTON_LIGHT_TOPRIGHT", 1},
    {"GFX_BUTTON_LIGHT_BOTTOMRIGHT", 2},
    {"GFX_BUTTON_LIGHT_BOTTOMLEFT", 4},
    {"FNT_BOLD", CScriptFont::bold},
    {"FNT_ITALIC", CScriptFont::italic},
    {"FNT_UNDERLINE", CScriptFont::underline},
    {"FNT_STRIKEOUT", CScriptFont::strikeOut},
};
#undef SAME
} // namespace

void CScriptApp::InitKPXApp() {
    // The last argument makes them constants.
    for (const Constant& constant : constants)
        world.engine->define(constant.name, constant.value, true);
}

ScriptClass appClass(ScriptWorld& world) {
    // The lambda keeps a reference, so the world must outlive the returned table and the objects
    // made from it.
    return {"CKPX",
            [&world] { return std::make_unique<CScriptApp>(world); },
            {method<&CScriptApp::InitKPXApp>("InitKPXApp")}};
}
