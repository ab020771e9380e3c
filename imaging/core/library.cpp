#include "imaging/core/library.h"

#include "imaging/core/errors.h"
#include "imaging/core/image_store.h"

namespace {
thread_local KxlError last = KxlError::none;

// Deletes the remaining images and reports them to the debugger.
struct End {
    ~End() { FreeAllImages(); }
} end;
} // namespace

void SetLastResult(KxlError code) { last = code; }
KxlError lastResult() { return last; }

int KBLUseVFW() { return 1; }
