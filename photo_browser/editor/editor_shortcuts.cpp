#include "photo_browser/editor/editor_shortcuts.h"

#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_editor_ids.h"

using namespace KPX5Res_ids;

std::vector<Shortcut> EditorShortcuts() {
    constexpr int ctrl = ControlKey, shift = ShiftKey;
    return {
        {EditorOpen, 'O', ctrl},
        {EditorPrint, 'P', ctrl},
        {EditorSave, 'S', ctrl},
        {EditorSaveAs, 'S', ctrl | shift},
        {ShowHistogram, 'H', ctrl},
        {DeleteFile, VK_DELETE, ctrl},
        {FirstFile, VK_HOME},
        {LastFile, VK_END},
        {PreviousFile, VK_PRIOR},
        {NextFile, VK_NEXT},
        {PreviousPage, VK_F11},
        {NextPage, VK_F12},
        {ReturnToBrowser, VK_RETURN},
        {FillScreen, 'F', ctrl},

        {EditorCopy, VK_INSERT, ctrl},
        {EditorCopy, 'C', ctrl},
        {EditorPaste, VK_INSERT, shift},
        {EditorPaste, 'V', ctrl},
        {EditorUndo, 'Z', ctrl},
        {SelectWholePicture, 'A', ctrl},

        {ZoomTool, 'Z'},
        {HandTool, 'P'},
        {SelectTool, 'S'},
        {SelectTool, 'W', ctrl},
        {StraightenTool, 'H'},
        {StraightenTool, '8', ctrl},
        {PerspectiveTool, 'C'},
        {PerspectiveTool, '9', ctrl},
        {RedEyeTool, 'R'},
        {RedEyeTool, '0', ctrl},
        {SwitchTool, VK_TAB},

        {ZoomTo10, '1'},
        {ZoomTo25, '2'},
        {ZoomTo50, '3'},
        {ActualSize, '4'},
        {ActualSize, VK_MULTIPLY},
        {ZoomTo200, '5'},
        {ZoomTo400, '6'},
        {ZoomTo800, '7'},
        {ZoomTo1600, '8'},
        {FitWindow, VK_NUMPAD0},
        {ZoomCloser, VK_ADD},
        {ZoomAway, VK_SUBTRACT},

        {EditorRotateLeft, 'L', ctrl},
        {EditorRotateRight, 'R', ctrl},
        {EditorRotateFreely, 'R', ctrl | shift},
        {EditorCrop, 'W', ctrl | shift},
        {EditorResize, 'E', ctrl},
        {EditorText, 'T', ctrl},
        {EditorOverlay, 'T', ctrl | shift},
        {EditorBorder, 'B', ctrl | shift},
        {EditorColours, '1', ctrl},
        {EditorTemperature, '2', ctrl},
        {EditorExposure, '3', ctrl},
        {EditorImprove, '4', ctrl},
        {EditorGrey, '5', ctrl},
        {EditorSharpen, '6', ctrl},
        {EditorVignette, '7', ctrl},

        // For pages with texts.
        {ExportPages, 'E', ctrl | shift},
        {::SelectNone, 'D', ctrl},
        {PlacePictureTool, 'I', ctrl | shift},
        {TextBold, 'B', ctrl},
        {TextItalic, 'I', ctrl},
    };
}
