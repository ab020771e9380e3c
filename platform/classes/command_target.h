// The base class of objects with message and command handlers: windows and the application.
#pragma once

#include <string>

#include "platform/classes/message_map.h"

// A command on its way to a handler, or a query about a command.
struct CommandRequest {
    enum Purpose { Run, Update, Ask }; // Ask: whether there is a handler
    UINT id = 0;
    Purpose purpose = Run;
    HWND sender = nullptr; // the button or toolbar that sent it; null for menus and shortcuts
    CCmdUI* ui = nullptr;  // only for Update
    HWND window = nullptr; // the window that got it as a message
};

#pragma GCC visibility push(default)
class CCmdTarget {
public:
    CCmdTarget() = default;
    CCmdTarget(const CCmdTarget&) = delete;
    CCmdTarget& operator=(const CCmdTarget&) = delete;
    virtual ~CCmdTarget();

    virtual const MessageMap& GetMessageMap() const;

    // Calls the object's own handlers. Override it to include those of other objects.
    virtual bool HandleCommand(const CommandRequest& request);
    // Routes a command that arrives here to all objects that may handle it. True: a handler was found.
    virtual bool RouteCommand(const CommandRequest& request) { return HandleCommand(request); }

    // The name of the object's class, for example "CMainFrame".

protected:
    // Calls one handler after the other until one returns an answer. A handler may destroy the object; then there is
    // always an answer.
    Answer deliver(MessageEntry::Kind kind, UINT code, UINT id, const MSG& message);

    struct Delivery {
        Answer next();

        CCmdTarget* target; // set to null when the object is destroyed
        MessageEntry::Kind kind;
        UINT code, id;
        const MSG& message;
        Delivery* outer;
        size_t position = 0;
    };
    Delivery* delivery = nullptr; // the innermost call that is running
};
#pragma GCC visibility pop
