/*
 * Fills a caller's table with the library's functions if its size and version match.
 */
#include "browser_core/interface.h"

int KpxGetInterface(KpxInterface* table) {
    const KpxInterface own;
    if (!table || table->size != own.size || table->version != own.version) return 0;
#define KPX_FUNCTION(name) table->name = ::name;
    KPX_INTERFACE_FUNCTIONS(KPX_FUNCTION)
#undef KPX_FUNCTION
    return 1;
}
