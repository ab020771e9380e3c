// What a layer's list of objects keeps, and how groups lie in that flat list: a container, its members, and an end
// marker, one after another. Members and end marker know the container; groups in groups nest the same way.
#pragma once

#include "common/drawing/objects.h"
#include "drawing/services/node_list.h"
#include "platform/geometry/matrix.h"

class IVnxDrawObject;
class IVnxStyleList;

#pragma GCC visibility push(default)

class CCustomObject;
class IVnxRecordSink;

// Holds a drawing object, whose shape and looks are its own matter, and its place in the document.
class CCustomObject final : public CObjBase {
public:
    CCustomObject();
    ~CCustomObject() override;

    // Hands the drawing object its place; its answer is the result. An earlier one is told to let go.
    HRESULT SetImplementation(IVnxDrawObject* object, const tagOBJECTDATA& place);
    IVnxDrawObject* implementation() const { return drawn.get(); } // null for an empty object
    int kind() const { return kindCode; }
    bool isContainer() const { return kindCode == ObjectKind::groupBegin || kindCode == ObjectKind::blendBegin; }
    bool isContainerEnd() const { return kindCode == ObjectKind::containerEnd; }

    const tagOBJECTDATA& place() const { return where; }
    void SetPlace(const tagOBJECTDATA& place); // after a move

    enum BoundsMode : int { own = 1, withPen = 2, withShadow = 3, exactly = 4, unite = 0x10 };
    // Of a container: what its members take up together. S_FALSE, and nothing written, where there is nothing.
    HRESULT GetBounds(RECT* bounds, int mode) const;
    HRESULT Transform(const tagTRANSFORMMATRIX2D& matrix); // of a container: its members
    bool HitTest(POINT point, int tolerance, int mode, intptr_t* detail) const;
    HRESULT Activate(); // its page is shown from now on
    HRESULT Deactivate();
    // The styles that it refers to, then the object itself.
    HRESULT WriteRecords(IVnxRecordSink* sink, void* context, IVnxStyleList* styles) const;

    // Whether this undo step has the object's data already; the flags are IVnxDrawObject::RecordFlags.
    bool isKeptIn(uint64_t step, uint32_t flags) const { return keptIn == step && (keptFlags & ~flags) == 0; }
    void setKeptIn(uint64_t step, uint32_t flags) {
        keptIn = step;
        keptFlags = flags;
    }

    bool locked = false;
    Holder<CStdNode> container; // what it is a member, or the end, of
    CStdNode* end = nullptr;    // of a container: its end marker
    void* selected = nullptr;   // its entry in the selection, which members have none of

private:
    Holder<IVnxDrawObject> drawn;
    int kindCode = ObjectKind::none;
    tagOBJECTDATA where;
    uint64_t keptIn = 0;
    uint32_t keptFlags = 0;
};

void addRect(RECT& sum, const RECT& part); // four zeros are an empty sum

inline CCustomObject* objectOf(const CStdNode* node) {
    return node ? static_cast<CCustomObject*>(node->data()) : nullptr;
}

// ---- groups ---------------------------------------------------------------------------------------------------------

// Puts an object into a layer's list; null: at the head. It belongs to the group that it comes to lie in.
void attachObject(CServer& objects, Holder<CStdNode> node, CStdNode* behind);
CStdNode* topContainer(const CStdNode* node); // the outermost one that the object lies in; null: none
CStdNode* containerEnd(const CStdNode* node); // the end marker of the container that the object is in
CStdNode* firstMember(const CStdNode* container);
CStdNode* nextMember(const CStdNode* member);      // of the same container
CStdNode* lastNodeOf(CStdNode* node);              // of a container its end marker, else the node itself
bool isMemberOfTopContainer(const CStdNode* node); // its container lies in no other
// The direct members (not the end marker) become members of another container; null: of none.
void setMemberLinks(const CStdNode* container, CStdNode* newContainer);

// ---- walking a page -------------------------------------------------------------------------------------------------

bool isOnPage(const CStdNode* object); // false when it, its layer or its page has been deleted
bool isSelected(const CStdNode* node); // a member with its outermost container
bool IsNodeSelectable(uint32_t flags, const CStdNode* layer, const CStdNode* object);

#pragma GCC visibility pop
