// The editor's commands that change the picture.
#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_convert_ids.h"
#include "KPX5Res_editor_ids.h"
#include "KPX5Res_filters_ids.h"
#include "photo_browser/editor/editor_commands.h"
#include "photo_browser/editor_views/picture_tasks.h"

namespace ids = KPX5Res_ids;

namespace {
// Codes of KblTransformHIMAGE().
enum Turn { UpsideDown = 1, Mirrored = 2, ToTheRight = 3, ToTheLeft = 5 };

// Every entry made here sends the same view command, Filter, and differs only in the page passed
// with it: EditorSharpen sends Filter with SharpenPage, EditorSepia sends Filter with SepiaPage.
WindowCommand<CEditorWnd> filter(UINT id, int page) { return ToView(id, ViewCommand::Filter, page); }

// Moves the focus from the pressed button back to the picture.
void correct(CEditorWnd& editor) {
    // Reads the check box each time the command runs, so a change made just before pressing the
    // button counts. Any state other than BST_CHECKED gives false.
    const bool cropsCorners = editor.GetBar().GetAutoCrop().GetCheck() == BST_CHECKED;
    editor.GetView()->DoCommand(ViewCommand::ApplyCorrection, cropsCorners);
    SetFocus(editor);
}
// Crops at once through ViewCommand::Crop, whereas the EditorCrop entry below sends Filter with
// CropPage. Like correct(), it ends by giving the editor the focus.
void crop(CEditorWnd& editor) {
    editor.GetView()->DoCommand(ViewCommand::Crop);
    SetFocus(editor);
}

// Nothing else here refers to this object, so its effect has to come from its construction. Plain
// entries forward a command and one argument to the view: EditorRotateRight sends Transform with
// 3. CropToSelection and ApplyTool need their own functions because they also set the focus. Their
// canRun must name the same ViewCommand that their run function sends, or the command would be
// enabled by the wrong condition. The designated fields have to stay in the order in which the
// struct declares them.
const CommandFamily<CEditorWnd> pictureCommands{
    ToView(ids::EditorMirrorUpright, ViewCommand::Transform, UpsideDown),
    ToView(ids::EditorMirrorSideways, ViewCommand::Transform, Mirrored),
    ToView(ids::EditorRotateRight, ViewCommand::Transform, ToTheRight),
    ToView(ids::EditorRotateLeft, ViewCommand::Transform, ToTheLeft),
    {.id = ids::CropToSelection, .run = crop, .canRun = Can(ViewCommand::Crop)},
    {.id = ids::ApplyTool, .run = correct, .canRun = Can(ViewCommand::ApplyCorrection)},

    filter(ids::EditorCrop, ids::CropPage),
    filter(ids::EditorResize, ids::SizePage),
    filter(ids::EditorRotateFreely, ids::RotatePage),
    filter(ids::EditorColours, ids::ColorPage),
    filter(ids::EditorTemperature, ids::TemperaturePage),
    filter(ids::EditorExposure, ids::ExposurePage),
    filter(ids::EditorImprove, ids::EnhancementPage),
    filter(ids::EditorCorrect, AutomaticCorrections),
    filter(ids::EditorSharpen, ids::SharpenPage),
    filter(ids::EditorGrey, ids::DesaturatePage),
    filter(ids::EditorSepia, ids::SepiaPage),
    filter(ids::EditorNegative, ids::NegativePage),
    filter(ids::EditorVignette, ids::VignettingPage),
    filter(ids::EditorButton, ids::ButtonPage),
    filter(ids::EditorEdges, ids::EdgePage),
    filter(ids::EditorEmboss, ids::EmbossPage),
    filter(ids::EditorShape, ids::EnvelopePage),
    filter(ids::EditorExplosion, ids::ExplosionPage),
    filter(ids::EditorOilPainting, ids::OilifyPage),
    filter(ids::EditorPencilDrawing, ids::PencilDrawPage),
    filter(ids::EditorPixels, ids::PixelizePage),
    filter(ids::EditorWaves, ids::WavesPage),
    filter(ids::EditorText, ids::TextPage),
    filter(ids::EditorOverlay, ids::OverlayPage),
    filter(ids::EditorBorder, ids::BorderPage),
};
} // namespace
