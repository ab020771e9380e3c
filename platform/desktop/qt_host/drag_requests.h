// Answers some requests for dragged data in place of Qt. File managers based on libfm use the time of day as timestamp
// of their requests, not the time of the X server. Qt would refuse most of these requests. It would also use the
// timestamp for all later claims of the clipboard, which the X server would then ignore.
#pragma once

#include <QAbstractNativeEventFilter>

#include <memory>

#include "platform/windows/host.h"

struct xcb_selection_request_event_t;

class DragRequests : public QAbstractNativeEventFilter {
public:
    void offer(std::shared_ptr<HostData> newData) { data = std::move(newData); } // valid until the next drag
    bool nativeEventFilter(const QByteArray& kind, void* message, qintptr* result) override;

private:
    bool give(const xcb_selection_request_event_t& request) const;

    std::shared_ptr<HostData> data;
};
