/*
 * Looks at X11 selection requests before Qt does and answers those for dragged data. The filter
 * accepts only requests for the drag selection, and only after data were offered. give() writes
 * the data into a property of the requesting window, and the filter then sends the notification
 * that tells the requestor where to find them.
 */
#include "platform/desktop/qt_host/drag_requests.h"

#include <xcb/xcb.h>

#include <algorithm>
#include <cstdlib>
#include <ctime>

#include "platform/desktop/qt_host/x11.h"

namespace {
// The difference is taken in 32 bits and then read as signed, so times slightly before and after
// now both give small numbers, even where the counter wraps.
bool isTimeOfDay(xcb_timestamp_t time) {
    constexpr int slack = 10; // seconds by which a timestamp may differ from the time of day
    return std::abs(int32_t(time - uint32_t(std::time(nullptr)))) <= slack;
}

std::string nameOf(xcb_atom_t atom) {
    xcb_connection_t* display = x11::connection();
    const std::unique_ptr<xcb_get_atom_name_reply_t, decltype(&std::free)> reply(
        xcb_get_atom_name_reply(display, xcb_get_atom_name(display, atom), nullptr), std::free);
    return reply ? std::string(xcb_get_atom_name_name(reply.get()), reply->name_len) : std::string();
}
} // namespace

bool DragRequests::nativeEventFilter(const QByteArray&, void* message, qintptr*) {
    const auto& request = *static_cast<const xcb_selection_request_event_t*>(message);
    if ((request.response_type & 0x7F) != XCB_SELECTION_REQUEST) return false;
    if (!data || request.selection != x11::atom("XdndSelection")) return false;
    // The property must be written before the notification is sent, since the requestor reads it
    // on that event.
    const bool isGiven = give(request);
    // A request with the time of day is refused here if we don't have the format, and not passed
    // on, since Qt must not see such a time.
    if (!isGiven && !isTimeOfDay(request.time)) return false; // Qt offers a few more formats, which it converts itself
    xcb_selection_notify_event_t answer = {};
    answer.response_type = XCB_SELECTION_NOTIFY;
    answer.time = request.time;
    answer.requestor = request.requestor;
    answer.selection = request.selection;
    answer.target = request.target;
    // No property means that the request was refused.
    answer.property = isGiven ? request.property : xcb_atom_t(XCB_NONE);
    xcb_send_event(x11::connection(), 0, request.requestor, XCB_EVENT_MASK_NO_EVENT,
                   reinterpret_cast<const char*>(&answer));
    x11::flush();
    return true;
}

bool DragRequests::give(const xcb_selection_request_event_t& request) const {
    const auto answer = [&](xcb_atom_t type, uint8_t bits, size_t count, const void* values) {
        xcb_change_property(x11::connection(), XCB_PROP_MODE_REPLACE, request.requestor, request.property, type, bits,
                            uint32_t(count), values);
        return true;
    };
    const std::vector<std::string> formats = data->formats();
    // This target asks for the list of formats, not for data.
    if (request.target == x11::atom("TARGETS")) {
        std::vector<xcb_atom_t> atoms;
        for (const std::string& format : formats)
            atoms.push_back(x11::atom(format.c_str()));
        return answer(XCB_ATOM_ATOM, 32, atoms.size(), atoms.data());
    }
    const std::string format = nameOf(request.target);
    if (std::ranges::find(formats, format) == formats.end()) return false;
    const std::vector<uint8_t> bytes = data->data(format);
    constexpr size_t restOfRequest = 64;
    // The server gives its limit in units of four bytes. Larger data are refused, since they are
    // written in a single request.
    if (bytes.size() + restOfRequest > size_t(xcb_get_maximum_request_length(x11::connection())) * 4) return false;
    return answer(request.target, 8, bytes.size(), bytes.data());
}
