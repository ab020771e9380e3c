// Which classes the library makes. Each folder names its own in one table:
//     static const LibraryClasses classes{{CLSID_VnxUnitManager, makeComponent<CUnitManager>, LibraryClass::stock},
//     ...};
#pragma once

#include <initializer_list>

#include "drawing/services/class_ids.h"

// With one reference.
template <typename T>
IUnknown* makeComponent() {
    IUnknown* made = nullptr;
    Holder<T>::take(new T)->QueryInterface(IUnknown::iid, reinterpret_cast<void**>(&made));
    return made;
}

struct LibraryClass {
    CLSID id;
    IUnknown* (*make)();
    enum Kind { plain, stock } kind = plain; // stock: one object for the whole process
};

class LibraryClasses {
public:
    LibraryClasses(std::initializer_list<LibraryClass> classes);
    static const LibraryClass* find(const CLSID& id); // null when there is no such class (yet)
};

// Makes an object of this library's own or, for other classes, of the suite's modules. A stock object that exists is
// handed out again.
#pragma GCC visibility push(default)
HRESULT createObject(const CLSID& id, const IID& interfaceId, void** out);
#pragma GCC visibility pop
template <typename Interface>
Holder<Interface> createObject(const CLSID& id) {
    Holder<Interface> object;
    createObject(id, Interface::iid, object.outVoid());
    return object;
}

// How many factories, locks and documents keep the library from being unloaded.
void AdjustObjectCount(bool up);
