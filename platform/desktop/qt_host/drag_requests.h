// Answers requests for dragged data in place of Qt, which refuses them if it doesn't know their timestamp. File
// managers based on libfm use the time of day, and GNOME's compositor a time of its own. Qt would also use the time of
// day for all later claims of the clipboard, which the X server would then ignore.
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
