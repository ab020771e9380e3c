// Drag and drop between our own windows and with other programs. For the main thread only.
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

// The calls are DragEnter, any number of DragOver, then DragLeave or Drop. Keys are MK_ flags, points are in screen
// coordinates. *effect contains the effects that the source allows, and receives the chosen one.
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
    // S_OK continues the drag, DRAGDROP_S_DROP drops the data, DRAGDROP_S_CANCEL cancels it.
    virtual HRESULT QueryContinueDrag(bool escapePressed, DWORD keys) = 0;
    virtual HRESULT GiveFeedback(DWORD effect) = 0;
};

// Drags over a window without a drop target go to the nearest parent that has one.
HRESULT RegisterDragDrop(HWND window, IDropTarget* target); // holds a reference to the target until it is revoked
HRESULT RevokeDragDrop(HWND window);
// Returns when the drag has ended: DRAGDROP_S_DROP with the target's effect, or DRAGDROP_S_CANCEL. Another program may
// read the data even later, so the object is kept until then. If the target was another program, never delete moved
// files because of *effect.
HRESULT DoDragDrop(IDataObject* data, IDropSource* source, DWORD allowed, DWORD* effect);

#pragma GCC visibility pop
