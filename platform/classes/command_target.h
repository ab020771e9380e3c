// What has handlers: windows and the application.
#pragma once

#include <string>

#include "platform/classes/message_map.h"

// A command that looks for its handler, or a question about it.
struct CommandRequest {
    enum Purpose { Run, Update, Ask }; // Ask: is there a handler?
    UINT id = 0;
    Purpose purpose = Run;
    HWND sender = nullptr; // the button or toolbar; null for menus and shortcuts
    CCmdUI* ui = nullptr;  // for Update
    HWND window = nullptr; // where it arrived as a message
};

#pragma GCC visibility push(default)
class CCmdTarget {
public:
    CCmdTarget() = default;
    CCmdTarget(const CCmdTarget&) = delete;
    CCmdTarget& operator=(const CCmdTarget&) = delete;
    virtual ~CCmdTarget();

    virtual const MessageMap& GetMessageMap() const;

    // This object's own handlers. Override it to ask a helper as well.
    virtual bool HandleCommand(const CommandRequest& request);
    // The whole way of a command that arrives here. True: a handler was found.
    virtual bool RouteCommand(const CommandRequest& request) { return HandleCommand(request); }

    // The name of the object's class, "CMainFrame".

protected:
    // Calls the handlers until one answers. The object may be gone afterwards; then there is an answer.
    Answer deliver(MessageEntry::Kind kind, UINT code, UINT id, const MSG& message);

    struct Delivery {
        Answer next();

        CCmdTarget* target; // null as soon as the object is gone
        MessageEntry::Kind kind;
        UINT code, id;
        const MSG& message;
        Delivery* outer;
        size_t position = 0;
    };
    Delivery* delivery = nullptr; // the innermost one
};
#pragma GCC visibility pop
