// Between data objects and what the desktop's host carries.
#pragma once

#include <memory>

#include "platform/objects/data_object.h"
#include "platform/windows/host.h"

// Asked for its data when somebody wants them; holds a reference as long as the desktop may ask.
std::shared_ptr<HostData> offerToHost(IDataObject* data);
// Our own object comes back as itself, with all its formats.
Holder<IDataObject> receiveFromHost(std::shared_ptr<HostData> data);
