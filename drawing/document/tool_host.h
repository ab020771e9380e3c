// Where the tools of a document are told what happens. None can be attached yet; the host and the document itself hear
// of everything.
#pragma once

#include "drawing/document/document_part.h"
#include "drawing/services/tool_events.h"

class CToolHost final : public DocumentPart<IVnxToolHost> {
public:
    explicit CToolHost(IUnknown& component)
        : DocumentPart(component)
        , component(component) {}
    HRESULT SendEvent(IVnxTool* sender, uint32_t code, void* data) override;

private:
    IUnknown& component;
};
