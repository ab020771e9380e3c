/*
 * Finds font files for descriptions and characters by means of Fontconfig. The installed families
 * are read once, extended by aliases and sorted; lookups then return pointers into that list,
 * which is never changed or freed. A description is matched by name first, then by its pitch and
 * family bits, and finally by whatever is installed. Single characters that a face lacks are
 * searched for separately, and the answers are remembered.
 */
#include "platform/graphics/font_index.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <memory>
#include <mutex>

#include <fontconfig/fontconfig.h>
#include <strings.h>
#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

namespace {
constexpr const char* InterfaceFamily = "Inter";

// Families that documents and settings name, with installed families of the same widths.
constexpr std::pair<const char*, const char*> Aliases[] = {
    {"Arial", "Liberation Sans"},           {"Arial Narrow", "Liberation Sans Narrow"},
    {"Courier New", "Liberation Mono"},     {"Courier", "Liberation Mono"},
    {"Helvetica", "Liberation Sans"},       {"Times", "Liberation Serif"},
    {"Times New Roman", "Liberation Serif"}};

bool lessWithoutCase(const std::string& a, const std::string& b) {
    const int order = strcasecmp(a.c_str(), b.c_str());
    // Names that differ only in case are ordered by their bytes, so the order doesn't depend on
    // the input.
    return order != 0 ? order < 0 : a < b;
}

template <typename T>
using FontconfigOwner = std::unique_ptr<T, void (*)(T*)>;
using Pattern = FontconfigOwner<FcPattern>;
using FontSet = FontconfigOwner<FcFontSet>;

InstalledFace faceOf(FcPattern* pattern) {
    InstalledFace face;
    FcChar8* file = nullptr;
    if (FcPatternGetString(pattern, FC_FILE, 0, &file) == FcResultMatch) face.path = reinterpret_cast<char*>(file);
    FcPatternGetInteger(pattern, FC_INDEX, 0, &face.index);
    // Fields that a pattern lacks leave these variables as they are, so a face without a weight
    // counts as regular.
    double weight = FC_WEIGHT_REGULAR;
    FcPatternGetDouble(pattern, FC_WEIGHT, 0, &weight);
    // Fontconfig has its own scale, where regular is 80 and bold 200; these become 400 and 700.
    face.weight = FcWeightToOpenType(int(weight));
    FcPatternGetInteger(pattern, FC_WIDTH, 0, &face.width);
    int slant = 0;
    FcPatternGetInteger(pattern, FC_SLANT, 0, &slant);
    // Oblique faces count as italic, too.
    face.italic = slant != FC_SLANT_ROMAN;
    return face;
}

// Fontconfig never frees its configuration, and the leak checker can't follow its internal offsets.
void startFontconfig() {
#ifdef __SANITIZE_ADDRESS__
    const __lsan::ScopedDisabler unchecked;
#endif
    FcInit();
}

std::vector<InstalledFamily> readFamilies() {
    startFontconfig();
    // Lists scalable files only and leaves out variable fonts.
    Pattern wanted(FcPatternBuild(nullptr, FC_SCALABLE, FcTypeBool, FcTrue, FC_VARIABLE, FcTypeBool, FcFalse, nullptr),
                   FcPatternDestroy);
    FontconfigOwner<FcObjectSet> fields(
        FcObjectSetBuild(FC_FAMILY, FC_FILE, FC_INDEX, FC_WEIGHT, FC_WIDTH, FC_SLANT, nullptr), FcObjectSetDestroy);
    FontSet fonts(FcFontList(nullptr, wanted.get(), fields.get()), FcFontSetDestroy);
    std::map<std::string, InstalledFamily> families;
    for (int i = 0; fonts && i < fonts->nfont; ++i) {
        FcChar8* name = nullptr;
        if (FcPatternGetString(fonts->fonts[i], FC_FAMILY, 0, &name) != FcResultMatch) continue;
        InstalledFamily& family = families[reinterpret_cast<char*>(name)];
        family.name = reinterpret_cast<char*>(name);
        family.faces.push_back(faceOf(fonts->fonts[i]));
    }
    for (auto [alias, real] : Aliases)
        if (auto found = families.find(real); found != families.end() && !families.contains(alias))
            families[alias] = {alias, found->second.faces};

    std::vector<InstalledFamily> sorted;
    for (auto& [name, family] : families) {
        // Fontconfig lists files in no particular order. Sorted, so that equally good faces give the same choice at
        // every start.
        std::ranges::sort(family.faces, {}, [](const InstalledFace& face) { return std::pair(face.path, face.index); });
        sorted.push_back(std::move(family));
    }
    std::ranges::sort(sorted, lessWithoutCase, &InstalledFamily::name);
    return sorted;
}

// The lower two bits hold the pitch, the upper four the family. A description without a name gets
// the interface font unless these bits ask for fixed pitch or serifs. Null if the chosen family
// isn't installed.
const InstalledFamily* familyLike(const LOGFONT& font) {
    enum { FixedPitch = 1, Roman = 0x10, Modern = 0x30 };
    const int family = font.lfPitchAndFamily & 0xF0;
    if (family == Modern || (font.lfPitchAndFamily & 3) == FixedPitch) return findFamily("Liberation Mono");
    if (family == Roman) return findFamily("Liberation Serif");
    return findFamily(font.lfFaceName.empty() ? InterfaceFamily : "Liberation Sans");
}
} // namespace

const InstalledFace* InstalledFamily::nearest(int weight, bool italic) const {
    const auto distance = [&](const InstalledFace& face) {
        // Compared in this order: an upright face of weight 400 beats an italic one of 600 if
        // upright 600 is wanted, and width counts before weight. Between upright 400 and 700 of
        // equal width, 600 takes 700, as 100 is less than 200. On a tie the first face wins, which
        // is why the faces are sorted.
        return std::tuple(face.italic != italic, std::abs(face.width - 100), std::abs(face.weight - weight));
    };
    auto best = std::ranges::min_element(faces, {}, distance);
    return best == faces.end() ? nullptr : &*best;
}

// Fonts installed after the first call don't appear until the next start.
const std::vector<InstalledFamily>& installedFamilies() {
    static const auto* families = new std::vector<InstalledFamily>(readFamilies());
    return *families;
}

const InstalledFamily* findFamily(std::string_view name) {
    const auto& families = installedFamilies();
    auto found = std::ranges::find_if(families, [&](const InstalledFamily& family) {
        // The view needn't end with a zero, so lengths are compared first and then only that many
        // characters.
        return family.name.size() == name.size() && strncasecmp(family.name.data(), name.data(), name.size()) == 0;
    });
    return found == families.end() ? nullptr : &*found;
}

// The result is empty if there is no family or face at all; its face is also null if the chosen
// file can't be opened. The name is that of the family found, so an alias keeps its own name.
MatchedFace matchFace(const LOGFONT& font) {
    const InstalledFamily* family = font.lfFaceName.empty() ? nullptr : findFamily(font.lfFaceName);
    if (!family) family = familyLike(font);
    if (!family && !installedFamilies().empty()) family = &installedFamilies().front();
    if (!family) return {};
    const int weight = font.lfWeight > 0 ? font.lfWeight : 400;
    const InstalledFace* chosen = family->nearest(weight, font.lfItalic);
    if (!chosen) return {};
    MatchedFace match;
    match.face = FontFace::open(chosen->path, chosen->index);
    match.name = family->name;
    // Slant and weight are imitated only where the chosen face lacks them. Weight 700 with a face
    // of 400 is emboldened, weight 500 is not.
    match.slant = font.lfItalic && !chosen->italic;
    match.embolden = weight >= 600 && chosen->weight < 600;
    match.interface = family->name == InterfaceFamily;
    return match;
}

static FontFace* searchFace(uint32_t character, bool strong) {
    FontconfigOwner<FcCharSet> characters(FcCharSetCreate(), FcCharSetDestroy);
    FcCharSetAddChar(characters.get(), character);
    Pattern wanted(FcPatternBuild(nullptr, FC_CHARSET, FcTypeCharSet, characters.get(), FC_SCALABLE, FcTypeBool, FcTrue,
                                  FC_COLOR, FcTypeBool, FcFalse, FC_WEIGHT, FcTypeInteger,
                                  strong ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR, FC_FAMILY, FcTypeString, "sans-serif",
                                  nullptr),
                   FcPatternDestroy);
    // Fontconfig expects both substitutions before a match.
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    FcResult result = FcResultNoMatch;
    Pattern found(FcFontMatch(nullptr, wanted.get(), &result), FcPatternDestroy);
    if (!found) return nullptr;
    const InstalledFace installed = faceOf(found.get());
    FontFace* face = FontFace::open(installed.path, installed.index);
    // The match is only the closest one and may lack the character, so the face itself is asked.
    return face && face->glyphOf(character) != 0 ? face : nullptr;
}

// The other face decides only whether a strong one is wanted, not the family. Failures are
// remembered as null, so a character that no font has is searched for once per weight class. The
// caller must not hold FreeType's lock, as the search takes it.
FontFace* faceWithCharacter(uint32_t character, const FontFace& like) {
    static std::mutex lock;
    static auto* known = new std::map<std::pair<uint32_t, bool>, FontFace*>;
    std::lock_guard guard(lock);
    const bool strong = like.metrics().weight >= 600;
    auto [entry, isNew] = known->try_emplace({character, strong}, nullptr);
    if (isNew) entry->second = searchFace(character, strong);
    return entry->second;
}
