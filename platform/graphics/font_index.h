// The installed scalable fonts by family, and the face that fits a request best. Read once; safe for all threads.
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
    int width = 100;  // per cent of the normal width
    bool italic = false;
};

struct InstalledFamily {
    std::string name;
    std::vector<InstalledFace> faces;
    const InstalledFace* nearest(int weight, bool italic) const;
};

struct MatchedFace {
    FontFace* face = nullptr;
    std::string name;       // the family as it was asked for, when that is an alias
    bool slant = false;     // no italic face: lean the upright one
    bool embolden = false;  // no bold face: thicken the one there is
    bool interface = false; // the suite's own interface font
};
MatchedFace matchFace(const LOGFONT& font);

// Families in a fixed order, those that only an alias provides included.
const std::vector<InstalledFamily>& installedFamilies();
const InstalledFamily* findFamily(std::string_view name); // without regard to case

// A face that has the character, where the asked one lacks it; null when no font has it.
FontFace* faceWithCharacter(uint32_t character, const FontFace& like);
