// The host's commands for what is selected: values of shapes and texts, which tools read and the host shows.
#pragma once

#include "drawing/services/ui_manager.h"

struct ParagraphLook;
struct TextLook;
struct tagOBJECTDATA;

namespace ObjectCell {
enum : int {
    cornerKind = 18,
    cornerSize = 22, // in document units
    starArms = 24,
    starSharpness = 25,
    arcStart = 26, // radians, as the next one
    arcEnd = 27,
    arcKind = 28,
    fontFace = 51, // its index in the font manager
    charSet = 52,
    fontSize = 53,
    firstFontFlag = 54, // of four, in the order of tagVNXFONTSTYLEDATA::Flags
    alignment = 59,
    blendSteps = 120,
    blendAngle = 121,
    lineSpacing = 136,
};
}

class ObjectCells {
public:
    explicit ObjectCells(const tagOBJECTDATA& place); // of the document that the object stands in
    explicit ObjectCells(Holder<IVnxUIManager> ofDocument);
    explicit operator bool() const { return state >= 0; }
    void put(int cell, int32_t value) const;
    void put(int cell, float value) const;
    void check(int cell, bool checked) const;

private:
    Holder<IVnxUIManager> ui;
    int state = -1; // no host shows these commands
};

void publishLook(const ObjectCells& cells, const TextLook& letters, const ParagraphLook& paragraph);
