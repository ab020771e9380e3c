#include "drawing_tools/base/tool_server.h"

#include "common/components/component_calls.h"
#include "platform/geometry/plane.h"

ClassServer& toolServer() {
    static ClassServer server;
    return server;
}

Holder<IVnxTool> createTool(const CLSID& id) {
    if (const auto own = toolServer().make(id)) return Holder<IVnxTool>::query(own.get());
    Holder<IVnxTool> other;
    KceCreateInstance(id, nullptr, 1, IVnxTool::iid, other.outVoid());
    return other;
}

#pragma GCC visibility push(default)
extern "C" {
HRESULT DllGetClassObject(const CLSID* id, const IID* interfaceId, void** out) {
    return toolServer().getClassObject(id, interfaceId, out);
}
HRESULT DllCanUnloadNow() { return toolServer().canUnload(); }

// A place on the line between two points, for programs that find this function by its name.
void table2Line(const POINT* from, const POINT* to, const double* part, POINT* out) {
    *out = between(*from, *to, *part);
}
}
void KToolsLinkFunction() {} // whoever names it has the library loaded from the start
#pragma GCC visibility pop
