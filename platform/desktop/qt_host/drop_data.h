// Data from the clipboard or a drag, of this program or another one.
#pragma once

#include <QMimeData>

#include <functional>
#include <memory>

#include "platform/windows/host.h"

// Data that this program has offered are returned as the original object. Other data can be read as long as current()
// returns them.
std::shared_ptr<HostData> hostData(std::function<const QMimeData*()> current);
// Valid until the pointer leaves or the data were dropped.
std::shared_ptr<HostData> droppedData(const QMimeData* data);

Qt::DropActions toDropActions(unsigned actions);
Qt::DropAction toDropAction(unsigned actions); // the first available one of copy, move and link
unsigned fromDropActions(Qt::DropActions actions);
