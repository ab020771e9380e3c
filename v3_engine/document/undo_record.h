// Undoes one change. An undo step consists of one or more records, which are applied in reverse order.
#pragma once

#include <functional>

#include "v3_engine/document/place.h"

struct CV3UndoRecord {
    CV3Place place;                 // of the changed object; keeps a removed object alive
    std::function<void()> takeBack; // also adds the record for a redo, if the document is recording
};
