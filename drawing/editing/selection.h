// The selected objects, which are always on one page. Entries are never members of groups: a group is selected as a
// whole. The functions are defined in several files selection_*.cpp.
#pragma once

#include <functional>

#include "common/drawing/selection.h"
#include "drawing/document/document_data.h"
#include "drawing/document/draw_object.h"
#include "drawing/geometry/matrix.h"
#include "platform/base/guarded_list.h"
#include "platform/objects/component.h"

// Used only by reference here, so the declaration is enough.
class RecordImport;

// An entry and its object refer to each other: the entry holds the node, and the object's
// `selected` points back to the entry. add() and remove() keep both sides in step, so the list
// must not be changed past them.
class CSelection final : public Component<IVnxSelection> {
public:
    HRESULT Init(IVnxDocument* owner) override;
    HRESULT GetInfo(const tagSELECTIONINFO** out) override;
    HRESULT Control(int code) override;
    HRESULT OnDocumentEvent(uint32_t code, const void* record) override;

    // ---- selecting ----
    HRESULT SelectAll(int number) override;
    HRESULT DeselectAll() override;
    HRESULT SelectObject(const tagOBJECTDATA* object) override;
    HRESULT DeselectObject(const tagOBJECTDATA* object) override;
    HRESULT InvertSelection(int number) override;
    HRESULT SelectAtPoint(int number, const POINT* point, int tolerance, bool extend) override;
    HRESULT SelectInRect(int number, const RECT* area, bool extend) override;
    HRESULT SelectLayer(int number, int layer, bool extend) override;
    HRESULT DeselectLayer(int number, int layer) override;
    HRESULT SelectByKind(int number, int mode, int kindCount, const int* isWanted) override;
    HRESULT SelectPrevious() override;
    HRESULT SelectNext() override;
    HRESULT CreateSnapshot(int flag, tagSELECTIONSNAPSHOT** snapshot) override;
    HRESULT TakeSnapshot(tagSELECTIONSNAPSHOT* snapshot, bool clear) override;
    HRESULT SelectSnapshot(tagSELECTIONSNAPSHOT* snapshot, bool replace) override;
    HRESULT FreeSnapshot(tagSELECTIONSNAPSHOT* snapshot) override;
    HRESULT CombineSnapshots(const tagSELECTIONSNAPSHOT* first, const tagSELECTIONSNAPSHOT* second,
                             tagSELECTIONSNAPSHOT* result, int operation) override;

    // ---- queries ----
    HRESULT GetCommandStates(SelectionCommand* commands, int count, int layer) override;
    HRESULT GetObjectPoints(POINT* points, uint32_t capacity, uint32_t* count) override;
    HRESULT HitTestSelection(const POINT* point, int tolerance) override;
    HRESULT IsSelected(const tagOBJECTDATA* object) override;
    CStdNode* GetFirstPosition() override;
    CStdNode* GetLastPosition() override;
    CStdNode* GetNextPosition(CStdNode* position, bool onlyOutermost) override;
    CStdNode* GetPrevPosition(CStdNode* position, bool onlyOutermost) override;
    HRESULT GetObjectAt(CStdNode* position, IUnknown** object) override;
    HRESULT GetObjectDataAt(CStdNode* position, tagOBJECTDATA* object) override;
    HRESULT DrawSelection(const tagTRANSFORMMATRIX2D* matrix, intptr_t* progress, HDC dc, IVnxMapper* mapper) override;

    // ---- positions ----
    HRESULT Arrange(int operation, uint32_t flags, int reference) override;
    HRESULT Transform(const tagTRANSFORMMATRIX2D* matrix) override;
    HRESULT ApplyToObjects(const POINT* fromCorners, const POINT* toCorners) override;
    HRESULT ConvertObjects() override;
    HRESULT MoveToLayer(int layer) override;
    HRESULT BringToFront() override;
    HRESULT BringForward() override;
    HRESULT SendToBack() override;
    HRESULT SendBackward() override;

    // ---- edits ----
    HRESULT DeleteSelected() override;
    HRESULT Lock() override;
    HRESULT Unlock() override;
    HRESULT UnlockAll(int page) override;
    HRESULT EditObjects(int source, IVnxView* view, IVnxUIManager* manager, int state, int item) override;
    HRESULT Group() override;
    HRESULT Ungroup() override;
    HRESULT Blend(int steps, int degrees) override;
    HRESULT Unblend() override;
    HRESULT SwapBlend() override;

    // ---- curves ----
    HRESULT ConvertToShapes() override;
    HRESULT Combine() override;
    HRESULT BreakApart() override;
    HRESULT ShapeOperation(int mode, bool keepSources, tagVNXTRANSPORTHEADER** curves, uint32_t count) override;

    // ---- copies ----
    HRESULT Duplicate(const tagTRANSFORMMATRIX2D* matrix) override;
    HRESULT ArrayCopy(IVnxTransformPathEnum* places) override;
    HRESULT CopyAlongPath(int count, bool rotate, bool halfTurn) override;
    HRESULT GetRecords(tagVNXTRANSPORTHEADER*** records, uint32_t* count, uint32_t kind, uint32_t flags) override;
    HRESULT FreeRecords(tagVNXTRANSPORTHEADER** records, uint32_t count) override;

private:
    using Entries = CFlagList<Holder<CStdNode>>;
    using Objects = std::vector<tagOBJECTDATA>;
    // Private, so that code outside can neither delete a selection directly nor create one on the
    // stack.
    ~CSelection() override;

    // ---- notifications: nested changes send only one ----
    void begin();
    void end(uint32_t code);
    void tell(uint32_t code);
    // Pairs begin() with end() on every way out of a scope, including early returns and
    // exceptions. `code` is read only in the destructor, so it can still be replaced while the
    // change is open, as edit() does on failure.
    struct Change {
        Change(CSelection& selection, uint32_t code)
            : selection(selection)
            , code(code) {
            selection.begin();
        }
        ~Change() { selection.end(code); }
        CSelection& selection;
        uint32_t code;
    };
    // Common steps of all edits: opens an undo step, keeps the views from reading the document, and redraws the changed
    // area. `work` may throw; it returns S_FALSE if nothing has changed.
    HRESULT edit(uint32_t code, uint32_t caption, const std::function<HRESULT()>& work);

    // Does nothing if the document offers no views.
    void updatePage(int number, const RECT& area) const;

    // ---- entries ----
    int resolve(int layer) const;
    // While `takesProtected` isn't 0, no protection flag is passed on, so locks and hidden layers
    // don't count.
    bool isSelectable(const CStdNode* layer, const CStdNode* node) const;
    // Afterwards `page` is the new page. Sends nothing itself, so callers need an open Change.
    void turnTo(CStdNode* newPage, bool extend);
    void add(CStdNode* node);
    void addFree(const Objects& objects); // adds those that are selectable
    template <typename Condition>
    void addFrom(const CStdNode* layer, Condition condition);
    // Neither notifies nor resets `page`; both are left to end().
    void remove(Entries::Node* entry);
    template <typename Condition>
    void removeIf(Condition condition);
    // Takes the way through remove() so that the objects' `selected` pointers are cleared too.
    void removeAll() {
        removeIf([](const CStdNode&) { return true; });
    }
    template <typename Condition>
    HRESULT deselect(uint32_t code, Condition condition); // S_FALSE: no entry matches
    // E_FAIL if there is no page or no layer with this index.
    HRESULT leaveLayer(int index, uint32_t code);
    HRESULT selectNeighbour(uint32_t code, bool isNext);
    // Lists a selected group as one object, since its members aren't marked as selected.
    Objects inDocumentOrder() const;
    void refresh(); // updates `info`
    void drop();    // removes entries that aren't on the page any more

    // ---- edits ----
    HRESULT transformObjects(const tagTRANSFORMMATRIX2D& matrix);
    HRESULT moveObjects(uint32_t code, uint32_t caption, bool fromTop,
                        const std::function<HRESULT(tagOBJECTDATA& object)>& move);
    HRESULT setLocked(bool locked, uint32_t code, uint32_t caption);
    HRESULT makeContainer(const CLSID& kind, Objects members, const tagVNXTRANSPORTHEADER* record);
    bool hasKind(int kind) const; // considers only the entries, not the members of groups
    HRESULT dissolve(int kind, uint32_t code, uint32_t caption);

    struct NewCurve {
        StyledShape shape;
        tagOBJECTDATA where;
        int place = IVnxDocument::before;
    };
    HRESULT replace(const Objects& old, const std::vector<NewCurve>& curves);
    // Replaces each object by the shapes that shapesOf() returns for it. If there are none, it is kept.
    HRESULT replaceEach(uint32_t code, uint32_t caption,
                        const std::function<std::vector<StyledShape>(const CCustomObject&)>& shapesOf);

    HRESULT copyObjects(RecordImport& import, const tagTRANSFORMMATRIX2D* matrix, bool aroundCenter);
    HRESULT copyToPlaces(IVnxTransformPathEnum& places);
    POINT center() const;

    // A plain pointer, because a counted reference back to the owner would form a cycle.
    IVnxDocument* document = nullptr; // owns the selection
    // The same document as its implementation class. Null until Init() has succeeded, which is
    // what GetInfo() and edit() test.
    CKWDoc* data = nullptr;
    // Can be set while `entries` is empty: it is reset only by Init() and by the outermost end().
    Holder<CStdNode> page; // null: nothing is selected
    Entries entries;       // in the order of selection
    // Reliable only after refresh(). `busy` and `lastChange` are also written directly, which is
    // why refresh() has to carry them over its reset.
    tagSELECTIONINFO info;
    // True at first, so the first refresh() fills `info`.
    bool isStale = true; // `info` is outdated
    // Meaningful only while edit() runs; `work` starts with the bounds from before the edit.
    RECT touched;        // the area that the current edit has changed
    // Number of open begin() calls. An end() too many leaves it at 0 and sends nothing.
    int nesting = 0;
    // Starts at 1, so the selection counts as busy until the first `ready`. After busy, ready,
    // ready it runs 2, 1, 0, and only the last step clears `info.busy`.
    int busyCount = 1;
    // While it isn't 0, changed or moved objects cause no notification, but `info` is still marked
    // as outdated.
    int ignoring = 0;
    // A counter, so that several users can ask for protected objects independently; the last one
    // to stop triggers the deselection.
    int takesProtected = 0;
};

template <typename Condition>
void CSelection::addFrom(const CStdNode* layer, Condition condition) {
    for (CStdNode* node = layerOf(layer)->objects()->GetFirst(); node; node = node->next()) {
        const CCustomObject& object = *objectOf(node);
        // Members of groups are left out because only the whole group may be an entry. Objects
        // already selected are skipped, so repeated calls add no duplicates. The condition runs
        // last and sees only objects that could be added.
        if (!object.container && !object.selected && isSelectable(layer, node) && condition(object)) add(node);
    }
}

// Sends no notification. Callers that want one open a Change around it, as deselect() does.
template <typename Condition>
void CSelection::removeIf(Condition condition) {
    // The loop asks for the successor of an entry that it may just have removed, so the list has
    // to be guarded for the whole walk.
    const Entries::Walk walk(entries);
    for (Entries::Node* entry = entries.GetFirst(); entry; entry = entries.GetNext(entry))
        if (condition(*entry->item)) remove(entry);
}

template <typename Condition>
HRESULT CSelection::deselect(uint32_t code, Condition condition) {
    // Looks for a first match before opening a Change, so that listeners hear nothing if no entry
    // is affected.
    const Entries::Node* entry = entries.GetFirst();
    while (entry && !condition(*entry->item))
        entry = entries.GetNext(entry);
    if (!entry) return S_FALSE;
    const Change change(*this, code);
    // Starts again from the first entry, so the condition is called twice for entries up to the
    // first match. It must give the same answer both times and have no side effects.
    removeIf(condition);
    return S_OK;
}

// Calls the action for an object or, if it is a group, for each shape in it. Marks of groups are skipped.
template <typename Action>
void forEachShape(const tagOBJECTDATA& object, Action action) {
    // Fetched before the loop, so the action must not remove or move the nodes of the object.
    CStdNode* const last = lastNodeOf(object.node);
    // Has no end condition because the last node must be visited too. A single object takes one
    // round; a group of shapes A and B takes four, for the opening mark, A, B and the closing
    // mark, and the action runs for A and B.
    for (CStdNode* node = object.node;; node = node->next()) {
        CCustomObject& shape = *objectOf(node);
        // Objects without an implementation are passed over as well, so the action can rely on
        // having one.
        if (!shape.isContainer() && !shape.isContainerEnd() && shape.implementation()) action(shape);
        if (node == last) return;
    }
}
