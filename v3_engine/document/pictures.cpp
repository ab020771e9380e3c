#include "v3_engine/document/pictures.h"

#include "imaging/effects/picture_tools.h"

namespace {
const PersistentClass<CV3Picture> pictures("picture");
}

void CV3Picture::Exchange(CV3Archive& archive, uint32_t) { archive.Value(uses); }

bool CV3Picture::Equals(const OwnedImage& image) const { return value && KBLCompareImages(value.get(), image.get()); }
