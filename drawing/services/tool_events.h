// How everybody talks to the tools of a document: its tool host gets the event on the document's own thread.
#pragma once

#include "platform/objects/unknown.h"

class IVnxMapper;
class IVnxTool;
class IVnxToolHost;
class IVnxUIManager;
class IVnxView;

namespace ToolEvent {
enum : uint32_t {
    leftDown = 1, // a PointerEvent, as all up to the double clicks
    rightDown = 2,
    middleDown = 3,
    leftUp = 4,
    rightUp = 5,
    middleUp = 6,
    mouseMove = 7,
    wheel = 8,      // WheelEvent
    setCursor = 9,  // ViewEvent
    hideMarks = 10, // counted, with the next one: only the first and the last reach the tools
    showMarks = 11,
    drawMarks = 12, // MarksEvent
    attach = 13,    // AttachEvent; any answer but S_OK refuses
    finishWork = 14,
    viewCreated = 15, // ViewEvent, as the three that follow
    viewClosed = 16,
    viewAttached = 17,
    viewDetached = 18,
    startData = 19,
    timer = 20,        // TimerEvent
    modifierDown = 21, // ValueEvent, as the four that follow: a ModifierKey
    modifierUp = 22,
    key = 23, // ToolKey
    character = 24,
    deadCharacter = 25,
    invokeItem = 26, // InvokedItem
    leftDoubleClick = 30,
    rightDoubleClick = 31,
    middleDoubleClick = 32,
    detach = 33,     // the last one that a tool gets
    isWorkOpen = 34, // S_OK: finishWork would change the document
    coverPage = 35,  // MarksEvent: what hides the page while a view paints, below the marks of all tools
    activateDocument = 410,
    deactivateDocument = 411,
    viewResized = 412,          // ViewEvent
    inputLanguageChanged = 415, // without a record
    // ViewEvent. After one of the first two a view's picture is about to change, and nobody shall paint over it; the
    // third follows each of them, when all is shown.
    viewMoves = 417, // it scrolls or zooms
    viewDraws = 418,
    viewIsShown = 419,
    viewActivated = 421, // ViewEvent, as the next one
    viewDeactivated = 422,
    clipboardChanged = 442,
    help = 443,
    firstNotification = 400, // these reach the host and the document too
    lastNotification = 599,
};
}

// The records that come along. Each begins with its size, and 1 where a view follows.
struct ViewEvent {
    uint32_t size = sizeof(ViewEvent);
    int32_t kind = 1;
    IVnxView* view = nullptr;
};
struct PointerEvent {
    uint32_t size = sizeof(PointerEvent);
    int32_t kind = 1;
    IVnxView* view = nullptr;
    POINT at; // in the client area of the view's window
};
struct WheelEvent {
    uint32_t size = sizeof(WheelEvent);
    int32_t kind = 1;
    IVnxView* view = nullptr;
    POINT at;
    int32_t delta = 0;
};
struct TimerEvent {
    uint32_t size = sizeof(TimerEvent);
    int32_t kind = 1;
    IVnxView* view = nullptr;
    uintptr_t timer = 0;
};
struct ValueEvent {
    uint32_t size = sizeof(ValueEvent);
    int32_t kind = 0;
    uint32_t value = 0;
};
struct MarksEvent {
    uint32_t size = sizeof(MarksEvent);
    int32_t kind = 1;
    IVnxView* view = nullptr;
    IVnxMapper* mapper = nullptr;
    HDC dc = nullptr;    // null: the tool host puts the view's one there
    HRGN clip = nullptr; // null: everything
};
struct AttachEvent {
    uint32_t size = sizeof(AttachEvent);
    int32_t kind = 2;
    IUnknown* document = nullptr;
    IVnxToolHost* host = nullptr;
    IVnxView* view = nullptr; // the active one
    GUID id;                  // under which the tool was started
    HWND mainFrame = nullptr;
};
struct InvokedItem {
    uint32_t size = sizeof(InvokedItem);
    int32_t kind = 2;
    intptr_t context = 0;
    IVnxView* view = nullptr;
    IVnxUIManager* manager = nullptr;
    int32_t state = 0;
    int32_t item = 0;
};
struct tagEVUSERINITTOOLDATA { // what a new tool is to begin with
    uint32_t size = sizeof(tagEVUSERINITTOOLDATA);
    int32_t kind = 0;
    GUID meaning;
    uint32_t value = 0;
};

enum ModifierKey : uint32_t {
    shiftKey = 0x1,
    controlKey = 0x2,
    altKey = 0x4,
    otherShiftKey = 0x10,
    rightControlKey = 0x20,
    rightAltKey = 0x40,
    spaceKey = 0x80000000,
};
enum HeldButton : uint32_t { leftButton = 0x8, rightButton = 0x80, middleButton = 0x100 };

#pragma GCC visibility push(default)

class IVnxTool : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE462, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    // S_OK: nobody else gets the event; S_FALSE: the next tool does; a failure goes back to the sender.
    virtual HRESULT OnEvent(IVnxTool* sender, uint32_t code, void* data) = 0;
};

using ToolPosition = struct ToolPositionTag*; // of a tool in its host's list

struct ToolPlace {
    ToolPosition position = nullptr; // null: at the end, or with "after" at the head
    bool after = false;              // behind it, else before it
};

// On the document's thread. Tools get events in the order of the list.
class IVnxToolHost : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE464, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT SendEvent(IVnxTool* sender, uint32_t code, void* data) = 0; // the sender may be null, and gets none
    virtual HRESULT Broadcast(IVnxTool* sender, uint32_t code, void* data) = 0; // the same, to tools only
    virtual HRESULT LoadProviderTools() = 0;
    // The id is told to the tool, and the data to start with, which may be null. Gives its position, also to null.
    virtual HRESULT StartTool(IVnxTool* tool, const GUID& id, void* startData, const ToolPlace& place,
                              ToolPosition* started) = 0;
    virtual HRESULT FindTool(IVnxTool* tool, ToolPosition* position) = 0;
    virtual HRESULT RemoveToolByPointer(IVnxTool* tool) = 0;
    virtual HRESULT RemoveTool(ToolPosition position) = 0;
    virtual HRESULT GetProviderValue(ToolPosition* position) = 0; // behind which tools for a while are started
    virtual HRESULT CaptureMouse(IVnxView* view) = 0;             // counted, with the next one
    virtual HRESULT ReleaseMouse(IVnxView* view) = 0;
    virtual HRESULT StartTimer(IVnxView* view, uint32_t milliseconds, uint32_t* timer) = 0; // gives its id
    virtual HRESULT StopTimer(IVnxView* view, uint32_t timer) = 0;
    virtual HRESULT GetInputState(uint32_t* held) = 0; // ModifierKey and HeldButton
    // What tools draw over a view (null: over all of them) is drawn by inverting: once more removes it. The tool may
    // be null: all tools.
    virtual HRESULT RefreshFeedback(IVnxView* view, IVnxTool* tool) = 0;
    virtual HRESULT DrawFeedback(IVnxView* view, IVnxTool* tool) = 0;
    virtual HRESULT SuspendFeedback(bool suspend) = 0; // counted
};

extern "C" {
// From any thread; waits for the result. S_FALSE without a host, E_FAIL when the document's thread is gone.
int32_t KmfToolSendEvent(IVnxToolHost* host, IVnxTool* sender, uint32_t code, void* data);
int32_t KmfToolSendEventToDocument(IUnknown* document, IVnxTool* sender, uint32_t code, void* data);
// A new tool of that class in front of the others, or with the flag behind them.
int32_t KmfToolCreate(const CLSID& toolClass, const GUID& id, IUnknown* document, tagEVUSERINITTOOLDATA* startData,
                      uint32_t behind);
}
#pragma GCC visibility pop

// Doesn't wait: for events without data that many documents get.
void postToolEvent(IUnknown* document, uint32_t code);
