// Grabs the screen of X11 displays. It uses its own connection and thread, so that it reacts to the key even if the
// program is busy.
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>
#include <xcb/xcb.h>
#include <xcb/xfixes.h>
#define explicit explicit_ // the C header has a field with this name
#include <xcb/xinput.h>
#undef explicit

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <optional>
#include <thread>

#include "platform/shell/screen_grab.h"

namespace {
// XCB allocates replies, events and errors with malloc() and leaves it to the caller to free them.
struct Free {
    void operator()(void* reply) const { std::free(reply); }
};
template <typename Reply>
using Owned = std::unique_ptr<Reply, Free>;

constexpr xcb_keysym_t printKey = 0xFF61;
// The locks are ignored. With any of the other modifiers, the key belongs to the desktop.
constexpr uint16_t alt = XCB_MOD_MASK_1, others = XCB_MOD_MASK_SHIFT | XCB_MOD_MASK_CONTROL | XCB_MOD_MASK_4;
// A grab applies only to the exact set of modifiers, so each combination of Caps Lock and Mod2,
// which is usually Num Lock, needs its own.
constexpr uint16_t locks[] = {0, XCB_MOD_MASK_LOCK, XCB_MOD_MASK_2, XCB_MOD_MASK_LOCK | XCB_MOD_MASK_2};

// takeKey() prepares the connection on the caller's thread and then starts run(), which handles
// the events and calls `pressed` on its own thread. The fields have no lock: they are set before
// the thread starts, and from then on only that thread uses them until giveKeyBack() has joined
// it.
class X11Grabber : public ScreenGrabber {
public:
    Result<void> takeKey(GrabbedPointer wanted, std::function<void(GrabbedScreen)> call) override;
    void giveKeyBack() override;

private:
    xcb_keycode_t keyCode() const;
    bool grabKey() const;
    bool listenForKey();
    void learnModifiers();
    void run();
    void onEvent(const xcb_generic_event_t& event);
    void takeScreen(unsigned keys);
    RECT wholeScreen() const;
    RECT activeWindow() const;
    std::optional<RECT> placeOfFrame(xcb_window_t window) const;
    GrabbedScreen picture(const RECT& place) const;
    void drawPointer(GrabbedScreen& screen, const RECT& place) const;

    xcb_connection_t* display = nullptr;
    xcb_screen_t* root = nullptr;
    xcb_keycode_t key = 0;
    // The server's time of the last release, which tells a repeated press from a new one.
    xcb_timestamp_t released = 0;
    std::array<uint8_t, 256> modifiers{}; // the modifier bits of each key
    unsigned held = 0;                    // the modifiers that are held, if the key couldn't be grabbed
    GrabbedPointer pointer = GrabbedPointer::Hidden;
    std::function<void(GrabbedScreen)> pressed;
    // An eventfd that wakes run() so that it ends. It is open only while the thread exists.
    int stop = -1;
    std::thread thread;
};

// Gives back what an earlier call has taken, then connects anew. Each failure after that closes
// the connection again, which also releases any grab.
Result<void> X11Grabber::takeKey(GrabbedPointer wanted, std::function<void(GrabbedScreen)> call) {
    giveKeyBack();
    // Under Wayland, X11 clients see only windows of their own kind, and get keys only while one of them is active.
    if (std::getenv("WAYLAND_DISPLAY")) return Error{-1, "this desktop keeps its screen to itself"};
    display = xcb_connect(nullptr, nullptr);
    // xcb_connect() doesn't return null on failure but a connection in an error state, which must
    // be closed like any other.
    if (xcb_connection_has_error(display)) {
        giveKeyBack();
        return Error{-1, "there is no display"};
    }
    // Points into memory of the connection, so it is valid only until that is closed.
    root = xcb_setup_roots_iterator(xcb_get_setup(display)).data;
    key = keyCode();
    // Listening is tried only if the grab fails. With both, one press would be reported twice.
    if (!key || (!grabKey() && !listenForKey())) {
        giveKeyBack();
        return Error{-1, "another program has the Print Screen key"};
    }
    // A client must ask for the version before it uses other XFixes requests. Without an answer,
    // the pointer is left out of the pictures.
    const Owned<xcb_xfixes_query_version_reply_t> version(
        xcb_xfixes_query_version_reply(display, xcb_xfixes_query_version(display, 1, 0), nullptr));
    pointer = version ? wanted : GrabbedPointer::Hidden;
    pressed = std::move(call);
    stop = eventfd(0, EFD_CLOEXEC);
    // Must come last, because run() reads the fields that are set above.
    thread = std::thread([this] { run(); });
    return {};
}

// Closing the connection releases the key.
void X11Grabber::giveKeyBack() {
    // The order matters: the thread uses `stop` and `display` until it is joined, so both are
    // closed after that. Calling this again, or before any takeKey(), does nothing. It must not be
    // called from `pressed`, since the thread would then wait for itself.
    if (thread.joinable()) {
        eventfd_write(stop, 1);
        thread.join();
        close(stop);
    }
    if (display) xcb_disconnect(std::exchange(display, nullptr));
}

xcb_keycode_t X11Grabber::keyCode() const {
    const xcb_setup_t* keys = xcb_get_setup(display);
    // Key codes lie between 8 and 255, so there are at most 248, which fits into a byte.
    const auto count = uint8_t(keys->max_keycode - keys->min_keycode + 1);
    const Owned<xcb_get_keyboard_mapping_reply_t> map(
        xcb_get_keyboard_mapping_reply(display, xcb_get_keyboard_mapping(display, keys->min_keycode, count), nullptr));
    if (!map || !map->keysyms_per_keycode) return 0;
    const xcb_keysym_t* first = xcb_get_keyboard_mapping_keysyms(map.get());
    const xcb_keysym_t* last = first + xcb_get_keyboard_mapping_keysyms_length(map.get());
    const xcb_keysym_t* found = std::find(first, last, printKey);
    // The map lists the same number of symbols for each key code in turn. With codes from 8 and 7
    // symbols each, a match at index 695 gives 8 + 695 / 7 = 107.
    return found == last ? 0 : xcb_keycode_t(keys->min_keycode + (found - first) / map->keysyms_per_keycode);
}

// Grabs the key alone and with Alt, each with the four states of the locks, which makes eight
// grabs. If one is refused, all are released, so the key is never held for only some of them.
bool X11Grabber::grabKey() const {
    bool isFree = true;
    for (const uint16_t held : {uint16_t(0), alt})
        for (const uint16_t lock : locks) {
            // The asynchronous modes keep the keyboard running for everyone while the key is held
            // down.
            const auto cookie = xcb_grab_key_checked(display, false, root->root, held | lock, key, XCB_GRAB_MODE_ASYNC,
                                                     XCB_GRAB_MODE_ASYNC);
            isFree &= !Owned<xcb_generic_error_t>(xcb_request_check(display, cookie));
        }
    if (!isFree) xcb_ungrab_key(display, key, root->root, XCB_MOD_MASK_ANY);
    return isFree;
}

// If another program has grabbed the key, as most desktops do, this only listens for it. Then both programs react.
bool X11Grabber::listenForKey() {
    // From version 2.1 on, raw events arrive even if another client has grabbed the key.
    const Owned<xcb_input_xi_query_version_reply_t> version(
        xcb_input_xi_query_version_reply(display, xcb_input_xi_query_version(display, 2, 2), nullptr));
    if (!version || version->major_version < 2) return false;
    // The request expects the mask right behind its head, which counts it as one unit of 32 bits.
    // The struct keeps both together in memory.
    const struct {
        xcb_input_event_mask_t head;
        uint32_t mask;
    } wanted{{XCB_INPUT_DEVICE_ALL_MASTER, 1},
             XCB_INPUT_XI_EVENT_MASK_RAW_KEY_PRESS | XCB_INPUT_XI_EVENT_MASK_RAW_KEY_RELEASE};
    // Needed before the first event, since onEvent() works out the held modifiers from this table.
    learnModifiers();
    const auto cookie = xcb_input_xi_select_events_checked(display, root->root, 1, &wanted.head);
    return !Owned<xcb_generic_error_t>(xcb_request_check(display, cookie));
}

// Turns the server's list of keys for each modifier into a table of modifiers for each key. With 4
// keys per modifier, the entries 12 to 15 belong to bit 3, whose value 8 is XCB_MOD_MASK_1. A code
// of 0 is an unused entry.
void X11Grabber::learnModifiers() {
    held = 0;
    modifiers = {};
    const Owned<xcb_get_modifier_mapping_reply_t> map(
        xcb_get_modifier_mapping_reply(display, xcb_get_modifier_mapping(display), nullptr));
    if (!map) return;
    const xcb_keycode_t* codes = xcb_get_modifier_mapping_keycodes(map.get());
    for (int bit = 0; bit < 8; ++bit)
        for (int i = 0; i < map->keycodes_per_modifier; ++i, ++codes)
            if (*codes) modifiers[*codes] |= uint8_t(1 << bit);
}

void X11Grabber::run() {
    pollfd waited[] = {{xcb_get_file_descriptor(display), POLLIN, 0}, {stop, POLLIN, 0}};
    while (!xcb_connection_has_error(display)) {
        // All events are taken before waiting. While takeScreen() waits for replies, XCB may read
        // events into its own queue, and poll() wouldn't wake up for those.
        while (const Owned<xcb_generic_event_t> event{xcb_poll_for_event(display)})
            onEvent(*event);
        // Waits without a time limit for the server or for `stop`. If the connection breaks, the
        // loop's condition ends it.
        poll(waited, 2, -1);
        if (waited[1].revents) return;
    }
}

void X11Grabber::onEvent(const xcb_generic_event_t& event) {
    // The top bit only marks events that another client has sent.
    const int type = event.response_type & 0x7F;
    // These come from grabKey(), which asks for this one key, so the key code needs no test.
    if (type == XCB_KEY_PRESS || type == XCB_KEY_RELEASE) {
        const auto& now = reinterpret_cast<const xcb_key_press_event_t&>(event);
        // While a key is held, X11 repeats it as a release and a press with the same time.
        if (type == XCB_KEY_RELEASE)
            released = now.time;
        else if (now.time != released)
            takeScreen(now.state);
    }
    const auto& raw = reinterpret_cast<const xcb_input_raw_key_press_event_t&>(event);
    // The type is tested first, because other events don't have these fields. A larger code would
    // lie outside `modifiers`. Repeated presses are skipped, so holding the key takes one picture.
    if (type != XCB_GE_GENERIC || raw.detail > 255 || raw.flags & XCB_INPUT_KEY_EVENT_FLAGS_KEY_REPEAT) return;
    // Raw events don't contain the modifiers.
    if (raw.event_type == XCB_INPUT_RAW_KEY_RELEASE) held &= ~unsigned(modifiers[raw.detail]);
    if (raw.event_type != XCB_INPUT_RAW_KEY_PRESS) return;
    held |= modifiers[raw.detail];
    // With Alt, `held` is 8 and shares no bit with `others`, so the active window is taken. With
    // Control it is 4, and the press is ignored.
    if (raw.detail == key && !(held & others)) takeScreen(held);
}

void X11Grabber::takeScreen(unsigned keys) {
    const RECT place = keys & alt ? activeWindow() : wholeScreen();
    GrabbedScreen screen = picture(place);
    // Without a picture the press has no effect, and `pressed` isn't called.
    if (screen.pixels.empty()) return;
    if (pointer == GrabbedPointer::Drawn) drawPointer(screen, place);
    pressed(std::move(screen));
}

// Asks the server, since `root` keeps the size that the screen had when the connection was opened.
RECT X11Grabber::wholeScreen() const {
    const Owned<xcb_get_geometry_reply_t> now(
        xcb_get_geometry_reply(display, xcb_get_geometry(display, root->root), nullptr));
    return now ? RECT{0, 0, now->width, now->height} : RECT{};
}

// Asks for the window that the window manager calls active, then for the one with the input focus.
// If neither has a place on the screen, the whole screen is taken.
RECT X11Grabber::activeWindow() const {
    constexpr char name[] = "_NET_ACTIVE_WINDOW";
    const RECT whole = wholeScreen();
    xcb_window_t active = XCB_WINDOW_NONE;
    // Doesn't create the name if it is unknown to the server. The length leaves out the final
    // zero.
    const Owned<xcb_intern_atom_reply_t> atom(
        xcb_intern_atom_reply(display, xcb_intern_atom(display, true, sizeof name - 1, name), nullptr));
    if (atom && atom->atom) {
        // Offset and length count units of 32 bits, so one unit is the 4 bytes of a window's
        // number.
        const auto cookie = xcb_get_property(display, false, root->root, atom->atom, XCB_ATOM_WINDOW, 0, 1);
        const Owned<xcb_get_property_reply_t> value(xcb_get_property_reply(display, cookie, nullptr));
        if (value && xcb_get_property_value_length(value.get()) == 4)
            std::memcpy(&active, xcb_get_property_value(value.get()), sizeof active);
    }
    if (!active) {
        const Owned<xcb_get_input_focus_reply_t> focus(
            xcb_get_input_focus_reply(display, xcb_get_input_focus(display), nullptr));
        if (focus) active = focus->focus;
    }
    const RECT found = placeOfFrame(active).value_or(whole);
    // The server refuses pictures that reach beyond the screen. A window from -20 to 300 is cut to
    // 0 to 300.
    const RECT seen{std::max(found.left, 0), std::max(found.top, 0), std::min(found.right, whole.right),
                    std::min(found.bottom, whole.bottom)};
    return seen.empty() ? whole : seen;
}

// Includes the frame that the window manager has added.
std::optional<RECT> X11Grabber::placeOfFrame(xcb_window_t window) const {
    // Climbs to the ancestor directly below the root, whose position is therefore relative to the
    // screen. Nothing is returned if the window is gone or is the root itself.
    for (;;) {
        const Owned<xcb_query_tree_reply_t> tree(
            xcb_query_tree_reply(display, xcb_query_tree(display, window), nullptr));
        if (!tree || !tree->parent) return {};
        if (tree->parent == root->root) break;
        window = tree->parent;
    }
    const Owned<xcb_get_geometry_reply_t> at(
        xcb_get_geometry_reply(display, xcb_get_geometry(display, window), nullptr));
    if (!at) return {};
    // The position is the outer corner of the border, but the width doesn't include it. At 10,
    // with a width of 100 and a border of 2, the right edge is 10 + 100 + 4 = 114.
    const int border = 2 * at->border_width;
    return RECT{at->x, at->y, at->x + at->width + border, at->y + at->height + border};
}

GrabbedScreen X11Grabber::picture(const RECT& place) const {
    const auto cookie = xcb_get_image(display, XCB_IMAGE_FORMAT_Z_PIXMAP, root->root, int16_t(place.left),
                                      int16_t(place.top), uint16_t(place.width()), uint16_t(place.height()), ~0u);
    const Owned<xcb_get_image_reply_t> reply(xcb_get_image_reply(display, cookie, nullptr));
    // Four bytes for each pixel, so 1920 x 1080 needs 8294400. If the display uses fewer bits, the
    // data is too short and the result is empty.
    const size_t size = size_t(place.width()) * size_t(place.height()) * 4;
    if (!reply || size_t(xcb_get_image_data_length(reply.get())) < size) return {};
    const uint8_t* bytes = xcb_get_image_data(reply.get());
    return {place.width(), place.height(), {bytes, bytes + size}};
}

void X11Grabber::drawPointer(GrabbedScreen& screen, const RECT& place) const {
    const Owned<xcb_xfixes_get_cursor_image_reply_t> shape(
        xcb_xfixes_get_cursor_image_reply(display, xcb_xfixes_get_cursor_image(display), nullptr));
    if (!shape || !place.contains(POINT{shape->x, shape->y})) return;
    const uint32_t* from = xcb_xfixes_get_cursor_image_cursor_image(shape.get());
    // The pointer's position is that of its hot spot. At x = 500 with the hot spot at 4 and
    // `place` starting at 100, the image starts at 396.
    const int left = shape->x - shape->xhot - place.left, top = shape->y - shape->yhot - place.top;
    for (int y = top; y < top + shape->height; ++y)
        for (int x = left; x < left + shape->width; ++x, ++from) {
            // Must not leave the loop, because `from` has to advance over the hidden pixels, too.
            if (x < 0 || y < 0 || x >= screen.width || y >= screen.height) continue;
            uint8_t* to = &screen.pixels[(size_t(y) * size_t(screen.width) + size_t(x)) * 4];
            const unsigned rest = 255 - (*from >> 24); // the pointer's colours are premultiplied
            // With an opacity of 128, a pointer colour of 100 and a screen colour of 200, `rest`
            // is 127 and the result 100 + (200 * 127 + 127) / 255 = 200. Adding 127 rounds to the
            // nearest number.
            for (int i = 0; i < 3; ++i)
                to[i] = uint8_t(std::min(255U, (*from >> (8 * i) & 255) + (to[i] * rest + 127) / 255));
        }
}
} // namespace

extern "C" [[gnu::visibility("default")]] ScreenGrabber* screenGrabber() {
    // Never destroyed: when static objects are destroyed, the display is closed already.
    static auto* const grabber = new X11Grabber;
    return grabber;
}
