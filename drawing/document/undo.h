// Undo steps. Each change of a document happens inside an UndoStep, and its elementary changes are recorded. Steps may
// be nested; the outermost one names the step. Document's thread only.
#pragma once

#include "platform/objects/unknown.h"

struct tagOBJECTDATA;

#pragma GCC visibility push(default)

class IVnxUndoRecord : public IUnknown {
public:
    static constexpr IID iid = {0x2479D8FF, 0x08BC, 0x429A, {0xAC, 0x43, 0x44, 0x20, 0xBC, 0x7C, 0xBF, 0x66}};
    // Both add the area to be redrawn to the rectangle; four zeros are an empty one.
    virtual HRESULT Undo(RECT* refresh, IUnknown* document) = 0;
    virtual HRESULT Redo(RECT* refresh, IUnknown* document) = 0;
};

class IVnxUndoManager : public IUnknown {
public:
    static constexpr IID iid = {0x2479D8FE, 0x08BC, 0x429A, {0xAC, 0x43, 0x44, 0x20, 0xBC, 0x7C, 0xBF, 0x66}};
    // S_FALSE: there is no such step. E_UNEXPECTED: a step is being recorded.
    virtual HRESULT Undo() = 0;
    virtual HRESULT Redo() = 0;
    virtual HRESULT Revert(bool undoFirst) = 0; // deletes the newest step
    virtual HRESULT GetUndoName(const char** name) = 0;
    virtual HRESULT GetRedoName(const char** name) = 0;
    virtual HRESULT Flush(bool redoOnly) = 0;
    // Each call needs a StopTracking(), even if it returns S_FALSE because recording is disabled. If the caption is
    // null, captionId is used.
    virtual HRESULT StartTracking(const char* caption, uint32_t captionId) = 0;
    virtual HRESULT StopTracking() = 0;
    virtual bool IsTracking() = 0;
    virtual uint64_t GetOpenStep() = 0; // the number of the step that is being recorded; 0: none
    virtual HRESULT AddRecord(IUnknown* record) = 0;
    virtual HRESULT DisableTracking() = 0; // may be nested; each call needs an EnableTracking()
    virtual HRESULT EnableTracking() = 0;
    virtual HRESULT SetLimit(uint32_t limit) = 0;
    virtual void Close() = 0; // called when the document is destroyed; also discards open steps
};

// All take the document component. They return S_FALSE if nothing is being recorded. In this case the caller must make
// the change itself where the record would have made it (`added` is false: the record removes the given objects).
int KmfUndoIsTracking(IUnknown* document);
HRESULT KmfUndoStartTracking(IUnknown* document, const char* caption); // null: no caption
HRESULT KmfUndoStartTracking(IUnknown* document, uint32_t captionId);  // id of a text of the library
HRESULT KmfUndoStopTracking(IUnknown* document);
HRESULT KmfUndoDisableTracking(IUnknown* document);
HRESULT KmfUndoEnableTracking(IUnknown* document);
HRESULT KmfUndoRevert(IUnknown* document, int undoFirst);
HRESULT KmfUndoFlushRedo(IUnknown* document);

HRESULT KmfUndoRecord_4Point(IUnknown* document, const tagOBJECTDATA* object, const POINT* oldFrame);
// To be called before the change; shapes call it themselves. Each step stores an object's data only once.
HRESULT KmfUndoRecord_Data(IUnknown* document, const tagOBJECTDATA* object, int recordFlags);
HRESULT KmfUndoRecord_AddDelObject(IUnknown* document, const tagOBJECTDATA* objects, uint32_t count, int added);
// The node of the old place is the object's former predecessor, or null if it was the first one of its layer.
HRESULT KmfUndoRecord_ChangeObjectNode(IUnknown* document, const tagOBJECTDATA* newPlace,
                                       const tagOBJECTDATA* oldPlace);
HRESULT KmfUndoRecord_Group(IUnknown* document, const tagOBJECTDATA* group);   // after the change
HRESULT KmfUndoRecord_UnGroup(IUnknown* document, const tagOBJECTDATA* group); // before the change
HRESULT KmfUndoRecord_LockUnlock(IUnknown* document, const tagOBJECTDATA* object, int locked);
HRESULT KmfUndoRecord_AddDelLayer(IUnknown* document, int layer, int added);
HRESULT KmfUndoRecord_SwapBlend(IUnknown* document, const tagOBJECTDATA* blend);
HRESULT KmfUndoRecord_AddDelPage(IUnknown* document, uint32_t page, int added);

#pragma GCC visibility pop

Holder<IVnxUndoManager> makeUndoManager(IUnknown* document); // `document` is the component that will own it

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
    IUnknown* document; // null: no step was started
};

// Changes during its lifetime aren't recorded.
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
