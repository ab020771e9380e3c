/*
 * Shows the values that tools and the drawing library write to a registered state. The nested
 * state turns each write into the text of a pane or a position of the progress bar, then repaints
 * the row at once. It refers back to the row, so disconnect has to be called while the row still
 * exists.
 */
#include "tools/KVect5/status_row.h"

#include "drawing/services/global_ui.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/windows/style.h"

class StatusRow::Texts final : public HostState {
public:
    explicit Texts(StatusRow& row)
        : HostState({})
        , row(row) {}

    enum Item { position = 1, size, selection, percentage, task, count };

private:
    // The numbers from position to selection are also the indices of their panes, while task goes
    // to pane 0. A null text empties the pane. For texts, 0 is stored instead of the pointer, so
    // that no address is kept after the call.
    HRESULT PutData(int state, int item, intptr_t data) override {
        const auto* text = reinterpret_cast<const char*>(data);
        if (item == percentage)
            row.progress.SetPos(int(data));
        else if (item == task)
            row.SetPaneText(0, text ? text : "");
        else if (item >= position && item <= selection)
            row.SetPaneText(item, text ? text : "");
        return HostState::PutData(state, item, item == percentage ? data : 0);
    }
    HRESULT OnChange(int state, int item, int value) override {
        if (item == percentage) ShowWindow(row.progress, value & IVnxUIManager::shown ? SW_SHOWNA : SW_HIDE);
        UpdateWindow(row); // paints immediately, since no messages are processed during a long operation
        return HostState::OnChange(state, item, value);
    }
    StatusRow& row;
};

// ---- the size grip --------------------------------------------------------------------------------------------------

const MessageMap& StatusRow::GetMessageMap() const {
    static const MessageMap map{CStatusBarEx::GetMessageMap(), on<WM_PAINT>(&StatusRow::OnPaint),
                                on<WM_NCHITTEST>(&StatusRow::OnNcHitTest)};
    return map;
}

// A square at the right end: in a row of 600 by 20 pixels it reaches from 580 to 600.
RECT StatusRow::sizeGrip() const {
    const RECT row = GetClientRect(*this);
    return IsZoomed(GetParent(*this)) ? RECT() : RECT{row.right - row.height(), row.top, row.right, row.bottom};
}

// The default painting comes first, as it would otherwise cover the grip.
void StatusRow::OnPaint() {
    Default();
    if (const RECT grip = sizeGrip(); !grip.empty()) Style::sizeGrip(CClientDC(*this), grip);
}

int StatusRow::OnNcHitTest(POINT screen) {
    POINT at = screen;
    ScreenToClient(*this, &at);
    // Makes a drag on the grip count as one at the lower right corner of a sizing border.
    return sizeGrip().contains(at) ? int(HTBOTTOMRIGHT) : int(Default());
}

// ---- texts ----------------------------------------------------------------------------------------------------------

void StatusRow::connect() {
    SetPanes({{}, {.width = px(208)}, {.width = px(210)}, {}});
    progress.Create(*this, 1, {}, WS_CHILD);
    progress.SetRange(0, 100);
    texts = Holder<HostState>::take(new Texts(*this));
    texts->registerIn(*Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true)), UIStates::progress, Texts::count, {});
}

void StatusRow::disconnect() {
    // Cuts the link before this reference is given up. A second call does nothing.
    if (texts) texts->forget();
    texts.reset();
}

void StatusRow::place(const RECT& row, int firstWidth) {
    MoveWindow(*this, row.left, row.top, row.width(), row.height(), true);
    // The last pane gets the rest; both widths must match those in connect. At normal scale, a row
    // of 1000 with a first width of 200 leaves 382.
    SetPaneWidth(3, row.width() - firstWidth - px(208) - px(210));
    const int height = px(6), width = px(68);
    // Ends 8 scaled pixels before the end of the first pane and is centred vertically.
    MoveWindow(progress, firstWidth - width - px(8), (row.height() - height) / 2, width, height, true);
}
