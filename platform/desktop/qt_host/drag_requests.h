// Answers some of those who ask for what is dragged. File managers of the libfm family stamp their questions with the
// time of day in place of the display's. Qt refuses most of them, and believes the time: every later claim to the
// clipboard would bear it, and the display ignore them all.
#pragma once

#include <QAbstractNativeEventFilter>

#include <memory>

#include "platform/windows/host.h"

struct xcb_selection_request_event_t;

class DragRequests : public QAbstractNativeEventFilter {
public:
    void offer(std::shared_ptr<HostData> newData) { data = std::move(newData); } // until the next drag
    bool nativeEventFilter(const QByteArray& kind, void* message, qintptr* result) override;

private:
    bool give(const xcb_selection_request_event_t& request) const;

    std::shared_ptr<HostData> data;
};
