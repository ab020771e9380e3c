// Steps that can be undone. Whoever changes a document does it inside an UndoStep and records each elementary change;
// brackets nest, and the outermost one names the step. On the document's thread.
#pragma once

#include "platform/objects/unknown.h"

struct tagOBJECTDATA;

#pragma GCC visibility push(default)

class IVnxUndoRecord : public IUnknown {
public:
    static constexpr IID iid = {0x2479D8FF, 0x08BC, 0x429A, {0xAC, 0x43, 0x44, 0x20, 0xBC, 0x7C, 0xBF, 0x66}};
    // They add to the rectangle what is to be drawn anew; four zeros are an empty one.
    virtual HRESULT Undo(RECT* refresh, IUnknown* document) = 0;
    virtual HRESULT Redo(RECT* refresh, IUnknown* document) = 0;
};

class IVnxUndoManager : public IUnknown {
public:
    static constexpr IID iid = {0x2479D8FE, 0x08BC, 0x429A, {0xAC, 0x43, 0x44, 0x20, 0xBC, 0x7C, 0xBF, 0x66}};
    // S_FALSE when there is nothing to do, E_UNEXPECTED inside a bracket.
    virtual HRESULT Undo() = 0;
    virtual HRESULT Redo() = 0;
    virtual HRESULT Revert(bool undoFirst) = 0; // forgets the newest step
    virtual HRESULT GetUndoName(const char** name) = 0;
    virtual HRESULT GetRedoName(const char** name) = 0;
    virtual HRESULT Flush(bool redoOnly) = 0;
    // Every start needs its stop, also when it answered S_FALSE: nothing is recorded. Without a caption the id of one.
    virtual HRESULT StartTracking(const char* caption, uint32_t captionId) = 0;
    virtual HRESULT StopTracking() = 0;
    virtual bool IsTracking() = 0;
    virtual uint64_t GetOpenStep() = 0; // its number, by which changes know that it has them; 0: nothing is recorded
    virtual HRESULT AddRecord(IUnknown* record) = 0;
    virtual void OnChange() = 0; // outside of steps it can't be undone: no undoing leads back to what was saved
    virtual HRESULT DisableTracking() = 0; // pairs with EnableTracking, and nests
    virtual HRESULT EnableTracking() = 0;
    virtual HRESULT SetLimit(uint32_t limit) = 0;
    virtual void Close() = 0; // the document goes: forgets everything, whatever is open
};

// Each takes the document component. S_FALSE while nothing is recorded: a change that a record would make itself
// (added = false: it removes what it is given) is the caller's then.
int KmfUndoIsTracking(IUnknown* document);
HRESULT KmfUndoStartTracking(IUnknown* document, const char* caption); // null: no name
HRESULT KmfUndoStartTracking(IUnknown* document, uint32_t captionId);  // a text of the library
HRESULT KmfUndoStopTracking(IUnknown* document);
HRESULT KmfUndoDisableTracking(IUnknown* document);
HRESULT KmfUndoEnableTracking(IUnknown* document);
HRESULT KmfUndoRevert(IUnknown* document, int undoFirst);
HRESULT KmfUndoFlushRedo(IUnknown* document);

HRESULT KmfUndoRecord_4Point(IUnknown* document, const tagOBJECTDATA* object, const POINT* oldFrame);
// Before the change; shapes do it themselves. A step keeps an object's data once.
HRESULT KmfUndoRecord_Data(IUnknown* document, const tagOBJECTDATA* object, int recordFlags);
HRESULT KmfUndoRecord_AddDelObject(IUnknown* document, const tagOBJECTDATA* objects, uint32_t count, int added);
// The old place names the node that the object followed, null when it was the first of its layer.
HRESULT KmfUndoRecord_ChangeObjectNode(IUnknown* document, const tagOBJECTDATA* newPlace,
                                       const tagOBJECTDATA* oldPlace);
HRESULT KmfUndoRecord_Group(IUnknown* document, const tagOBJECTDATA* group);   // after the change
HRESULT KmfUndoRecord_UnGroup(IUnknown* document, const tagOBJECTDATA* group); // before it
HRESULT KmfUndoRecord_LockUnlock(IUnknown* document, const tagOBJECTDATA* object, int locked);
HRESULT KmfUndoRecord_AddDelLayer(IUnknown* document, int layer, int added);
HRESULT KmfUndoRecord_SwapBlend(IUnknown* document, const tagOBJECTDATA* blend);
HRESULT KmfUndoRecord_AddDelPage(IUnknown* document, uint32_t page, int added);

#pragma GCC visibility pop

Holder<IVnxUndoManager> makeUndoManager(IUnknown* document); // the component that will own it

class UndoStep {
public:
    template <typename Caption>
    UndoStep(IUnknown* document, Caption caption)
        : document(SUCCEEDED(KmfUndoStartTracking(document, caption)) ? document : nullptr) {}
    ~UndoStep() {
        if (document) KmfUndoStopTracking(document);
    }
    UndoStep(const UndoStep&) = delete;
    UndoStep& operator=(const UndoStep&) = delete;

private:
    IUnknown* document; // null: no bracket is open
};

// What happens meanwhile leaves no step.
class UndoPause {
public:
    explicit UndoPause(IUnknown* document)
        : document(document) {
        KmfUndoDisableTracking(document);
    }
    ~UndoPause() { KmfUndoEnableTracking(document); }
    UndoPause(const UndoPause&) = delete;
    UndoPause& operator=(const UndoPause&) = delete;

private:
    IUnknown* document;
};
