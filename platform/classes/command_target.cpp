/*
 * Finds handlers in an object's message map and runs them. Running a command goes through
 * deliver(), which tries the matching entries in turn, while queries only look at the entries.
 * Each running delivery is linked to the object, so that the destructor can tell them all that
 * their target is gone.
 */
#include "platform/classes/command_target.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

CCmdTarget::~CCmdTarget() {
    for (Delivery* each = delivery; each; each = each->outer)
        each->target = nullptr;
}

const MessageMap& CCmdTarget::GetMessageMap() const {
    static const MessageMap none;
    return none;
}

// Since find() advances position, each turn gets a later entry. If a handler destroys the target,
// the loop ends and 0 counts as the answer.
Answer CCmdTarget::Delivery::next() {
    while (target) {
        const MessageEntry* entry = target->GetMessageMap().find(kind, code, id, position);
        if (!entry) return {};
        if (!entry->run) continue;
        if (Answer answer = entry->run(*target, message)) return answer;
    }
    return 0;
}

Answer CCmdTarget::deliver(MessageEntry::Kind kind, UINT code, UINT id, const MSG& message) {
    struct Guard : Delivery {
        // Unlinks this delivery, but only if the object still exists.
        ~Guard() {
            if (target) target->delivery = outer;
        }
    } current{{this, kind, code, id, message, delivery}};
    delivery = &current;
    return current.next();
}

bool CCmdTarget::HandleCommand(const CommandRequest& request) {
    if (request.purpose == CommandRequest::Run) {
        MSG message{request.window, WM_COMMAND, request.id, LPARAM(request.sender)};
        return deliver(MessageEntry::Notice, 0, request.id, message).has_value();
    }
    size_t position = 0;
    while (const MessageEntry* entry = GetMessageMap().find(MessageEntry::Notice, 0, request.id, position)) {
        if (request.purpose == CommandRequest::Ask && entry->run) return true;
        if (request.purpose == CommandRequest::Update && entry->update) {
            entry->update(*this, *request.ui);
            return true;
        }
    }
    return false;
}
