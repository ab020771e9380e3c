/*
 * Ties a callback to a context and, if made by create(), to a handle in a shared table. create()
 * builds on internal() and adds the handle, which find() turns back into the object. deliver()
 * calls the callback until close() clears the context.
 */
#include "browser_core/thumbnails/notify.h"

#include <exception>

#include "platform/base/debug.h"
#include "platform/base/handle_table.h"

namespace {
HandleTable<KpxNotify, Notify>& table() {
    static HandleTable<KpxNotify, Notify> objects;
    return objects;
}
} // namespace

KpxNotify Notify::create(KpxContext context, KpxNotifyCallback callback, void* user) {
    auto owner = Context::find(context);
    if (!owner || !callback) return nullptr;
    auto notify = internal(std::move(owner), callback, user);
    return notify->name = table().add(notify);
}

std::shared_ptr<Notify> Notify::find(KpxNotify handle) { return table().find(handle); }

std::shared_ptr<Notify> Notify::internal(std::shared_ptr<Context> context, KpxNotifyCallback callback, void* user) {
    auto notify = std::make_shared<Notify>();
    notify->context.emplace(std::move(context));
    notify->callback = callback;
    notify->user = user;
    return notify;
}

int32_t Notify::deliver(int32_t code, uintptr_t first, uintptr_t second) {
    // Jobs can hold the object beyond close(), so a late delivery must end here instead of using
    // the empty context.
    if (!context) return E_UNEXPECTED;
    try {
        return callback(user, (*context)->handle, code, first, second);
    } catch (const std::exception& problem) { // must not keep the pump from sending the other notifications
        OutputDebugString(problem.what());
        return E_FAIL;
    }
}

void Notify::close() {
    // The name is cleared along with the table entry, so handle() can't return a handle that is no
    // longer registered.
    table().remove(std::exchange(name, nullptr));
    context.reset();
}
