// The editor's commands for tools and zoom.
#include <cmath>

#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_editor_ids.h"
#include "photo_browser/editor/editor_commands.h"
#include "photo_browser/editor/editor_shortcuts.h"

namespace ids = KPX5Res_ids;

namespace {
// The number is captured by value, so the closures stay valid after this function returns, and
// each asks the editor it is given rather than keeping state here. Two ids may share a number:
// SelectTool and PageSelectTool both stand for SelectionTool, so both count as chosen together.
WindowCommand<CEditorWnd> tool(UINT id, int number) {
    return {.id = id,
            .run = [number](CEditorWnd& editor) { editor.SelectTool(number); },
            .canRun = [number](CEditorWnd& editor) { return editor.IsToolAvailable(number); },
            .isChosen = [number](CEditorWnd& editor) { return editor.GetSelectedTool() == number; }};
}

// Uses GetView() unchecked, so a view has to exist when the command runs. The factor is relative
// to actual size: 0.25 shows 400 pixels as 100.
WindowCommand<CEditorWnd> zoomTo(UINT id, float factor) {
    return {.id = id,
            .run = [factor](CEditorWnd& editor) { editor.GetView()->SetZoom(factor); },
            .canRun = Can(ViewCommand::ZoomFactors)};
}

// FitWindow counts as checked while the zoom lies within 0.01 of zero. The smallest fixed factor,
// 0.1, stays clear of that range.
const CommandFamily<CEditorWnd> toolCommands{
    tool(ids::ZoomTool, ZoomTool),
    tool(ids::HandTool, HandTool),
    tool(ids::SelectTool, SelectionTool),
    tool(ids::PageSelectTool, SelectionTool),
    tool(ids::StraightenTool, StraightenTool),
    tool(ids::PerspectiveTool, PerspectiveTool),
    tool(ids::RedEyeTool, RedEyeTool),
    tool(ids::EditTextTool, EditTextsTool),
    tool(ids::PlacePictureTool, PicturePlaceTool),
    tool(ids::TextFrameTool, TextPlaceTool),
    {.id = SwitchTool,
     .run =
         [](CEditorWnd& editor) {
             // The previous tool isn't remembered: from HandTool, the first call chooses ZoomTool
             // and the second SelectionTool.
             editor.SelectTool(editor.GetSelectedTool() == ZoomTool ? SelectionTool : ZoomTool);
         }},
    {.id = ids::SwapSides,
     .run =
         [](CEditorWnd& editor) {
             editor.GetBar().SwapCropSize();
             editor.ApplyShape(true);
         },
     .canRun = Can(ViewCommand::SelectionShape)},

    zoomTo(ids::ZoomTo10, 0.1F),
    zoomTo(ids::ZoomTo25, 0.25F),
    zoomTo(ids::ZoomTo50, 0.5F),
    zoomTo(ids::ActualSize, 1),
    zoomTo(ids::ZoomTo200, 2),
    zoomTo(ids::ZoomTo400, 4),
    zoomTo(ids::ZoomTo800, 8),
    zoomTo(ids::ZoomTo1600, 16),
    {.id = ids::FitWindow,
     .run = [](CEditorWnd& editor) { editor.GetView()->ToggleFitToWindow(); },
     .canRun = Can(ViewCommand::FitToWindow),
     .isChecked = [](CEditorWnd& editor) { return std::abs(editor.GetZoom()) < 0.01F; }},
    {.id = ids::ZoomCloser,
     .run = [](CEditorWnd& editor) { editor.GetView()->ZoomIn(nullptr); },
     .canRun = Can(ViewCommand::ZoomIn)},
    {.id = ids::ZoomAway,
     .run = [](CEditorWnd& editor) { editor.GetView()->ZoomOut(nullptr); },
     .canRun = Can(ViewCommand::ZoomOut)},
};
} // namespace
