// The host's commands for selected objects. They contain values of shapes and texts, which tools read and the host
// displays.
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
    arcStart = 26, // in radians, like arcEnd
    arcEnd = 27,
    arcKind = 28,
    fontFace = 51, // index in the font manager
    charSet = 52,
    fontSize = 53,
    firstFontFlag = 54, // the first of four, in the order of tagVNXFONTSTYLEDATA::Flags
    alignment = 59,
    blendSteps = 120,
    blendAngle = 121,
    lineSpacing = 136,
};
}

class ObjectCells {
public:
    explicit ObjectCells(const tagOBJECTDATA& place); // uses the document that contains the object
    explicit ObjectCells(Holder<IVnxUIManager> ofDocument);
    explicit operator bool() const { return state >= 0; }
    void put(int cell, int32_t value) const;
    void put(int cell, float value) const;
    void check(int cell, bool checked) const;

private:
    Holder<IVnxUIManager> ui;
    int state = -1; // -1: the host hasn't registered these commands
};

void publishLook(const ObjectCells& cells, const TextLook& letters, const ParagraphLook& paragraph);
