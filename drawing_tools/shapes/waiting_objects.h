// Objects that were selected, kept out of the user's reach until somebody needs them. None of it is a step.
#pragma once

#include "common/drawing/document.h"
#include "common/drawing/selection.h"

class WaitingObjects {
public:
    enum Access { locked, open };
    WaitingObjects(IVnxDocument& document, Access access);
    ~WaitingObjects();
    WaitingObjects(const WaitingObjects&) = delete;
    bool select() const; // and unlocks them; false: they are gone

private:
    IVnxDocument& document;
    Holder<IVnxSelection> selection;
    tagSELECTIONSNAPSHOT* kept = nullptr;
};
