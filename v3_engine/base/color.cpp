#include "v3_engine/base/color.h"

#include "v3_engine/base/archive.h"

namespace {
const PersistentClass<CV3Color> colors("colour");
}

void CV3Color::Exchange(CV3Archive& archive, uint32_t) {
    archive.Values(model, rgb, value);
    archive.Unused(); // once the address of a palette
    archive.Text(name);
}
