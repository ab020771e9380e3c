// One face of a font file. It lives as long as the process and serves all threads; everything is in design units with
// y up, so that no size is ever set on it and metrics grow without steps.
#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <vector>

#include <ft2build.h>
#include FT_FREETYPE_H

#include "platform/graphics/text.h"

// A glyph's outline as the font has it: FreeType's tags tell curve points from corners.
struct GlyphShape {
    std::vector<FT_Vector> points;
    std::vector<char> tags;
    std::vector<short> contourEnds;
    double advance = 0;
    FT_Outline view() { // for FreeType's own functions, as long as this lives
        return {short(contourEnds.size()), short(points.size()), points.data(), tags.data(), contourEnds.data(), 0};
    }
};

struct FaceMetrics {
    double unitsPerEm = 1000;
    double ascent = 0, descent = 0; // of the cell, both positive
    double externalLeading = 0;
    double averageWidth = 0, widestAdvance = 0;
    double underlineTop = 0, underlineSize = 0; // top edge below the baseline
    double strikeOutTop = 0, strikeOutSize = 0; // top edge above the baseline
    int weight = 400;
    bool italic = false, fixedPitch = false, symbol = false;
    uint8_t family = 0; // the family bits of tmPitchAndFamily
    uint32_t firstCharacter = 0, lastCharacter = 0;
};

class FontFace {
public:
    // Null when the file can't be read as a scalable font.
    static FontFace* open(const std::string& path, int index);

    const std::string& path() const { return filePath; }
    int index() const { return fileIndex; }
    const FaceMetrics& metrics() const { return measures; }
    uint32_t glyphOf(uint32_t character) const; // 0 = missing
    GlyphShape shapeOf(uint32_t glyph) const;
    double advanceOf(uint32_t glyph) const;
    FontEmbedding embedding() const;
    std::string family() const; // which another one may stand in for
    std::string postScriptName() const;
    std::vector<uint8_t> table(const char* tag) const; // empty when there is none

private:
    FontFace(FT_Face face, const std::string& path, int index);
    void readMetrics();

    FT_Face face;
    std::string filePath;
    int fileIndex;
    FaceMetrics measures;
};

// FreeType's objects are used by one thread at a time; finished glyphs are cached, so the lock is rarely wanted.
std::mutex& freeTypeLock();
FT_Library freeTypeLibrary();
