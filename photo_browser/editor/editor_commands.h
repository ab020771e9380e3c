// Helpers for the command tables of the editor. Most commands are executed by the view, which also tells whether they
// are enabled.
#pragma once

#include "photo_browser/base/command_family.h"
#include "photo_browser/editor/editor_wnd.h"

inline WindowCommand<CEditorWnd>::Question Can(ViewCommand number) {
    return [number](CEditorWnd& editor) { return editor.IsCommandEnabled(number); };
}

inline WindowCommand<CEditorWnd> ToView(UINT id, ViewCommand number, intptr_t argument = 0) {
    return {.id = id,
            .run = [=](CEditorWnd& editor) { editor.GetView()->DoCommand(number, argument); },
            .canRun = Can(number)};
}
