// What stands on a page, as callers name it: the place of an object, its kind, and which objects are looked at.
#pragma once

#include <cstdint>

class CCustomObject;
class CStdNode;

// Names a stored object. Valid while its node is in the list.
struct tagOBJECTDATA {
    CStdNode* layer = nullptr;
    CStdNode* page = nullptr;
    CStdNode* node = nullptr;
    CCustomObject* object = nullptr; // the node's data
    bool complete() const { return layer && page && node && object; }
    bool operator==(const tagOBJECTDATA&) const = default;
};

namespace ObjectKind {
enum : int {
    none = 0,
    rectangle = 1,
    ellipse = 2,
    curve = 3,
    star = 4,
    bitmap = 5,
    text = 6,
    table = 7,
    groupBegin = 8,
    containerEnd = 9,
    blendBegin = 10,
    count = 11,
};
}

enum WalkFlags : uint32_t {
    onlyShown = 4,
    wholeGroups = 8, // a container stands for its members; else the members come, and no container
    notOnLockedLayers = 0x10,
    notOnHiddenLayers = 0x20,
    notLocked = 0x40, // a member is as locked as its outermost container
    onlySelected = 0x100,
    behindGiven = 0x80000000, // goes on with what lies under the given object
};
