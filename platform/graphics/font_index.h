// Finds the installed scalable font that fits a request best. The list is read once; all functions may be called from
// any thread.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/graphics/font_face.h"
#include "platform/graphics/text.h"

struct InstalledFace {
    std::string path;
    int index = 0;
    int weight = 400; // 100 to 900
    int width = 100;  // in percent of the normal width
    bool italic = false;
};

struct InstalledFamily {
    std::string name;
    std::vector<InstalledFace> faces;
    const InstalledFace* nearest(int weight, bool italic) const;
};

struct MatchedFace {
    FontFace* face = nullptr;
    std::string name;       // the requested family, if that is an alias for another one
    bool slant = false;     // there is no italic face: slant the upright one
    bool embolden = false;  // there is no bold face: embolden the regular one
    bool interface = false; // this is the suite's own interface font
};
MatchedFace matchFace(const LOGFONT& font);

// In a fixed order, including families that exist only as aliases.
const std::vector<InstalledFamily>& installedFamilies();
const InstalledFamily* findFamily(std::string_view name); // ignores case

// An installed face that has the character, bold if `like` is bold; null if no font has the character.
FontFace* faceWithCharacter(uint32_t character, const FontFace& like);
