// What objects do around each change of themselves, whoever has asked for it: inside an undo step their old state is
// kept, which also marks the document, and the tools hear of it.
#pragma once

#include "drawing/document/undo_records.h"

#pragma GCC visibility push(default)

class ObjectChange {
public:
    // Before the change. The place is null while the object stands in no document; the flags are
    // IVnxDrawObject::RecordFlags, and say how much of it changes.
    ObjectChange(const tagOBJECTDATA* place, uint32_t recordFlags);
    enum class News { told, untold };
    void done(News news);
    ObjectChange(const ObjectChange&) = delete;
    ObjectChange& operator=(const ObjectChange&) = delete;

    // Who changes many objects at once tells of them himself, when all are done.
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
    Holder<CUndoRecord> old; // null: nothing is recorded, or the step has it already
    tagOBJECTDATA place;
    uint64_t step = 0;
    const uint32_t flags;
};

#pragma GCC visibility pop
