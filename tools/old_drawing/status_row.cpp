/*
 * Keeps all open status bars in one list and sends each text of the engine to every one of them. A
 * single sink does this: the first bar to open installs it, and the last one to go removes it.
 */
#include "tools/old_drawing/status_row.h"

#include "platform/graphics/scale.h"
#include "platform/objects/component.h"
#include "platform/windows/window.h"
#include "v3_engine/base/progress.h"
#include "v3_engine/editing/status_texts.h"

namespace {
std::vector<StatusRow*>& rows() {
    static std::vector<StatusRow*> all;
    return all;
}

class Texts final : public Component<IV3Notify> {
public:
    HRESULT Notify(intptr_t, intptr_t) override { return S_OK; }
    HRESULT ShowStatusText(int32_t pane, const char* text) override {
        // The remainder turns the number of the selection's pane into 0 and leaves smaller numbers
        // as they are.
        for (StatusRow* row : rows())
            row->SetPaneText(pane % V3StatusPane::selection, text); // the first pane shows the selection
        return S_OK;
    }
};
} // namespace

// A bar that couldn't be created isn't put into the list and takes no height.
int StatusRow::open(HWND window) {
    if (!Create(window, 0, {}, WS_CHILD | WS_VISIBLE)) return 0;
    SetPanes({{}, {.width = px(170)}, {.width = px(180)}, {.width = px(90)}, {.width = px(90)}});
    if (rows().empty()) setNotifySink(Holder<IV3Notify>::take(new Texts));
    rows().push_back(this);
    return GetWindowRect(*this).height();
}

StatusRow::~StatusRow() {
    // Must happen before the bar is gone, or the next text would go to a dead pointer.
    std::erase(rows(), this);
    if (rows().empty()) setNotifySink({});
}
