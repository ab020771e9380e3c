// Events for the tools of a document. Its tool host receives them on the document's thread. The remarks name the record
// that comes with each code.
#pragma once

#include "platform/objects/unknown.h"

class IVnxMapper;
class IVnxTool;
class IVnxToolHost;
class IVnxUIManager;
class IVnxView;

namespace ToolEvent {
enum : uint32_t {
    leftDown = 1, // PointerEvent, also for the codes up to mouseMove and for double clicks
    rightDown = 2,
    middleDown = 3,
    leftUp = 4,
    rightUp = 5,
    middleUp = 6,
    mouseMove = 7,
    wheel = 8,      // WheelEvent
    setCursor = 9,  // ViewEvent
    hideMarks = 10, // calls of hideMarks and showMarks are counted; tools receive only the outermost ones
    showMarks = 11,
    drawMarks = 12, // MarksEvent
    attach = 13,    // AttachEvent; any result other than S_OK rejects it
    finishWork = 14,
    viewCreated = 15, // ViewEvent, also for the next three
    viewClosed = 16,
    viewAttached = 17,
    viewDetached = 18,
    startData = 19,
    timer = 20,        // TimerEvent
    modifierDown = 21, // ValueEvent with a ModifierKey; also for the next four, with other values
    modifierUp = 22,
    key = 23, // value: a ToolKey
    character = 24,
    deadCharacter = 25,
    invokeItem = 26, // InvokedItem
    leftDoubleClick = 30,
    rightDoubleClick = 31,
    middleDoubleClick = 32,
    detach = 33,     // the last event of a tool
    isWorkOpen = 34, // S_OK: finishWork would change the document
    coverPage = 35,  // MarksEvent: draws what covers the page while a view paints, below the marks of all tools
    activateDocument = 410,
    deactivateDocument = 411,
    viewResized = 412,          // ViewEvent
    inputLanguageChanged = 415, // no record
    // ViewEvent. After viewMoves or viewDraws the picture of the view changes, so tools mustn't draw on it. viewIsShown
    // follows when everything is shown.
    viewMoves = 417, // the view scrolls or zooms
    viewDraws = 418,
    viewIsShown = 419,
    viewActivated = 421, // ViewEvent, also for the next one
    viewDeactivated = 422,
    clipboardChanged = 442,
    help = 443,
    firstNotification = 400, // events in this range are also sent to the host and the document
    lastNotification = 599,
};
}

// The records of events. Each begins with its size, and with kind 1 if a view follows.
struct ViewEvent {
    uint32_t size = sizeof(ViewEvent);
    int32_t kind = 1;
    IVnxView* view = nullptr;
};
struct PointerEvent {
    uint32_t size = sizeof(PointerEvent);
    int32_t kind = 1;
    IVnxView* view = nullptr;
    POINT at; // in client coordinates of the view's window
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
    HDC dc = nullptr;    // null: the tool host sets that of the view
    HRGN clip = nullptr; // null: no clipping
};
struct AttachEvent {
    uint32_t size = sizeof(AttachEvent);
    int32_t kind = 2;
    IUnknown* document = nullptr;
    IVnxToolHost* host = nullptr;
    IVnxView* view = nullptr; // the active view
    GUID id;                  // the id that was passed to StartTool()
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
struct tagEVUSERINITTOOLDATA { // initial data for a new tool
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
    // S_OK: the event is handled. S_FALSE: the next tool receives it. Failures are returned to the sender.
    virtual HRESULT OnEvent(IVnxTool* sender, uint32_t code, void* data) = 0;
};

using ToolPosition = struct ToolPositionTag*; // identifies a tool in its host's list

struct ToolPlace {
    ToolPosition position = nullptr; // null: at the end or, if `after` is set, at the head
    bool after = false;              // inserts after `position`, else before it
};

// Document's thread only. Tools receive events in the order of the list.
class IVnxToolHost : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE464, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    // `sender` may be null; it doesn't receive the event.
    virtual HRESULT SendEvent(IVnxTool* sender, uint32_t code, void* data) = 0;
    // The same for tools only, not for the host and the document.
    virtual HRESULT Broadcast(IVnxTool* sender, uint32_t code, void* data) = 0;
    virtual HRESULT LoadProviderTools() = 0;
    // The tool receives `id` and `startData`, which may be null. *started receives its position; `started` may be null.
    virtual HRESULT StartTool(IVnxTool* tool, const GUID& id, void* startData, const ToolPlace& place,
                              ToolPosition* started) = 0;
    virtual HRESULT FindTool(IVnxTool* tool, ToolPosition* position) = 0;
    virtual HRESULT RemoveToolByPointer(IVnxTool* tool) = 0;
    virtual HRESULT RemoveTool(ToolPosition position) = 0;
    virtual HRESULT GetProviderValue(ToolPosition* position) = 0; // temporary tools are started after this position
    virtual HRESULT CaptureMouse(IVnxView* view) = 0;             // calls are counted, also of ReleaseMouse
    virtual HRESULT ReleaseMouse(IVnxView* view) = 0;
    virtual HRESULT StartTimer(IVnxView* view, uint32_t milliseconds, uint32_t* timer) = 0; // returns its id
    virtual HRESULT StopTimer(IVnxView* view, uint32_t timer) = 0;
    virtual HRESULT GetInputState(uint32_t* held) = 0; // returns ModifierKey and HeldButton flags
    // Tools draw their marks by inverting, so drawing them again removes them. If the view is null, all views are used;
    // if the tool is null, all tools.
    virtual HRESULT RefreshFeedback(IVnxView* view, IVnxTool* tool) = 0;
    virtual HRESULT DrawFeedback(IVnxView* view, IVnxTool* tool) = 0;
    virtual HRESULT SuspendFeedback(bool suspend) = 0; // calls are counted
};

extern "C" {
// May be called on any thread; waits for the result. S_FALSE: the host is null. E_FAIL: the document's thread has
// ended.
int32_t KmfToolSendEvent(IVnxToolHost* host, IVnxTool* sender, uint32_t code, void* data);
int32_t KmfToolSendEventToDocument(IUnknown* document, IVnxTool* sender, uint32_t code, void* data);
// Creates a tool of that class and starts it before all others or, if `behind` is set, after them.
int32_t KmfToolCreate(const CLSID& toolClass, const GUID& id, IUnknown* document, tagEVUSERINITTOOLDATA* startData,
                      uint32_t behind);
}
#pragma GCC visibility pop

// Returns immediately. For events without data that are sent to many documents.
void postToolEvent(IUnknown* document, uint32_t code);
