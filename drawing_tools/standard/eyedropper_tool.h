// Picks a colour from the page: the visible one, or a colour of the clicked object. The host receives it as the data of
// ObjectCommands::pickedColor.
#pragma once

#include "drawing_tools/base/pointer_tool.h"

class CEyedropperTool final : public CPointerTool {
public:
    explicit CEyedropperTool(uint32_t part); // 0: the visible colour, otherwise a StyleRole

private:
    HRESULT OnSetCursor(IVnxView& over) override;
    void OnDetach() override;
    HRESULT OnOtherEvent(IVnxTool* sender, uint32_t code, void* record) override;
    void SetStartPoint(POINT&) override { picked = &dragView(); }
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;

    std::optional<COLORREF> seenAt(IVnxMapper& mapper, POINT point) const;
    std::optional<COLORREF> ownColorAt(IVnxMapper& mapper, POINT point) const;

    const uint32_t part;
    Holder<IVnxView> picked;
};
