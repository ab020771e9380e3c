/*
 * Passes a layer's name through the archive, replacing known names of the first layer when neutral
 * names are to be written.
 */
#include "v3_engine/document/names.h"

#include "Ie5kmf3xRes_engine_ids.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/base/engine.h"

void exchangeLayerName(CV3Archive& archive, std::string& name) {
    const bool isFirst = name == "Hlavní" || name == "Základní" || name == "Main";
    if (archive.IsLoading() || !archive.context.neutralNames || !isFirst) return archive.Text(name);
    // A copy is written, so the layer in memory keeps its name.
    std::string neutral = engineText(Ie5kmf3xRes_ids::MainLayer);
    archive.Text(neutral);
}
