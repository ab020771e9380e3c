/*
 * Keeps input in one deque sorted by ascending number and hands it out as messages on request. The
 * add functions append entries, though a move may replace the last one and an activation gain may
 * remove the loss before it. next() walks the entries by number, carries out actions and
 * activations itself once they are at the front, and gives the others to makeMessage(). If no
 * entry yields a message, a stale pointer position may still produce a mouse move.
 */
#include "platform/windows/input_queue.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/windows/desktop_link.h"
#include "platform/windows/focus.h"
#include "platform/windows/modal_loop.h"

InputQueue& InputQueue::instance() {
    static InputQueue queue;
    return queue;
}

void InputQueue::push(uint64_t surface, decltype(Event::what) what) {
    events.push_back({nextOrder++, surface, std::move(what)});
}

void InputQueue::add(uint64_t surface, const HostPointer& event) {
    // Only the very last entry is replaced, and it keeps its number. Move 10, move 20, press, move
    // 30 thus becomes move 20, press, move 30, so a press still finds the pointer where it was.
    if (event.action == PointerAction::Move && !events.empty()) {
        Event& last = events.back();
        auto* before = std::get_if<HostPointer>(&last.what);
        if (before && before->action == PointerAction::Move && last.surface == surface) {
            *before = event;
            return;
        }
    }
    push(surface, event);
}

void InputQueue::add(uint64_t surface, const HostKey& event) { push(surface, event); }

void InputQueue::addText(uint64_t surface, const std::string& text) {
    // There is no increment here because nextCodePoint() advances the position itself.
    for (size_t position = 0; position < text.size();)
        push(surface, Composed{nextCodePoint(text, position), uint32_t(windowClock())});
}

void InputQueue::addAction(std::function<void()> action) { push(0, std::move(action)); }

// If the activation moves between two windows of this program, the desktop reports a loss and a gain. The program as a
// whole stays in front.
void InputQueue::addActivation(uint64_t surface, bool active) {
    if (active && !events.empty()) {
        auto* before = std::get_if<Activation>(&events.back().what);
        if (before && !before->active) events.pop_back();
    }
    push(surface, Activation{active});
}

void InputQueue::drop(uint64_t order) {
    std::erase_if(events, [&](const Event& event) { return event.order == order; });
}

namespace {
// Wakes modal loops, which check after each message whether they have ended.
void wakeLoop() { MessageQueue::current().post(nullptr, WM_NULL); }
} // namespace

bool InputQueue::next(const MessageFilter& filter, bool remove, MSG& message) {
    if (haveItemsMoved && filter.all() && !RunningWork()) {
        haveItemsMoved = false;
        // Everything queued so far has a number below nextOrder, so this separates old clicks from
        // those that come later.
        firstAfterMove = nextOrder;
    }
    // Window procedures that are called in between may take events from the queue. So each step continues after the
    // number of the last event, not after its index.
    uint64_t seen = 0;
    for (;;) {
        auto found = std::ranges::find_if(events, [&](const Event& event) { return event.order > seen; });
        if (found == events.end()) break;
        bool first = found == events.begin();
        // A copy, since the entry may leave the deque while it is being handled.
        Event event = *found;
        seen = event.order;

        if (auto* action = std::get_if<std::function<void()>>(&event.what)) {
            if (!first) continue;
            // Dropped before it runs: the action may start a message loop of its own, which would
            // otherwise find and run it again.
            drop(event.order);
            (*action)();
            wakeLoop();
            continue;
        }
        if (auto* activation = std::get_if<Activation>(&event.what)) {
            if (!first) continue;
            drop(event.order);
            Focus::instance().hostActivated(windowOfSurface(event.surface), activation->active);
            wakeLoop();
            continue;
        }
        Outcome outcome = makeMessage(event, filter, remove, message);
        if (outcome == Outcome::Later) continue;
        // An entry that yields nothing goes even when the caller only peeks. One for later stays,
        // and the search continues behind it.
        if (outcome == Outcome::Nothing || remove) drop(event.order);
        if (outcome == Outcome::Message) return true;
    }

    if (!pointerStale) return false;
    if (remove) pointerStale = false;
    if (!pointerInside || !events.empty()) return false;
    HostPointer still = lastPointer;
    still.action = PointerAction::Move;
    HWND before = entered;
    Event event{0, lastSurface, still};
    // A window that already had the pointer gets no message, since for it nothing has changed.
    return makeMessage(event, filter, remove, message) == Outcome::Message && message.hwnd != before;
}

InputQueue::Outcome InputQueue::makeMessage(const Event& event, const MessageFilter& filter, bool remove,
                                            MSG& message) {
    if (std::holds_alternative<HostPointer>(event.what)) return pointerMessage(event, filter, remove, message);
    if (std::holds_alternative<HostKey>(event.what)) return keyMessage(event, filter, remove, message);
    return characterMessage(event, filter, message);
}

void InputQueue::forget(HWND window) {
    if (entered == window) entered = nullptr;
    if (lastPress.window == window) lastPress.window = nullptr;
    if (lastPress.under == window) lastPress.under = nullptr;
    if (lastPress.dialog == window) lastPress.dialog = nullptr;
    if (wheelWindow == window) wheelWindow = nullptr;
    refreshPointer();
}

void InputQueue::putBackPointer() {
    lastPress = {}; // a third click must not count as another double click
    // Takes the number just below the front, so the deque stays sorted, as the search in next()
    // requires. If the front is 2^32 + 5, the event gets 2^32 + 4.
    uint64_t order = events.empty() ? nextOrder++ : events.front().order - 1;
    events.push_front({order, lastSurface, lastPointer});
}
