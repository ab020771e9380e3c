// The message handlers of a class, written as a table:
//
//     const MessageMap& Pane::GetMessageMap() const {
//         static const MessageMap map{
//             CWnd::GetMessageMap(),
//             on<WM_SIZE>(&Pane::OnSize),                           // void OnSize(int kind, SIZE client)
//             command(ID_COPY, &Pane::OnCopy, &Pane::OnUpdateCopy), // void OnCopy(), void OnUpdateCopy(CCmdUI&)
//             notice(EN_CHANGE, ID_NAME, &Pane::OnNameChanged),     // of an edit inside the pane
//             notify(NM_CLICK, ID_LIST, &Pane::OnListClick),        // void OnListClick(NMHDR&)
//             reflectedNotify(UDN_DELTAPOS, &Spin::OnStep),         // a control's own notification to its parent
//         };
//         return map;
//     }
//
// A handler declares as many of the arguments as it needs, from the first on; message_arguments.h lists them. It
// returns nothing (the sender gets 0), a number, a handle, or an Answer. An empty Answer passes the message on to the
// base class's handler, then to the original window procedure, and if it was reflected, to the parent.
#pragma once

#include <concepts>
#include <functional>
#include <optional>
#include <vector>

#include "platform/classes/message_arguments.h"

#pragma GCC visibility push(default) // the visibility of a class is determined by its first declaration
class CCmdTarget;
class CCmdUI;
#pragma GCC visibility pop

using Answer = std::optional<LRESULT>;

struct MessageEntry {
    enum Kind : BYTE { Message, Notice, Notify, Reflected, ReflectedNotice, ReflectedNotify };
    Kind kind = Message;
    // The message, or the code of a notification; commands are notifications with code 0, like those of clicked
    // buttons.
    UINT code = 0;
    UINT firstId = 0, lastId = UINT(-1);
    std::function<Answer(CCmdTarget&, const MSG&)> run;
    std::function<void(CCmdTarget&, CCmdUI&)> update;
};

#pragma GCC visibility push(default)
class MessageMap {
public:
    MessageMap() = default;
    template <std::same_as<MessageEntry>... Entries>
    explicit MessageMap(const MessageMap& base, Entries... own)
        : entries{std::move(own)...} {
        append(base);
    }
    MessageMap(const MessageMap& base, std::vector<MessageEntry> own)
        : entries(std::move(own)) {
        append(base);
    }

    // Returns the next entry from `position` on and moves `position` behind it. The class's own entries come before
    // those of its base class.
    const MessageEntry* find(MessageEntry::Kind kind, UINT code, UINT id, size_t& position) const;

private:
    void append(const MessageMap& base);

    std::vector<MessageEntry> entries;
};
#pragma GCC visibility pop

// ---- how handlers are called ------------------------------------------------------------------------------------

namespace message_map {

template <typename Handler>
struct Signature;
template <typename Result, typename Class, typename... Types>
struct Signature<Result (Class::*)(Types...)> {
    using Target = Class;
    using Arguments = std::tuple<Types...>;
    static constexpr size_t count = sizeof...(Types);
};
template <typename Result, typename Class, typename... Types>
struct Signature<Result (Class::*)(Types...) const> : Signature<Result (Class::*)(Types...)> {};

template <typename Call>
Answer answerOf(Call&& call) {
    using Result = decltype(call());
    if constexpr (std::is_void_v<Result>) {
        call();
        return 0;
    } else if constexpr (std::is_same_v<Result, Answer>) {
        return call();
    } else {
        return LRESULT(call());
    }
}

template <typename Handler, typename... Values>
Answer call(CCmdTarget& object, Handler handler, std::tuple<Values...> values) {
    using Wanted = Signature<Handler>;
    static_assert(Wanted::count <= sizeof...(Values), "the message has fewer arguments");
    auto& target = static_cast<typename Wanted::Target&>(object);
    return [&]<size_t... index>(std::index_sequence<index...>) {
        return answerOf([&] { return (target.*handler)(std::get<index>(values)...); });
    }
    (std::make_index_sequence<Wanted::count>());
}

template <UINT message, typename Handler>
auto withArguments(Handler handler) {
    return
        [handler](CCmdTarget& object, const MSG& all) { return call(object, handler, messageArguments<message>(all)); };
}

// The handler's parameter determines the type of the notification's record.
template <typename Handler>
auto withRecord(Handler handler) {
    return [handler](CCmdTarget& object, const MSG& all) {
        if constexpr (Signature<Handler>::count == 0) {
            return call(object, handler, std::tuple());
        } else {
            using Record = std::remove_reference_t<std::tuple_element_t<0, typename Signature<Handler>::Arguments>>;
            return call(object, handler, recordOf<Record>(all));
        }
    };
}

template <typename Handler>
auto withId(Handler handler) {
    return [handler](CCmdTarget& object, const MSG& all) {
        return call(object, handler, std::tuple(UINT(LOWORD(all.wParam))));
    };
}

template <typename Handler>
std::function<void(CCmdTarget&, CCmdUI&)> updater(Handler handler) {
    return [handler](CCmdTarget& object, CCmdUI& ui) {
        (static_cast<typename Signature<Handler>::Target&>(object).*handler)(ui);
    };
}

} // namespace message_map

// ---- the entries ------------------------------------------------------------------------------------------------

template <UINT message, typename Handler>
MessageEntry on(Handler handler) {
    static_assert(message != WM_COMMAND && message != WM_NOTIFY, "take command(), notice() or notify()");
    return {MessageEntry::Message, message, 0, UINT(-1), message_map::withArguments<message>(handler), {}};
}
// For messages whose number is known only at run time. Arguments: (WPARAM, LPARAM).
template <typename Handler>
MessageEntry on(UINT message, Handler handler) {
    return {MessageEntry::Message, message, 0, UINT(-1), message_map::withArguments<WM_NULL>(handler), {}};
}

// Commands of menus, toolbars, shortcuts and clicked buttons. The handler is void OnCopy(), or has the id as parameter.
template <typename Handler>
MessageEntry commands(UINT first, UINT last, Handler handler) {
    return {MessageEntry::Notice, 0, first, last, message_map::withId(handler), {}};
}
template <typename Handler, typename Update>
MessageEntry commands(UINT first, UINT last, Handler handler, Update update) {
    return {MessageEntry::Notice, 0, first, last, message_map::withId(handler), message_map::updater(update)};
}
template <typename... Handlers>
MessageEntry command(UINT id, Handlers... handlers) {
    return commands(id, id, handlers...);
}
// Only updates the appearance of a command that another object handles: void OnUpdateCopy(CCmdUI&).
template <typename Update>
MessageEntry update(UINT id, Update handler) {
    return {MessageEntry::Notice, 0, id, id, {}, message_map::updater(handler)};
}

// Notifications of controls inside of the window: by WM_COMMAND, or by WM_NOTIFY with a record.
template <typename Handler>
MessageEntry notice(int code, UINT id, Handler handler) {
    return {MessageEntry::Notice, UINT(code), id, id, message_map::withId(handler), {}};
}
template <typename Handler>
MessageEntry notify(int code, UINT id, Handler handler) {
    return {MessageEntry::Notify, UINT(code), id, id, message_map::withRecord(handler), {}};
}
template <typename Handler> // from any control
MessageEntry notify(int code, Handler handler) {
    return {MessageEntry::Notify, UINT(code), 0, UINT(-1), message_map::withRecord(handler), {}};
}

// Notifications that a control sends to its parent, but that the control's own object may handle first.
template <UINT message, typename Handler>
MessageEntry reflected(Handler handler) {
    return {MessageEntry::Reflected, message, 0, UINT(-1), message_map::withArguments<message>(handler), {}};
}
template <typename Handler>
MessageEntry reflectedNotice(int code, Handler handler) {
    return {MessageEntry::ReflectedNotice, UINT(code), 0, UINT(-1), message_map::withId(handler), {}};
}
template <typename Handler>
MessageEntry reflectedNotify(int code, Handler handler) {
    return {MessageEntry::ReflectedNotify, UINT(code), 0, UINT(-1), message_map::withRecord(handler), {}};
}
