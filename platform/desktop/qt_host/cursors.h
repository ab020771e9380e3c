// A cache of mouse cursors: creating one takes longer than handling the messages that request it.
#pragma once

#include <QCursor>

#include <map>

#include "platform/windows/host.h"

class Cursors {
public:
    static QCursor stock(int number); // number: a StockCursor; -1 hides the pointer
    const QCursor& picture(const HostBuffer& picture, POINT hotSpot);

private:
    std::map<size_t, QCursor> made; // the key is a hash of the picture and the hot spot
};

QImage imageWithAlpha(const HostBuffer& picture); // a copy
