// Converts between data objects and the data of the desktop's host.
#pragma once

#include <memory>

#include "platform/objects/exchange_formats.h"
#include "platform/windows/host.h"

// Holds a reference to the object for as long as the desktop may request its data.
std::shared_ptr<HostData> offerToHost(IDataObject* data, OfferedBy way);
// If the data come from an object of this process, that object itself is returned, with all its formats.
Holder<IDataObject> receiveFromHost(std::shared_ptr<HostData> data);
