#include "drawing/document/tool_host.h"

#include "drawing/services/stock_objects.h"

HRESULT CToolHost::SendEvent(IVnxTool*, uint32_t code, void* data) {
    constexpr uint32_t feedback = 12, firstNotification = 400, lastNotification = 599;
    if (code != feedback && (code < firstNotification || code > lastNotification)) return S_FALSE;
    const auto services = stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices);
    if (services) services->Notify(&component, code, data);
    return S_FALSE; // no tool took it
}
