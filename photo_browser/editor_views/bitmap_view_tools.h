// The tools for pictures. They exist as long as their view.
#pragma once

#include "photo_browser/editor_views/bitmap_view.h"
#include "photo_browser/editor_views/hand_tool.h"
#include "photo_browser/editor_views/perspective_tool.h"
#include "photo_browser/editor_views/red_eye_tool.h"
#include "photo_browser/editor_views/selection_tool.h"
#include "photo_browser/editor_views/straighten_tool.h"
#include "photo_browser/editor_views/zoom_tool.h"

// Each tool is created once with the view, so what it holds, such as a selection or a line, isn't
// lost when another tool is chosen.
struct CKpxEditorViewBmp::Tools {
    explicit Tools(CKpxEditorViewBmp& view)
        : zoom(view)
        , hand(view)
        , selection(view)
        , straighten(view)
        , perspective(view)
        , redEye(view) {}

    CEditorTool* find(int number) {
        // The position is the number of the tool, so the order must follow the tool constants. 0
        // means no tool; negative numbers and those from 7 on also give nullptr.
        CEditorTool* const all[] = {nullptr, &zoom, &hand, &selection, &straighten, &perspective, &redEye};
        return number >= 0 && size_t(number) < std::size(all) ? all[number] : nullptr;
    }

    CZoomTool zoom;
    CHandTool hand;
    CSelectionTool selection;
    CStraightenTool straighten;
    CPerspectiveTool perspective;
    CRedEyeTool redEye;
};
