/*
 * Talks to the X server over Qt's own connection, past Qt. Questions wait for their reply, which
 * costs a round trip, and a missing reply counts as "no" or "nothing". Wishes to the window
 * manager all go through askManager(), which sends them at once. Changes to a window's background
 * or owner are only queued, so a caller that needs them on the screen soon must call flush().
 */
#include "platform/desktop/qt_host/x11.h"

#include <xcb/xcb.h>
#define explicit explicit_ // this C header uses a C++ keyword as the name of a field
#include <xcb/xinput.h>
#undef explicit

#include <QGuiApplication>
#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <memory>

namespace x11 {
namespace {
// xcb allocates replies with malloc, so they must go back through free, not delete. A null reply
// is fine, since unique_ptr then calls nothing.
struct Free {
    void operator()(void* reply) const { std::free(reply); }
};
template <typename Reply>
using Owned = std::unique_ptr<Reply, Free>;

// The first screen of the connection. The structure belongs to the connection and mustn't be
// freed.
xcb_screen_t* screen(xcb_connection_t* display) { return xcb_setup_roots_iterator(xcb_get_setup(display)).data; }

// XInput 2 addresses grabs to a device, so the number of the master pointer is needed. With
// several, the first one listed is taken.
uint16_t masterPointer(xcb_connection_t* display) {
    Owned<xcb_input_xi_query_device_reply_t> reply(xcb_input_xi_query_device_reply(
        display, xcb_input_xi_query_device(display, XCB_INPUT_DEVICE_ALL_MASTER), nullptr));
    if (!reply) return 0;
    for (auto it = xcb_input_xi_query_device_infos_iterator(reply.get()); it.rem; xcb_input_xi_device_info_next(&it))
        if (it.data->type == XCB_INPUT_DEVICE_TYPE_MASTER_POINTER) return it.data->deviceid;
    return 0;
}

// Reads one 32-bit value. A property that doesn't exist still gives a reply, but with length 0,
// hence the check for 4 bytes before the value is read.
xcb_window_t windowNamedBy(xcb_atom_t property, xcb_window_t window, xcb_connection_t* display) {
    auto cookie = xcb_get_property(display, false, window, property, XCB_ATOM_WINDOW, 0, 1);
    Owned<xcb_get_property_reply_t> reply(xcb_get_property_reply(display, cookie, nullptr));
    if (!reply || xcb_get_property_value_length(reply.get()) < 4) return XCB_WINDOW_NONE;
    return *static_cast<xcb_window_t*>(xcb_get_property_value(reply.get()));
}

// By convention, such a message names the window it is about but is sent to the root window, with
// the two substructure masks, because the window manager listens there. Values that the caller
// leaves out are 0.
void askManager(QWindow& window, const char* request, std::array<uint32_t, 3> data) {
    auto* display = connection();
    if (!display) return;
    xcb_client_message_event_t message = {};
    message.response_type = XCB_CLIENT_MESSAGE;
    message.format = 32;
    message.window = xcb_window_t(window.winId());
    message.type = atom(request);
    std::ranges::copy(data, message.data.data32);
    xcb_send_event(display, false, screen(display)->root,
                   XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                   reinterpret_cast<const char*>(&message));
    xcb_flush(display);
}
} // namespace

xcb_connection_t* connection() {
    auto* native = qApp->nativeInterface<QNativeInterface::QX11Application>();
    return native ? native->connection() : nullptr;
}

uint32_t atom(const char* name) {
    auto* display = connection();
    if (!display) return XCB_ATOM_NONE;
    // `true` means that the atom is only looked up, not created. An atom that nobody has made
    // gives XCB_ATOM_NONE.
    auto cookie = xcb_intern_atom(display, true, uint16_t(std::strlen(name)), name);
    Owned<xcb_intern_atom_reply_t> reply(xcb_intern_atom_reply(display, cookie, nullptr));
    return reply ? reply->atom : xcb_atom_t(XCB_ATOM_NONE);
}

void flush() {
    if (auto* display = connection()) xcb_flush(display);
}

void setBackground(QWindow& window, COLORREF color) {
    auto* display = connection();
    if (!display) return;
    // COLORREF has red in the lowest byte, the pixel has it in the third: RGB(255, 128, 0) is
    // 0x0080FF and becomes 0xFF8000.
    uint32_t pixel = uint32_t(GetRValue(color)) << 16 | uint32_t(GetGValue(color)) << 8 | GetBValue(color);
    xcb_change_window_attributes(display, xcb_window_t(window.winId()), XCB_CW_BACK_PIXEL, &pixel);
}

void removeBackground(QWindow& window) {
    const uint32_t none = XCB_BACK_PIXMAP_NONE;
    if (auto* display = connection())
        xcb_change_window_attributes(display, xcb_window_t(window.winId()), XCB_CW_BACK_PIXMAP, &none);
}

// X has no question for this, so the window grabs the pointer again. A program may repeat its own
// grab, while a grab by another one gives a status other than success. Note the side effect: if
// the pointer was free, it is captured after the call.
bool holdsPointer(QWindow& window) {
    auto* display = connection();
    if (!display) return false;
    // A repeated grab replaces the event mask of the earlier one, so every kind of event needed
    // during the capture must be listed here.
    const uint32_t mask = XCB_INPUT_XI_EVENT_MASK_BUTTON_PRESS | XCB_INPUT_XI_EVENT_MASK_BUTTON_RELEASE |
                          XCB_INPUT_XI_EVENT_MASK_MOTION | XCB_INPUT_XI_EVENT_MASK_ENTER |
                          XCB_INPUT_XI_EVENT_MASK_LEAVE;
    auto cookie = xcb_input_xi_grab_device(display, xcb_window_t(window.winId()), XCB_CURRENT_TIME, XCB_CURSOR_NONE,
                                           masterPointer(display), XCB_INPUT_GRAB_MODE_22_ASYNC,
                                           XCB_INPUT_GRAB_MODE_22_ASYNC, true, 1, &mask);
    Owned<xcb_input_xi_grab_device_reply_t> reply(xcb_input_xi_grab_device_reply(display, cookie, nullptr));
    return reply && reply->status == XCB_GRAB_STATUS_SUCCESS;
}

bool hasWindowManager() {
    auto* display = connection();
    if (!display) return false;
    xcb_atom_t check = atom("_NET_SUPPORTING_WM_CHECK");
    if (check == XCB_ATOM_NONE) return false;
    const auto ask = [&](xcb_window_t window) { return windowNamedBy(check, window, display); };
    // If the window manager has crashed, the property of the root window still exists, but the window that it names
    // doesn't.
    xcb_window_t manager = ask(screen(display)->root);
    // A living manager's window carries the same property, naming itself. This also rules out a
    // number that meanwhile belongs to some other window, which lacks the property.
    return manager != XCB_WINDOW_NONE && ask(manager) == manager;
}

void minimize(QWindow& window) {
    constexpr uint32_t iconic = 3;
    askManager(window, "WM_CHANGE_STATE", {iconic});
}

void endMove(QWindow& window) {
    // The first two values are the pointer's position, which doesn't matter for cancelling; the
    // third is the action.
    constexpr uint32_t cancel = 11;
    askManager(window, "_NET_WM_MOVERESIZE", {0, 0, cancel});
}

void takeFront(QWindow& window) {
    constexpr uint32_t fromTaskbar = 2;
    askManager(window, "_NET_ACTIVE_WINDOW", {fromTaskbar, XCB_CURRENT_TIME});
}

bool isOtherInFront() {
    auto* display = connection();
    if (!display) return false;
    const xcb_window_t active = windowNamedBy(atom("_NET_ACTIVE_WINDOW"), screen(display)->root, display);
    // Compares the connection's part of the number, since the window may be one of ours that was closed a moment ago.
    const xcb_setup_t* own = xcb_get_setup(display);
    // The server gives each connection a range of numbers. With base 0x04600000 and mask
    // 0x001FFFFF, window 0x04600007 masks to 0x04600000 and is ours; 0x04800007 gives 0x04800000
    // and is another's. No active window counts as no other program.
    return active != XCB_WINDOW_NONE && (active & ~own->resource_id_mask) != own->resource_id_base;
}

void demandNoAttention(QWindow& window) {
    constexpr uint32_t remove = 0;
    askManager(window, "_NET_WM_STATE", {remove, atom("_NET_WM_STATE_DEMANDS_ATTENTION")});
}

void setOwner(QWindow& window, QWindow& owner) {
    auto* display = connection();
    if (!display) return;
    const auto number = xcb_window_t(owner.winId());
    // Replaces an earlier owner, if there is one.
    xcb_change_property(display, XCB_PROP_MODE_REPLACE, xcb_window_t(window.winId()), XCB_ATOM_WM_TRANSIENT_FOR,
                        XCB_ATOM_WINDOW, 32, 1, &number);
}

// `event` must point to a whole xcb event. The top bit of response_type only marks events sent by
// other programs, so it is masked out before comparing.
uint32_t windowOfPress(const void* event) {
    const auto& press = *static_cast<const xcb_input_button_press_event_t*>(event);
    const bool isPress = (press.response_type & 0x7F) == XCB_GE_GENERIC && press.event_type == XCB_INPUT_BUTTON_PRESS;
    return isPress ? press.event : xcb_window_t(XCB_WINDOW_NONE);
}

bool keyIsDown(int keyCode) {
    auto* display = connection();
    // X key codes run from 8 to 255. The check also keeps the index below within the 32 bytes of
    // the reply.
    if (!display || keyCode < 8 || keyCode > 255) return false;
    Owned<xcb_query_keymap_reply_t> reply(xcb_query_keymap_reply(display, xcb_query_keymap(display), nullptr));
    // One bit for each key: code 38 is bit 6 of byte 4.
    return reply && (reply->keys[keyCode / 8] >> (keyCode % 8) & 1);
}

int keyCodeOf(uint32_t keySymbol) {
    auto* display = connection();
    if (!display) return 0;
    const xcb_setup_t* keys = xcb_get_setup(display);
    // At most 8 to 255, thus 248, which fits into 8 bits.
    const auto count = uint8_t(keys->max_keycode - keys->min_keycode + 1);
    Owned<xcb_get_keyboard_mapping_reply_t> reply(
        xcb_get_keyboard_mapping_reply(display, xcb_get_keyboard_mapping(display, keys->min_keycode, count), nullptr));
    if (!reply || !reply->keysyms_per_keycode) return 0;
    const xcb_keysym_t* first = xcb_get_keyboard_mapping_keysyms(reply.get());
    const xcb_keysym_t* last = first + xcb_get_keyboard_mapping_keysyms_length(reply.get());
    const xcb_keysym_t* found = std::find(first, last, keySymbol);
    // The table holds a fixed number of symbols for each key, one key after another. With 7 for
    // each and a lowest code of 8, a match at index 212 belongs to key 8 + 212 / 7 = 38. Which
    // modifiers the symbol needs is lost by the division.
    return found == last ? 0 : keys->min_keycode + int(found - first) / reply->keysyms_per_keycode;
}

std::vector<uint8_t> screenPixels(const RECT& place) {
    // X coordinates have 16 bits with sign, so larger places are refused. These cases give an
    // empty vector; later failures give the full size filled with zeros, so callers can rely on
    // the size once the place is valid.
    if (place.empty() || place.width() > 32767 || place.height() > 32767) return {};
    std::vector<uint8_t> pixels(size_t(place.width()) * size_t(place.height()) * 4);
    auto* display = connection();
    if (!display) return pixels;
    const xcb_window_t root = screen(display)->root;
    // Asked each time, since screen() keeps the size that the root window had when the connection was opened.
    const Owned<xcb_get_geometry_reply_t> whole(
        xcb_get_geometry_reply(display, xcb_get_geometry(display, root), nullptr));
    if (!whole) return pixels;
    // The server refuses the whole image if any part lies outside the root window, so only the
    // visible part is requested.
    const RECT seen = {std::max(place.left, 0), std::max(place.top, 0), std::min<LONG>(place.right, whole->width),
                       std::min<LONG>(place.bottom, whole->height)};
    if (seen.empty()) return pixels;
    auto cookie = xcb_get_image(display, XCB_IMAGE_FORMAT_Z_PIXMAP, root, int16_t(seen.left), int16_t(seen.top),
                                uint16_t(seen.width()), uint16_t(seen.height()), ~0u);
    Owned<xcb_get_image_reply_t> reply(xcb_get_image_reply(display, cookie, nullptr));
    const size_t rowBytes = size_t(seen.width()) * 4;
    // The copy below takes 4 bytes for each pixel. A screen with 16 bits for each pixel sends
    // about half of that, and reading on would pass the end of the reply.
    if (!reply || size_t(xcb_get_image_data_length(reply.get())) < rowBytes * size_t(seen.height())) return pixels;
    const uint8_t* from = xcb_get_image_data(reply.get());
    // Where the visible part begins in the result. For a place 100 wide at left -10, top -5, the
    // screen's corner lands in row 5, column 10: (5 * 100 + 10) * 4 = byte 2040.
    uint8_t* to =
        pixels.data() + (size_t(seen.top - place.top) * size_t(place.width()) + size_t(seen.left - place.left)) * 4;
    for (int y = 0; y < seen.height(); ++y)
        std::memcpy(to + size_t(y) * size_t(place.width()) * 4, from + size_t(y) * rowBytes, rowBytes);
    return pixels;
}

} // namespace x11
