/*
 * Brings tool events to the thread that owns a document. KmfToolSendEvent() waits in KceSendCall()
 * while deliver() runs there, whereas postToolEvent() hands over a counted host and returns.
 * KmfToolCreate() doesn't switch threads, so it must be called on the document's thread.
 */
#include "drawing/services/tool_events.h"

#include "common/components/component_calls.h"
#include "common/drawing/document.h"
#include "drawing/services/class_table.h"
#include "platform/base/exported.h"

namespace {
// Lives on the sender's stack and owns nothing, which suffices because the sender waits.
struct Delivery {
    IVnxToolHost* host;
    IVnxTool* tool;
    uint32_t code;
    void* data;
};

intptr_t deliver(void* delivery, void*) {
    const auto& it = *static_cast<Delivery*>(delivery);
    return exported([&] { return intptr_t(it.host->SendEvent(it.tool, it.code, it.data)); }, E_FAIL);
}

intptr_t deliverPosted(void* host, void* code) {
    // Takes over the reference that postToolEvent() gave up, and releases it after the event.
    const auto held = Holder<IVnxToolHost>::take(static_cast<IVnxToolHost*>(host));
    Delivery delivery{held.get(), nullptr, uint32_t(uintptr_t(code)), nullptr};
    return deliver(&delivery, nullptr);
}

// Returns 0 if there is no document or the document has no thread.
ThreadId ownerOf(IUnknown* host) {
    const auto document = Holder<IVnxDocument>::query(host);
    ThreadId owner = 0;
    return document && SUCCEEDED(document->GetOwnerThread(&owner)) ? owner : 0;
}
} // namespace

int32_t KmfToolSendEvent(IVnxToolHost* host, IVnxTool* tool, uint32_t code, void* data) {
    if (!host) return S_FALSE;
    const ThreadId owner = ownerOf(host);
    if (owner == 0) return E_NOINTERFACE;
    Delivery delivery{host, tool, code, data};
    // Remains the answer if the call never runs.
    intptr_t result = E_FAIL;
    KceSendCall(owner, deliver, &result, &delivery, nullptr);
    return int32_t(result);
}

int32_t KmfToolSendEventToDocument(IUnknown* document, IVnxTool* tool, uint32_t code, void* data) {
    return KmfToolSendEvent(Holder<IVnxToolHost>::query(document).get(), tool, code, data);
}

int32_t KmfToolCreate(const CLSID& toolClass, const GUID& id, IUnknown* document, tagEVUSERINITTOOLDATA* startData,
                      uint32_t behind) {
    if (!document) return E_INVALIDARG;
    Holder<IVnxToolHost> host;
    HRESULT result = document->QueryInterface(IVnxToolHost::iid, host.outVoid());
    if (FAILED(result)) return result;
    Holder<IVnxTool> tool;
    result = createObject(toolClass, IVnxTool::iid, tool.outVoid());
    // No position is given, so `after` alone decides: `behind` 0 sets it and means the head, other
    // values mean the end.
    return FAILED(result) ? result : host->StartTool(tool.get(), id, startData, {.after = !behind}, nullptr);
}

void postToolEvent(IUnknown* document, uint32_t code) {
    auto host = Holder<IVnxToolHost>::query(document);
    const ThreadId owner = ownerOf(document);
    if (!host || owner == 0) return;
    IVnxToolHost* passed = host.release(); // owned by the posted call
    // If posting fails, deliverPosted() won't run, so the reference is released here.
    if (!KcePostCall(owner, deliverPosted, passed, reinterpret_cast<void*>(uintptr_t(code)))) passed->Release();
}
