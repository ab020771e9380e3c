// Drags between windows of ours and with other programs. Main thread only.
#pragma once

#include "platform/objects/data_object.h"

#pragma GCC visibility push(default)

enum DropEffect : DWORD {
    DROPEFFECT_NONE = 0,
    DROPEFFECT_COPY = 1,
    DROPEFFECT_MOVE = 2,
    DROPEFFECT_LINK = 4,
    DROPEFFECT_SCROLL = 0x80000000
};

constexpr HRESULT DRAGDROP_S_DROP = 0x00040100;
constexpr HRESULT DRAGDROP_S_CANCEL = 0x00040101;
constexpr HRESULT DRAGDROP_S_USEDEFAULTCURSORS = 0x00040102;
constexpr HRESULT DRAGDROP_E_NOTREGISTERED = HRESULT(0x80040100);
constexpr HRESULT DRAGDROP_E_ALREADYREGISTERED = HRESULT(0x80040101);
constexpr HRESULT DRAGDROP_E_INVALIDHWND = HRESULT(0x80040102);

// Called in the order enter, over as often as needed, then leave or drop. Keys are MK_ flags, points are on the screen;
// *effect holds what the source allows, and takes the answer.
class IDropTarget : public IUnknown {
public:
    static constexpr IID iid = {0x122, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    virtual HRESULT DragEnter(IDataObject* data, DWORD keys, POINT point, DWORD* effect) = 0;
    virtual HRESULT DragOver(DWORD keys, POINT point, DWORD* effect) = 0;
    virtual HRESULT DragLeave() = 0;
    virtual HRESULT Drop(IDataObject* data, DWORD keys, POINT point, DWORD* effect) = 0;
};

class IDropSource : public IUnknown {
public:
    static constexpr IID iid = {0x121, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    // S_OK goes on, DRAGDROP_S_DROP drops, DRAGDROP_S_CANCEL gives up.
    virtual HRESULT QueryContinueDrag(bool escapePressed, DWORD keys) = 0;
    virtual HRESULT GiveFeedback(DWORD effect) = 0;
};

// A window without a target of its own passes drags on to its parents.
HRESULT RegisterDragDrop(HWND window, IDropTarget* target); // holds a reference until it is revoked
HRESULT RevokeDragDrop(HWND window);
// Returns when the drag is over: DRAGDROP_S_DROP with the effect that the target answered, or DRAGDROP_S_CANCEL. Other
// programs may read the data later than that, so the object lives on until they have; never delete a moved file because
// of *effect when the target was another program.
HRESULT DoDragDrop(IDataObject* data, IDropSource* source, DWORD allowed, DWORD* effect);

#pragma GCC visibility pop
