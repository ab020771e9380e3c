/*
 * Adds a reference by compare-and-swap, so that a count of zero isn't raised again.
 */
#include "drawing/services/object_base.h"

bool CObjBase::tryAddRef() {
    uint32_t held = references;
    while (held > 0 && !references.compare_exchange_weak(held, held + 1)) {
    }
    return held > 0;
}
