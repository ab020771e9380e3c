// Data that come by drag or clipboard, from others or from ourselves.
#pragma once

#include <QMimeData>

#include <functional>
#include <memory>

#include "platform/windows/host.h"

// What we offer ourselves comes back as the very same object. Other data can be read as long as current() gives them.
std::shared_ptr<HostData> hostData(std::function<const QMimeData*()> current);
std::shared_ptr<HostData> droppedData(const QMimeData* data); // until the drag leaves or has been dropped

Qt::DropActions toDropActions(unsigned actions);
Qt::DropAction toDropAction(unsigned actions); // the first of copy, move, link
unsigned fromDropActions(Qt::DropActions actions);
