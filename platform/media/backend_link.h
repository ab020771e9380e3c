// Opens the plug-in that plays and records.
#pragma once

#include "platform/media/backend.h"

MediaBackend* openMediaBackend(); // null: there is none, or it doesn't start
