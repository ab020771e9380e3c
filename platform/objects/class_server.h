// Implements DllGetClassObject() and DllCanUnloadNow() for modules that provide component classes.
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
    using Make = IUnknown* (*)(); // returns an object with one reference, or null
    void add(const CLSID& id, Make make) { rows.push_back({id, make}); }
    virtual Holder<IUnknown> make(const CLSID& id) const; // empty for an unknown class

    // Returns a factory for any identifier. For an unknown class, creating the object fails.
    HRESULT getClassObject(const CLSID* id, const IID* interfaceId, void** out);
    HRESULT canUnload() const { return users == 0 ? S_OK : S_FALSE; }
    void count(bool up) { users += up ? 1 : -1; } // number of objects, factories and locks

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
