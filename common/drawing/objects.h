// The objects on a page as other libraries refer to them: their position, their kind, and flags that select objects.
#pragma once

#include <cstdint>

class CCustomObject;
class CStdNode;

// Identifies a stored object. Valid as long as its node is in the list.
struct tagOBJECTDATA {
    CStdNode* layer = nullptr;
    CStdNode* page = nullptr;
    CStdNode* node = nullptr;
    CCustomObject* object = nullptr; // the data of the node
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
    wholeGroups = 8, // visits containers instead of their members; otherwise only the members
    notOnLockedLayers = 0x10,
    notOnHiddenLayers = 0x20,
    notLocked = 0x40, // a member counts as locked if its outermost container is
    onlySelected = 0x100,
    onlyPrintable = 0x200,    // as on paper: only layers that are visible and to be printed
    unseenTexts = 0x400,      // for HitTest(): texts without letters count like all other objects
    behindGiven = 0x80000000, // continues with the objects below the given one
};
