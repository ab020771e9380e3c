// The classes that a module makes for others: what its DllGetClassObject and DllCanUnloadNow answer.
//
//     const ServedClass stars(classServer(), CLSID_StarTool, makeObject<CStarTool>); // beside each class
#pragma once

#include <atomic>
#include <vector>

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

class ClassServer {
public:
    virtual ~ClassServer() = default;
    using Make = IUnknown* (*)(); // with one reference, or null
    void add(const CLSID& id, Make make) { rows.push_back({id, make}); }
    virtual Holder<IUnknown> make(const CLSID& id) const; // empty for a class that it doesn't know

    // Every identifier gets a factory; that of an unknown class makes nothing.
    HRESULT getClassObject(const CLSID* id, const IID* interfaceId, void** out);
    HRESULT canUnload() const { return users == 0 ? S_OK : S_FALSE; }
    void count(bool up) { users += up ? 1 : -1; } // objects, factories and locks

private:
    struct Row {
        CLSID id;
        Make make;
    };
    std::vector<Row> rows;
    std::atomic<int> users = 0;
};

#pragma GCC visibility pop

struct ServedClass {
    ServedClass(ClassServer& server, const CLSID& id, ClassServer::Make make) { server.add(id, make); }
};
