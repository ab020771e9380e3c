// Every change of an object is enclosed in an ObjectChange: inside an undo step it records the old state, marks the
// document as modified, and notifies the tools.
#pragma once

#include "drawing/document/undo_records.h"

#pragma GCC visibility push(default)

class ObjectChange {
public:
    // To be constructed before the change. The place is null if the object isn't in a document. The
    // IVnxDrawObject::RecordFlags tell which part of the object will change.
    ObjectChange(const tagOBJECTDATA* place, uint32_t recordFlags);
    enum class News { told, untold };
    void done(News news);
    ObjectChange(const ObjectChange&) = delete;
    ObjectChange& operator=(const ObjectChange&) = delete;

    // Suppresses the notifications of single objects: code that changes many sends one for all of them afterwards.
    class Quiet {
    public:
        Quiet() { ++depth; }
        ~Quiet() { --depth; }
        Quiet(const Quiet&) = delete;
        Quiet& operator=(const Quiet&) = delete;
    };

private:
    static thread_local int depth;

    Holder<IUnknown> document;
    Holder<IVnxUndoManager> undo;
    Holder<CUndoRecord> old; // null: nothing is recorded, or the step contains the old state already
    tagOBJECTDATA place;
    uint64_t step = 0;
    const uint32_t flags;
};

#pragma GCC visibility pop
