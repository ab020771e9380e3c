// Mouse pointers, kept because making one costs more than the messages that ask for it.
#pragma once

#include <QCursor>

#include <map>

#include "platform/windows/host.h"

class Cursors {
public:
    static QCursor stock(int number); // StockCursor; -1 hides the pointer
    const QCursor& picture(const HostBuffer& picture, POINT hotSpot);

private:
    std::map<size_t, QCursor> made; // by a hash of all that makes them up
};

QImage imageWithAlpha(const HostBuffer& picture); // a copy
