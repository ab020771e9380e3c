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

// Returns a point on the line from `from` to `to`. Exported for programs that look it up by its name.
void table2Line(const POINT* from, const POINT* to, const double* part, POINT* out) {
    *out = between(*from, *to, *part);
}
}
void KToolsLinkFunction() {} // programs that reference it load this library at their start
#pragma GCC visibility pop
