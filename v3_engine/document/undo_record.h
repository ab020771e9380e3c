// One way back of a change. An undo step is one or more of them, taken from the last to the first.
#pragma once

#include <functional>

#include "v3_engine/document/place.h"

struct CV3UndoRecord {
    CV3Place place;                 // of the object that changed; keeps a removed one alive
    std::function<void()> takeBack; // files the way forward, while the document records
};
