// Passes mouse and keyboard messages of a view's window to the editor that works in it.
#pragma once

#include "platform/base/message.h"
#include "v3_engine/editing/editor.h"

class V3EditInput {
public:
    V3EditInput(CV3DocData& document, V3EditView& view)
        : document(document)
        , view(view) {}

    bool Process(const MSG& message); // false: the message wasn't used, and the window handles it as usual
    void OnViewMoved();               // moves what is being dragged, so that it stays under the pointer

private:
    bool process(const MSG& message);
    bool press(V3Editor& editor, bool isDouble);
    void letGo(V3Editor& editor, bool isDropped);

    CV3DocData& document;
    V3EditView& view;
    V3Mouse mouse; // as of the last message
    bool isPressed = false;
    bool isBusy = false; // avoids a recursion, since editors may scroll the view themselves
};
