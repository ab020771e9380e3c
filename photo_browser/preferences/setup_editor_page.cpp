/*
 * Edits the background, zoom mode and save folder choice of the editor. The zoom is held as a
 * place in the list and is translated to and from the editor's mode through zoomModes.
 */
#include "photo_browser/preferences/setup_editor_page.h"

#include "KPX5Res_preferences_ids.h"
#include "photo_browser/base/application.h"

namespace ids = KPX5Res_ids;

namespace {
// Editor modes in the order of the list. The editor has others, which are shown as 1.
constexpr int zoomModes[] = {0, 1, 3};
} // namespace

CSetupEditorPage::CSetupEditorPage(CAppContext& context)
    : CSetupPageOf(ids::EditorSetupPage, context) {
    ground.ShowColorTip(true);
}

void CSetupEditorPage::DoDataExchange(CDataExchange& data) {
    DDX_Control(data, ids::EditorGround, ground);
    DDX_Control(data, ids::EditorZoom, zoom);
    DDX_ColorButton(data, ground, values.ground);
    DDX_CBIndex(data, ids::EditorZoom, values.zoom);
    DDX_Radio(data, ids::SaveBesidePicture, values.saveAsIn);
}

void CSetupEditorPage::PrepareControls() {
    // The texts must be in the order of zoomModes.
    for (const UINT text : {ids::QuickZoom, ids::SmoothZoom, ids::FineZoom})
        zoom.AddString(GetAppText(text));
}

void CSetupEditorPage::ReadValues() {
    const int mode = context.GetEditorImageMode();
    // Mode 3 becomes place 2, while mode 5, which has no entry, becomes place 1.
    values = {context.GetEditorBkColor(),
              mode == zoomModes[0]   ? 0
              : mode == zoomModes[2] ? 2
                                     : 1,
              context.GetEditorSaveAsPreferRegPath() != 0};
}

void CSetupEditorPage::UseDefaults() { values = {.ground = 0x808080, .zoom = 1, .saveAsIn = 0}; }

bool CSetupEditorPage::ApplyValues() {
    if (values.ground != shown.ground) context.SetEditorBkColor(values.ground);
    // Writing only a changed place lets a mode without an entry survive OK. The clamp keeps the
    // index inside the table, even for -1 when nothing is selected.
    if (values.zoom != shown.zoom) context.SetEditorImageMode(zoomModes[std::clamp(values.zoom, 0, 2)]);
    if (values.saveAsIn != shown.saveAsIn) context.SetEditorSaveAsPreferRegPath(values.saveAsIn == 1);
    return true;
}
