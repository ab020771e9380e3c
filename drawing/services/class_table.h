// The classes that the library can create. Each folder registers its own in a table:
//     static const LibraryClasses classes{
//         {CLSID_VnxUnitManager, makeComponent<CUnitManager>, LibraryClass::stock},
//         ...
//     };
#pragma once

#include <initializer_list>

#include "drawing/services/class_ids.h"

// Returns a new object; the caller owns its reference.
template <typename T>
IUnknown* makeComponent() {
    IUnknown* made = nullptr;
    Holder<T>::take(new T)->QueryInterface(IUnknown::iid, reinterpret_cast<void**>(&made));
    return made;
}

struct LibraryClass {
    CLSID id;
    IUnknown* (*make)();
    enum Kind { plain, stock } kind = plain; // stock: a single object for the whole process
};

class LibraryClasses {
public:
    LibraryClasses(std::initializer_list<LibraryClass> classes);
    static const LibraryClass* find(const CLSID& id); // null if there is no such class
};

// Creates an object of a class in this library or, if it has none, in the suite's other modules. Of stock classes it
// returns the existing object.
#pragma GCC visibility push(default)
HRESULT createObject(const CLSID& id, const IID& interfaceId, void** out);
#pragma GCC visibility pop
template <typename Interface>
Holder<Interface> createObject(const CLSID& id) {
    Holder<Interface> object;
    createObject(id, Interface::iid, object.outVoid());
    return object;
}

// Changes the number of factories, locks and documents that keep the library loaded.
void AdjustObjectCount(bool up);
