// Clips and layers of a PsDriver.
#include <fmt/format.h>

#include "graphic_filters/export/psexport/ps_driver.h"
#include "platform/base/text.h"

// The "q" pairs with the "Q" of leaveClips, so each call saves the graphics state exactly once. An
// empty region still needs a path: a polygon of two equal points encloses no area, so everything
// is hidden instead of nothing being clipped.
void PsDriver::clipTo(int index) {
    const ClipRegion& clip = regions[index];
    body.line("q");
    setFillRule(clip.isWinding);
    Outline nothing;
    nothing.addPolygon(Points(2));
    paintPieces(clip.outline.isEmpty() ? nothing : onPage(clip.outline), true, "h W\r\nn");
}

void PsDriver::unclip(int index) {
    const auto found = std::ranges::find(clips, index);
    if (found == clips.end()) return;
    // Only the newest clip can be restored, so all are ended and the rest are set again. With
    // clips 0, 1, 2, removing 1 writes three "Q" and then sets 0 and 2.
    leaveClips();
    clips.erase(found);
    returnToClips();
}

void PsDriver::leaveClips() {
    for (size_t i = 0; i < clips.size(); ++i)
        body.line("Q");
    if (!clips.empty()) forget();
}

// To be called when the interpreter has restored earlier attributes: all of them have to be written again.
void PsDriver::forget() {
    written = {};
    written.dashes.clear();
}

void PsDriver::returnToClips() {
    for (const int index : clips)
        clipTo(index);
}

// Clips can't enclose layers, so they are ended before the layer and set again within it.
void PsDriver::beginLayer(const Operation& operation) {
    const auto* layer = std::get_if<Layer>(&operation.payload);
    if (!layer || mode != PictureBody || settings.illustratorVersion < earliestLayers) return;
    constexpr UINT fileLetters = 1252;
    leaveClips();
    body.line("%AI5_BeginLayer");
    // Both flags are single characters whose positions are kept, so that takeLayerAttributes can
    // overwrite them later without moving any text.
    const uint64_t visible = body.position();
    body.add(layer->isVisible ? "1 1 " : "0 1 ");
    layers.push_back({layer->id, visible, body.position()});
    body.line(layer->isLocked ? "0 1 0 0 0 79 128 255 Lb" : "1 1 0 0 0 79 128 255 Lb");
    body.line("(" + escaped(fromUtf8(layer->name, fileLetters)) + ") Ln");
    ++openLayers;
    returnToClips();
}

void PsDriver::endLayer(const Operation&) {
    if (openLayers == 0) return;
    leaveClips();
    body.line("LB\r\n%AI5_EndLayer--");
    // leaveClips forgets the attributes only if there were clips, but after a layer they must be
    // written again in any case.
    forget();
    --openLayers;
    returnToClips();
}

void PsDriver::takeLayerAttributes(const Operation& operation) {
    const auto* layer = std::get_if<Layer>(&operation.payload);
    if (!layer || isSource) return;
    for (const WrittenLayer& each : layers) {
        // The search goes on after a match, so all layers written with this id are changed.
        if (each.id != layer->id) continue;
        body.overwrite(each.visible, layer->isVisible ? "1" : "0");
        body.overwrite(each.unlocked, layer->isLocked ? "0" : "1");
    }
}
