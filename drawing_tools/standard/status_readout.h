// Shows the status values of tools in the host's status bar: the position of the pointer, a size, and either the
// selection or an angle or length.
#pragma once

#include <optional>

#include "common/drawing/document.h"
#include "common/drawing/units.h"
#include "common/drawing/views.h"
#include "drawing_tools/standard/command_set.h"
#include "platform/objects/component.h"

class CStatusReadout final : public Component<IVnxUIListener> {
public:
    void connect(IVnxDocument* shown) { document = shown; } // keeps no reference; null: shows nothing more
    void setView(Holder<IVnxView> active) { view = std::move(active); }
    void listen(const CommandSet& commands); // receives the values instead of the host
    void showSelection() const;
    // To be called after a change of the unit or of the origin.
    void showAgain() const { showPlace(), showSelection(); }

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
    float angle = 0; // in degrees
    int32_t length = 0;
};
