// The objects of one page of a drawing that the user works on, and what is done with all of them at once.
#pragma once

#include "platform/geometry/matrix.h"
#include "platform/objects/unknown.h"

struct tagOBJECTDATA;        // objects.h
struct tagSELECTIONSNAPSHOT; // a selection that is kept for later
struct tagVNXTRANSPORTHEADER;
class CStdNode;
class IVnxDocument;
class IVnxMapper;
class IVnxTransformPathEnum;
class IVnxUIManager;
class IVnxView;

// What was done with the selection last, and the commands whose state can be asked for.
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
    group = 23, // a new blend too
    ungroup = 24,
    combine = 25,
    breakApart = 26,
    blend = 27, // only a command
    unblend = 28,
    swapBlend = 29,
    getRecords = 30, // as a command: for the kind that is its parameter
    freeRecords = 31,
    shapeOperation = 32, // as a command: for the mode that is its parameter
    lock = 33,
    unlock = 34,
    unlockAll = 35,
    distort = 36,
    transform = 37,
    convertObjects = 38,
    editObjects = 39,
    beginChanges = 40,
    endChanges = 41,
    drawMarks = 42, // only a command
    selectSnapshot = 43,
    layerLeft = 44,      // it is hidden, locked or deleted
    objectsDeleted = 45, // by others
    objectsChanged = 46, // by others
    selectPrevious = 47,
    selectNext = 48,
};
}

// What is selected. For reading, and only until something changes.
struct tagSELECTIONINFO {
    static constexpr int kinds = 11;
    uint32_t size = 200;
    uint32_t serial = 0;       // changes with the contents
    uint32_t lastChange = 0;   // SelectionCode
    int32_t page = 0;          // 0 while nothing is selected
    RECT bounds, visualBounds; // of the objects, and of what is drawn
    uint32_t entries = 0;      // with the members and ends of groups
    uint32_t mixedLayers = 0;
    int32_t layer = -1; // -1: several
    uint32_t groupMembers = 0, simpleMembers = 0, innerGroups = 0;
    uint32_t groups = 0;
    uint32_t objects = 0; // a group counts once
    uint32_t isLine = 0;  // nothing but one straight line, from here to there
    POINT lineStart, lineEnd;
    uint32_t busy = 0;
    uint32_t kindCount = kinds;
    uint32_t ofKind[kinds] = {}, membersOfKind[kinds] = {};
    void* pageNode = nullptr;
};

// Whether a command makes sense now.
struct SelectionCommand {
    uint32_t code;     // SelectionCode
    int parameter = 0; // of the codes that name one
    bool isEnabled = false;
};

#pragma GCC visibility push(default)

// On the document's thread. Every edit is a step that can be undone, and tells its tools once before and once after it
// that the selection changes. S_FALSE: there was nothing to do; E_UNEXPECTED: the selection has no document yet.
// Has the same identifier as the mapper; no object answers both.
class IVnxSelection : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE461, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT Init(IVnxDocument* document) = 0; // null: lets go of the one that it has

    // Tells of each whether it is enabled. The layer is that of the commands that name one; -1: the active one.
    virtual HRESULT GetCommandStates(SelectionCommand* commands, int count, int layer) = 0;

    // Only objects that lie in no group. With extend the others stay selected, on the same page.
    virtual HRESULT SelectAll(int page) = 0;
    virtual HRESULT DeselectAll() = 0;
    virtual HRESULT SelectObject(const tagOBJECTDATA* object) = 0;
    virtual HRESULT DeselectObject(const tagOBJECTDATA* object) = 0;
    virtual HRESULT InvertSelection(int page) = 0;
    virtual HRESULT SelectAtPoint(int page, const POINT* point, int tolerance, bool extend) = 0; // extend: or deselects
    virtual HRESULT SelectInRect(int page, const RECT* area, bool extend) = 0; // what lies inside, not at the edge
    virtual HRESULT SelectLayer(int page, int layer, bool extend) = 0;         // -1: the active one, as the next one
    virtual HRESULT DeselectLayer(int page, int layer) = 0;
    enum KindMode : int { onlyKinds = 0, addKinds = 1, removeKinds = 2, keepKinds = 3 };
    virtual HRESULT SelectByKind(int page, int mode, int kindCount, const int* isWanted) = 0;

    virtual HRESULT DeleteSelected() = 0;
    enum ArrangeOperation : int { align = 0, sameSize = 1, distribute = 2, distributeSorted = 3 };
    enum ArrangeReference : int { noReference = 0, toFirst = 1, toSelection = 2, toPage = 3 };
    enum ArrangeFlags : uint32_t { // low edges are left and top; others only for what they name
        lowX = 0x1,
        centerX = 0x2,
        highX = 0x4,
        equalGapsX = 0x8, // distribute
        lowY = 0x10,
        centerY = 0x20,
        highY = 0x40,
        equalGapsY = 0x80,
        averageWidth = 0x100, // these six: sameSize
        largestWidth = 0x200,
        smallestWidth = 0x400,
        averageHeight = 0x1000,
        largestHeight = 0x2000,
        smallestHeight = 0x4000,
    };
    virtual HRESULT Arrange(int operation, uint32_t flags, int reference) = 0;

    // The copies are selected afterwards.
    virtual HRESULT Duplicate(const tagTRANSFORMMATRIX2D* matrix) = 0; // may be null
    virtual HRESULT ArrayCopy(IVnxTransformPathEnum* places) = 0;
    virtual HRESULT CopyAlongPath(int count, bool rotate, bool halfTurn) = 0; // along the object selected first

    virtual HRESULT MoveToLayer(int layer) = 0; // -1: the active one
    virtual HRESULT ConvertToShapes() = 0;      // into curves
    virtual HRESULT BringToFront() = 0;
    virtual HRESULT BringForward() = 0;
    virtual HRESULT SendToBack() = 0;
    virtual HRESULT SendBackward() = 0;
    virtual HRESULT Group() = 0;
    virtual HRESULT Ungroup() = 0;
    virtual HRESULT Combine() = 0; // into one curve
    virtual HRESULT BreakApart() = 0;
    virtual HRESULT Blend(int steps, int degrees) = 0; // from one object to another, which turns on the way
    virtual HRESULT Unblend() = 0;
    virtual HRESULT SwapBlend() = 0;

    // Records of the objects, for FreeRecords.
    virtual HRESULT GetRecords(tagVNXTRANSPORTHEADER*** records, uint32_t* count, uint32_t kind, uint32_t flags) = 0;
    virtual HRESULT FreeRecords(tagVNXTRANSPORTHEADER** records, uint32_t count) = 0;
    // "subtract" takes the given curves away from each object.
    enum ShapeMode : int { unite = 0, subtract = 1, intersect = 2 };
    virtual HRESULT ShapeOperation(int mode, bool keepSources, tagVNXTRANSPORTHEADER** curves, uint32_t count) = 0;

    virtual HRESULT Lock() = 0; // and deselects
    virtual HRESULT Unlock() = 0;
    virtual HRESULT UnlockAll(int page) = 0;
    virtual HRESULT GetInfo(const tagSELECTIONINFO** info) = 0; // S_FALSE: nothing is selected
    // One point of each object, to mark it. S_FALSE: there is none.
    virtual HRESULT GetObjectPoints(POINT* points, uint32_t capacity, uint32_t* count) = 0;
    virtual HRESULT HitTestSelection(const POINT* point, int tolerance) = 0;
    virtual HRESULT IsSelected(const tagOBJECTDATA* object) = 0;                          // a member with its group
    virtual HRESULT ApplyToObjects(const POINT* fromCorners, const POINT* toCorners) = 0; // distorts: four of each
    virtual HRESULT Transform(const tagTRANSFORMMATRIX2D* matrix) = 0;
    virtual HRESULT ConvertObjects() = 0; // turned and distorted ones stand upright again
    // Draws their outlines, transformed, so that drawing them again removes them. While input waits it stops; then the
    // next call with the same progress removes what there is. Without progress (null) all is drawn. It starts with 0.
    virtual HRESULT DrawSelection(const tagTRANSFORMMATRIX2D* matrix, intptr_t* progress, HDC dc,
                                  IVnxMapper* mapper) = 0;
    enum CommandSource : int { fromHost = 1, fromDocument = 2, fromView = 3 };
    virtual HRESULT EditObjects(int source, IVnxView* view, IVnxUIManager* manager, int state, int item) = 0;

    enum ControlCode {
        ready = 1, // counted, with the next one
        busy = 2,
        beginChanges = 3, // between them nobody is told of each one
        endChanges = 4,
        followObjects = 5, // counted, with the next one
        ignoreObjects = 6,
        selectProtected = 7, // counted, with the next one
        respectProtection = 8,
    };
    virtual HRESULT Control(int code) = 0;

    // Places in the selection; null: none. What lies in a group comes behind it, unless only the outermost are wanted.
    virtual CStdNode* GetFirstPosition() = 0;
    virtual CStdNode* GetLastPosition() = 0; // of those that lie in no group
    virtual CStdNode* GetNextPosition(CStdNode* position, bool onlyOutermost) = 0;
    virtual CStdNode* GetPrevPosition(CStdNode* position, bool onlyOutermost) = 0;
    virtual HRESULT GetObjectAt(CStdNode* position, IUnknown** object) = 0;
    virtual HRESULT GetObjectDataAt(CStdNode* position, tagOBJECTDATA* object) = 0;

    virtual HRESULT CreateSnapshot(int flag, tagSELECTIONSNAPSHOT** snapshot) = 0; // the flag is 0
    virtual HRESULT TakeSnapshot(tagSELECTIONSNAPSHOT* snapshot, bool clear) = 0;
    virtual HRESULT SelectSnapshot(tagSELECTIONSNAPSHOT* snapshot, bool replace) = 0;
    virtual HRESULT FreeSnapshot(tagSELECTIONSNAPSHOT* snapshot) = 0;
    enum SnapshotOperation : int { copyFirst = 2, joinBoth = 4 };
    virtual HRESULT CombineSnapshots(const tagSELECTIONSNAPSHOT* first, const tagSELECTIONSNAPSHOT* second,
                                     tagSELECTIONSNAPSHOT* result, int operation) = 0;

    virtual HRESULT OnDocumentEvent(uint32_t code, const void* record) = 0;
    virtual HRESULT SelectPrevious() = 0; // the neighbour of a single object
    virtual HRESULT SelectNext() = 0;
};

#pragma GCC visibility pop
