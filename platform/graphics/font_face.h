// One face of a font file. It exists as long as the process and may be used by all threads. All values are in design
// units with y upwards; no size is ever set, so that metrics scale without steps.
#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <vector>

#include <ft2build.h>
#include FT_FREETYPE_H

#include "platform/graphics/text.h"

// A glyph's outline as the font stores it, with FreeType's tags that distinguish points on the curve from control
// points.
struct GlyphShape {
    std::vector<FT_Vector> points;
    std::vector<char> tags;
    std::vector<short> contourEnds;
    double advance = 0;
    FT_Outline view() { // for FreeType's functions; valid as long as this object
        return {short(contourEnds.size()), short(points.size()), points.data(), tags.data(), contourEnds.data(), 0};
    }
};

struct FaceMetrics {
    double unitsPerEm = 1000;
    double ascent = 0, descent = 0; // of the font's cell; both positive
    double externalLeading = 0;
    double averageWidth = 0, widestAdvance = 0;
    double underlineTop = 0, underlineSize = 0; // the top edge, measured downwards from the baseline
    double strikeOutTop = 0, strikeOutSize = 0; // the top edge, measured upwards from the baseline
    int weight = 400;
    bool italic = false, fixedPitch = false, symbol = false;
    uint8_t family = 0; // the family bits of TEXTMETRIC::tmPitchAndFamily
    uint32_t firstCharacter = 0, lastCharacter = 0;
};

class FontFace {
public:
    // Null if the file can't be read as a scalable font.
    static FontFace* open(const std::string& path, int index);

    const std::string& path() const { return filePath; }
    int index() const { return fileIndex; }
    const FaceMetrics& metrics() const { return measures; }
    uint32_t glyphOf(uint32_t character) const; // 0 = the font lacks the character
    GlyphShape shapeOf(uint32_t glyph) const;
    double advanceOf(uint32_t glyph) const;
    FontEmbedding embedding() const;
    std::string family() const; // the family's own name, even if this face is used in place of another one
    std::string postScriptName() const;
    std::vector<uint8_t> table(const char* tag) const; // empty if the font has no such table

private:
    FontFace(FT_Face face, const std::string& path, int index);
    void readMetrics();

    FT_Face face;
    std::string filePath;
    int fileIndex;
    FaceMetrics measures;
};

// FreeType's objects may be used by one thread at a time. Finished glyphs are cached, so the lock is rarely needed.
std::mutex& freeTypeLock();
FT_Library freeTypeLibrary();
