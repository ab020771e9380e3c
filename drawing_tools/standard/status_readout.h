// What tools tell of their work, as texts in the host's status row: where the mouse is, how large something, and either
// what is selected or an angle or a length.
#pragma once

#include <optional>

#include "common/drawing/document.h"
#include "common/drawing/units.h"
#include "common/drawing/views.h"
#include "drawing_tools/standard/command_set.h"
#include "platform/objects/component.h"

class CStatusReadout final : public Component<IVnxUIListener> {
public:
    void connect(IVnxDocument* shown) { document = shown; } // borrowed; null: nothing more is told
    void setView(Holder<IVnxView> active) { view = std::move(active); }
    void listen(const CommandSet& commands); // in place of the host
    void showSelection() const;
    void showAgain() const { showPlace(), showSelection(); } // in another unit, or from another origin

private:
    HRESULT OnChange(int state, int item, int value) override;
    HRESULT PutData(int state, int item, intptr_t data) override;
    HRESULT GetData(int, int, void*) override { return E_NOTIMPL; }

    void showPlace() const;

    enum class Detail { selection, angle, length };
    IVnxDocument* document = nullptr;
    Holder<IVnxView> view;
    std::optional<POINT> place, size;
    Detail detail = Detail::selection;
    float angle = 0; // degrees
    int32_t length = 0;
};
