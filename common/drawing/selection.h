// The selected objects on a page of a drawing, and the operations that apply to all of them.
#pragma once

#include "platform/geometry/matrix.h"
#include "platform/objects/unknown.h"

struct tagOBJECTDATA;        // defined in objects.h
struct tagSELECTIONSNAPSHOT; // a stored selection
struct tagVNXTRANSPORTHEADER;
class CStdNode;
class IVnxDocument;
class IVnxMapper;
class IVnxTransformPathEnum;
class IVnxUIManager;
class IVnxView;

// The last operation on the selection, and the commands whose state can be queried.
namespace SelectionCode {
enum : uint32_t {
    failed = 1,
    selectAll = 2,
    deselectAll = 3,
    selectObject = 4,
    deselectObject = 5,
    invert = 6,
    selectAtPoint = 7,
    selectInRect = 8,
    selectLayer = 9,
    deselectLayer = 10,
    selectByKind = 11,
    deleteObjects = 12,
    arrange = 13,
    duplicate = 14,
    arrayCopy = 15,
    copyAlongPath = 16,
    moveToLayer = 17,
    convertToShapes = 18,
    bringToFront = 19,
    bringForward = 20,
    sendToBack = 21,
    sendBackward = 22,
    group = 23, // also for a new blend
    ungroup = 24,
    combine = 25,
    breakApart = 26,
    blend = 27, // only as a command
    unblend = 28,
    swapBlend = 29,
    getRecords = 30, // as a command: for the kind given by its parameter
    freeRecords = 31,
    shapeOperation = 32, // as a command: for the mode given by its parameter
    lock = 33,
    unlock = 34,
    unlockAll = 35,
    distort = 36,
    transform = 37,
    convertObjects = 38,
    editObjects = 39,
    beginChanges = 40,
    endChanges = 41,
    drawMarks = 42, // only as a command
    selectSnapshot = 43,
    layerLeft = 44,      // the layer was hidden, locked or deleted
    objectsDeleted = 45, // by another operation
    objectsChanged = 46, // by another operation
    selectPrevious = 47,
    selectNext = 48,
};
}

// Properties of the selection. Read-only, and valid only until the next change.
struct tagSELECTIONINFO {
    static constexpr int kinds = 11;
    uint32_t size = 200;
    uint32_t serial = 0;       // changed whenever the selection changes
    uint32_t lastChange = 0;   // a SelectionCode
    int32_t page = 0;          // 0 if nothing is selected
    RECT bounds, visualBounds; // bounds of the geometry, and of what is drawn
    uint32_t entries = 0;      // including the members and end markers of groups
    uint32_t mixedLayers = 0;
    int32_t layer = -1; // -1: on several layers
    uint32_t groupMembers = 0, simpleMembers = 0, innerGroups = 0;
    uint32_t groups = 0;
    uint32_t objects = 0; // a group counts as one
    uint32_t isLine = 0;  // the selection is a single straight line with these ends
    POINT lineStart, lineEnd;
    uint32_t busy = 0;
    uint32_t kindCount = kinds;
    uint32_t ofKind[kinds] = {}, membersOfKind[kinds] = {};
    void* pageNode = nullptr;
};

// A command whose state is queried.
struct SelectionCommand {
    uint32_t code;     // a SelectionCode
    int parameter = 0; // for codes that need one
    bool isEnabled = false;
};

#pragma GCC visibility push(default)

// To be used on the document's thread. Each edit can be undone as one step. The tools of the objects are notified once
// before and once after the change. S_FALSE: there was nothing to do; E_UNEXPECTED: Init() wasn't called yet. It has
// the same identifier as IVnxMapper, but no object has both interfaces.
class IVnxSelection : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE461, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT Init(IVnxDocument* document) = 0; // null: releases the document

    // Determines for each command whether it is enabled. `layer` is for commands that need one; -1: the active layer.
    virtual HRESULT GetCommandStates(SelectionCommand* commands, int count, int layer) = 0;

    // Selects only objects outside of groups. With `extend`, the previous selection on the same page is kept.
    virtual HRESULT SelectAll(int page) = 0;
    virtual HRESULT DeselectAll() = 0;
    virtual HRESULT SelectObject(const tagOBJECTDATA* object) = 0;
    virtual HRESULT DeselectObject(const tagOBJECTDATA* object) = 0;
    virtual HRESULT InvertSelection(int page) = 0;
    // With `extend`, a selected object is deselected.
    virtual HRESULT SelectAtPoint(int page, const POINT* point, int tolerance, bool extend) = 0;
    virtual HRESULT SelectInRect(int page, const RECT* area, bool extend) = 0; // objects completely inside of the area
    // Layer -1: the active one, like in the next function.
    virtual HRESULT SelectLayer(int page, int layer, bool extend) = 0;
    virtual HRESULT DeselectLayer(int page, int layer) = 0;
    enum KindMode : int { onlyKinds = 0, addKinds = 1, removeKinds = 2, keepKinds = 3 };
    virtual HRESULT SelectByKind(int page, int mode, int kindCount, const int* isWanted) = 0;

    virtual HRESULT DeleteSelected() = 0;
    enum ArrangeOperation : int { align = 0, sameSize = 1, distribute = 2, distributeSorted = 3 };
    enum ArrangeReference : int { noReference = 0, toFirst = 1, toSelection = 2, toPage = 3 };
    // Low edges are left and top; flags with a remark apply only to the operation in the remark.
    enum ArrangeFlags : uint32_t {
        lowX = 0x1,
        centerX = 0x2,
        highX = 0x4,
        equalGapsX = 0x8, // for distributing
        lowY = 0x10,
        centerY = 0x20,
        highY = 0x40,
        equalGapsY = 0x80,
        averageWidth = 0x100, // the six flags from here on apply to sameSize
        largestWidth = 0x200,
        smallestWidth = 0x400,
        averageHeight = 0x1000,
        largestHeight = 0x2000,
        smallestHeight = 0x4000,
    };
    virtual HRESULT Arrange(int operation, uint32_t flags, int reference) = 0;

    // Selects the copies.
    virtual HRESULT Duplicate(const tagTRANSFORMMATRIX2D* matrix) = 0; // the matrix may be null
    virtual HRESULT ArrayCopy(IVnxTransformPathEnum* places) = 0;
    // Along the object that was selected first.
    virtual HRESULT CopyAlongPath(int count, bool rotate, bool halfTurn) = 0;

    virtual HRESULT MoveToLayer(int layer) = 0; // -1: the active layer
    virtual HRESULT ConvertToShapes() = 0;      // converts the objects to curves
    virtual HRESULT BringToFront() = 0;
    virtual HRESULT BringForward() = 0;
    virtual HRESULT SendToBack() = 0;
    virtual HRESULT SendBackward() = 0;
    virtual HRESULT Group() = 0;
    virtual HRESULT Ungroup() = 0;
    virtual HRESULT Combine() = 0; // combines them to one curve
    virtual HRESULT BreakApart() = 0;
    // Creates steps from one object to another, turned by `degrees` in total.
    virtual HRESULT Blend(int steps, int degrees) = 0;
    virtual HRESULT Unblend() = 0;
    virtual HRESULT SwapBlend() = 0;

    // Returns records of the objects; free them with FreeRecords().
    virtual HRESULT GetRecords(tagVNXTRANSPORTHEADER*** records, uint32_t* count, uint32_t kind, uint32_t flags) = 0;
    virtual HRESULT FreeRecords(tagVNXTRANSPORTHEADER** records, uint32_t count) = 0;
    // subtract: removes the given curves from each object.
    enum ShapeMode : int { unite = 0, subtract = 1, intersect = 2 };
    virtual HRESULT ShapeOperation(int mode, bool keepSources, tagVNXTRANSPORTHEADER** curves, uint32_t count) = 0;

    virtual HRESULT Lock() = 0; // also deselects the objects
    virtual HRESULT Unlock() = 0;
    virtual HRESULT UnlockAll(int page) = 0;
    virtual HRESULT GetInfo(const tagSELECTIONINFO** info) = 0; // S_FALSE if nothing is selected
    // One point of each object, for marking it. S_FALSE if there is none.
    virtual HRESULT GetObjectPoints(POINT* points, uint32_t capacity, uint32_t* count) = 0;
    virtual HRESULT HitTestSelection(const POINT* point, int tolerance) = 0;
    virtual HRESULT IsSelected(const tagOBJECTDATA* object) = 0; // also true for the members of a selected group
    // Distorts the objects, given by the four corners before and after.
    virtual HRESULT ApplyToObjects(const POINT* fromCorners, const POINT* toCorners) = 0;
    virtual HRESULT Transform(const tagTRANSFORMMATRIX2D* matrix) = 0;
    virtual HRESULT ConvertObjects() = 0; // resets their rotation and distortion
    // Draws the transformed outlines of the objects in an inverting mode, so that drawing them again removes them. It
    // stops when there is pending input, and the next call with the same *progress removes what was drawn. With null
    // everything is drawn. *progress must be 0 initially.
    virtual HRESULT DrawSelection(const tagTRANSFORMMATRIX2D* matrix, intptr_t* progress, HDC dc,
                                  IVnxMapper* mapper) = 0;
    enum CommandSource : int { fromHost = 1, fromDocument = 2, fromView = 3 };
    virtual HRESULT EditObjects(int source, IVnxView* view, IVnxUIManager* manager, int state, int item) = 0;

    enum ControlCode {
        ready = 1, // counted, together with the next one
        busy = 2,
        beginChanges = 3, // until the next one, listeners aren't notified of each change
        endChanges = 4,
        followObjects = 5, // counted, together with the next one
        ignoreObjects = 6,
        selectProtected = 7, // counted, together with the next one
        respectProtection = 8,
    };
    virtual HRESULT Control(int code) = 0;

    // Iterates over the selection; null: the end. Members of a group follow it, unless only the outermost objects are
    // requested.
    virtual CStdNode* GetFirstPosition() = 0;
    virtual CStdNode* GetLastPosition() = 0; // the last object outside of groups
    virtual CStdNode* GetNextPosition(CStdNode* position, bool onlyOutermost) = 0;
    virtual CStdNode* GetPrevPosition(CStdNode* position, bool onlyOutermost) = 0;
    virtual HRESULT GetObjectAt(CStdNode* position, IUnknown** object) = 0;
    virtual HRESULT GetObjectDataAt(CStdNode* position, tagOBJECTDATA* object) = 0;

    virtual HRESULT CreateSnapshot(int flag, tagSELECTIONSNAPSHOT** snapshot) = 0; // `flag` must be 0
    virtual HRESULT TakeSnapshot(tagSELECTIONSNAPSHOT* snapshot, bool clear) = 0;
    virtual HRESULT SelectSnapshot(tagSELECTIONSNAPSHOT* snapshot, bool replace) = 0;
    virtual HRESULT FreeSnapshot(tagSELECTIONSNAPSHOT* snapshot) = 0;
    enum SnapshotOperation : int { copyFirst = 2, joinBoth = 4 };
    virtual HRESULT CombineSnapshots(const tagSELECTIONSNAPSHOT* first, const tagSELECTIONSNAPSHOT* second,
                                     tagSELECTIONSNAPSHOT* result, int operation) = 0;

    virtual HRESULT OnDocumentEvent(uint32_t code, const void* record) = 0;
    virtual HRESULT SelectPrevious() = 0; // selects the neighbour of a single selected object
    virtual HRESULT SelectNext() = 0;
};

#pragma GCC visibility pop
