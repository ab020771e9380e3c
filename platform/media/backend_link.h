// Loads the plug-in that plays and records.
#pragma once

#include "platform/media/backend.h"

MediaBackend* openMediaBackend(); // null if it isn't installed or can't be started
