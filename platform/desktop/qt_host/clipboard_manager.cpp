/*
 * Asks the clipboard manager of an X11 desktop to save the clipboard, and waits up to three
 * seconds for its answer. The request needs a window to which the answer can be addressed, so a
 * tiny one is created for it. The filter is installed before the request is sent, and sees the
 * answer while the waiting loop handles Qt's events.
 */
#include "platform/desktop/qt_host/clipboard_manager.h"

#include <xcb/xcb.h>

#include <QAbstractNativeEventFilter>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <cstdlib>
#include <memory>

#include "platform/desktop/qt_host/x11.h"

namespace {

// Receives the clipboard manager's answer, which is sent to a window that Qt doesn't know.
class Answer : public QAbstractNativeEventFilter {
public:
    // The filter works as long as this object lives; Qt's base class removes it on destruction.
    explicit Answer(xcb_window_t window)
        : window(window) {
        qApp->installNativeEventFilter(this);
    }
    bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override {
        const auto* event = static_cast<const xcb_selection_notify_event_t*>(message);
        // The mask removes the bit that marks events sent by another client. Answers to selection
        // requests are sent that way, so they wouldn't match without it.
        if ((event->response_type & 0x7F) != XCB_SELECTION_NOTIFY || event->requestor != window) return false;
        came = true;
        return true;
    }
    bool came = false;

private:
    const xcb_window_t window;
};

} // namespace

void handOverClipboard() {
    xcb_connection_t* display = x11::connection();
    const xcb_atom_t manager = x11::atom("CLIPBOARD_MANAGER"), saveTargets = x11::atom("SAVE_TARGETS");
    if (!display || manager == XCB_ATOM_NONE || saveTargets == XCB_ATOM_NONE) return;
    std::unique_ptr<xcb_get_selection_owner_reply_t, decltype(&std::free)> owner(
        xcb_get_selection_owner_reply(display, xcb_get_selection_owner(display, manager), nullptr), std::free);
    // Without an owner of this selection, no clipboard manager is running.
    if (!owner || owner->owner == XCB_WINDOW_NONE) return;

    const xcb_window_t window = xcb_generate_id(display);
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(display)).data->root;
    xcb_create_window(display, XCB_COPY_FROM_PARENT, window, root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                      XCB_COPY_FROM_PARENT, 0, nullptr);
    Answer answer(window);
    xcb_convert_selection(display, window, manager, saveTargets, XCB_ATOM_NONE, XCB_CURRENT_TIME);
    xcb_flush(display);
    constexpr int patience = 3000; // in milliseconds; meanwhile Qt answers the requests of the clipboard manager
    QElapsedTimer clock;
    // Each round is limited to 50 ms, so that the loop can check the answer and the time.
    for (clock.start(); !answer.came && clock.elapsed() < patience;)
        QCoreApplication::processEvents(QEventLoop::AllEvents, 50);
    xcb_destroy_window(display, window);
}
