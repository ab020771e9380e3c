// The way of mouse and keys from a view's window to the editor that works there.
#pragma once

#include "platform/base/message.h"
#include "v3_engine/editing/editor.h"

class V3EditInput {
public:
    V3EditInput(CV3DocData& document, V3EditView& view)
        : document(document)
        , view(view) {}

    bool Process(const MSG& message); // false: the window does what it always does
    void OnViewMoved();               // what is dragged stays under the pointer

private:
    bool process(const MSG& message);
    bool press(V3Editor& editor, bool isDouble);
    void letGo(V3Editor& editor, bool isDropped);

    CV3DocData& document;
    V3EditView& view;
    V3Mouse mouse; // as it was last seen
    bool isPressed = false;
    bool isBusy = false; // editors may scroll the view themselves
};
