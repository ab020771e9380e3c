/*
 * Lists each style reference once for every time it is held, so that the destructor releases
 * exactly that many.
 */
#include "drawing_tools/tables/copied_cells.h"

StyleUses::~StyleUses() {
    for (const int32_t id : ids)
        styles->ReleaseStyleRef(id);
}
int32_t StyleUses::own(int32_t id) {
    if (id != IVnxStyleList::noStyle) ids.push_back(id);
    return id;
}
void StyleUses::add(int32_t id) {
    if (id != IVnxStyleList::noStyle && SUCCEEDED(styles->AddStyleRef(id))) ids.push_back(id);
}
