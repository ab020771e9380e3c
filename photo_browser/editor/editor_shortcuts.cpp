/*
 * Joins a fixed list of key combinations with what MenuShortcuts returns for EditorMenu, the fixed
 * ones first. CEditorWnd fetches this table once, in its constructor, and translates keys with it
 * as long as the window lives.
 */
#include "photo_browser/editor/editor_shortcuts.h"

#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_editor_ids.h"

using namespace KPX5Res_ids;

std::vector<Shortcut> EditorShortcuts() {
    constexpr int ctrl = ControlKey, shift = ShiftKey;
    const std::vector<Shortcut> besideMenu = {
        {EditorCopy, VK_INSERT, ctrl}, {EditorPaste, VK_INSERT, shift}, {EditorCut, VK_DELETE, shift},
        {SelectTool, 'W', ctrl}, // these four are the same as in the browser
        {StraightenTool, '8', ctrl},   {PerspectiveTool, '9', ctrl},    {RedEyeTool, '0', ctrl},
        {SwitchTool, VK_TAB},          {ActualSize, VK_MULTIPLY},

        {TextBold, 'B', ctrl}, // for pages of drawings
        {TextItalic, 'I', ctrl},
    };
    return besideMenu + MenuShortcuts(EditorMenu);
}
