// The entries of a layer's list of objects. Groups are stored in this flat list as a container, its members, and an end
// marker, one after another. Members and end marker refer to the container. Groups may be nested.
#pragma once

#include "common/drawing/objects.h"
#include "drawing/services/node_list.h"
#include "platform/geometry/matrix.h"

class IVnxDrawObject;
class IVnxStyleList;

#pragma GCC visibility push(default)

class CCustomObject;
class IVnxRecordSink;

// A drawing object's entry in the document: its position, lock and group. Shape and looks are in the IVnxDrawObject.
class CCustomObject final : public CObjBase {
public:
    CCustomObject();
    ~CCustomObject() override;

    // Sets the drawing object, passes its place to it, and returns its result. A previous object is detached.
    HRESULT SetImplementation(IVnxDrawObject* object, const tagOBJECTDATA& place);
    IVnxDrawObject* implementation() const { return drawn.get(); } // null for an empty object
    int kind() const { return kindCode; }
    bool isContainer() const { return kindCode == ObjectKind::groupBegin || kindCode == ObjectKind::blendBegin; }
    bool isContainerEnd() const { return kindCode == ObjectKind::containerEnd; }

    const tagOBJECTDATA& place() const { return where; }
    void SetPlace(const tagOBJECTDATA& place); // called after a move

    enum BoundsMode : int { own = 1, withPen = 2, withShadow = 3, exactly = 4, unite = 0x10 };
    // For a container: the union of its members. S_FALSE, with *bounds unchanged, if it is empty.
    HRESULT GetBounds(RECT* bounds, int mode) const;
    HRESULT Transform(const tagTRANSFORMMATRIX2D& matrix); // a container transforms its members
    bool HitTest(POINT point, int tolerance, int mode, intptr_t* detail) const;
    HRESULT Activate(); // called when its page is shown
    HRESULT Deactivate();
    // Writes the styles that it refers to, then the object itself.
    HRESULT WriteRecords(IVnxRecordSink* sink, void* context, IVnxStyleList* styles) const;

    // Whether this undo step contains the object's data already. The flags are IVnxDrawObject::RecordFlags.
    bool isKeptIn(uint64_t step, uint32_t flags) const { return keptIn == step && (keptFlags & ~flags) == 0; }
    void setKeptIn(uint64_t step, uint32_t flags) {
        keptIn = step;
        keptFlags = flags;
    }

    bool locked = false;
    Holder<CStdNode> container; // the container of a member or an end marker
    CStdNode* end = nullptr;    // the end marker of a container
    void* selected = nullptr;   // its entry in the selection; null for members of groups

private:
    Holder<IVnxDrawObject> drawn;
    int kindCode = ObjectKind::none;
    tagOBJECTDATA where;
    uint64_t keptIn = 0;
    uint32_t keptFlags = 0;
};

void addRect(RECT& sum, const RECT& part); // a sum of four zeros is empty

inline CCustomObject* objectOf(const CStdNode* node) {
    return node ? static_cast<CCustomObject*>(node->data()) : nullptr;
}

// ---- groups ---------------------------------------------------------------------------------------------------------

// Inserts an object into a layer's list; behind null: at the head. The position decides which group it belongs to.
void attachObject(CServer& objects, Holder<CStdNode> node, CStdNode* behind);
CStdNode* topContainer(const CStdNode* node); // the outermost group around the object, or null
CStdNode* containerEnd(const CStdNode* node); // the end marker of the object's group
CStdNode* firstMember(const CStdNode* container);
CStdNode* nextMember(const CStdNode* member);      // in the same container
CStdNode* lastNodeOf(CStdNode* node);              // the end marker of a container, else the node itself
bool isMemberOfTopContainer(const CStdNode* node); // its container isn't in another one
// Makes the direct members (without the end marker) members of another container, or of none if it is null.
void setMemberLinks(const CStdNode* container, CStdNode* newContainer);

// ---- enumerating a page ---------------------------------------------------------------------------------------------

bool isOnPage(const CStdNode* object); // false if the object, its layer or its page has been deleted
bool isSelected(const CStdNode* node); // members are selected with their outermost group
bool IsNodeSelectable(uint32_t flags, const CStdNode* layer, const CStdNode* object);

#pragma GCC visibility pop
