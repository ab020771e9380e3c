// Remembers the selected objects, to select them again later. With `locked`, the user can't select them meanwhile.
// Creates no undo steps.
#pragma once

#include "common/drawing/document.h"
#include "common/drawing/selection.h"

class WaitingObjects {
public:
    enum Access { locked, open };
    WaitingObjects(IVnxDocument& document, Access access);
    ~WaitingObjects();
    WaitingObjects(const WaitingObjects&) = delete;
    bool select() const; // also unlocks the objects; returns false if they no longer exist

private:
    IVnxDocument& document;
    Holder<IVnxSelection> selection;
    tagSELECTIONSNAPSHOT* kept = nullptr;
};
