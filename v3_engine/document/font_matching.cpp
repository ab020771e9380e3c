#include "v3_engine/document/font_matching.h"

#include <optional>

#include "platform/graphics/gdi.h"

namespace {
constexpr BYTE signs = 2; // character set of symbol fonts

template <typename Fits>
std::optional<LOGFONT> firstFace(std::string_view name, const Fits& fits) {
    std::optional<LOGFONT> found;
    const HDC dc = CreateCompatibleDC(nullptr);
    EnumFontFamilies(dc, name, [&](const FontFamily& family) {
        if (family.trueType && fits(family.font)) found = family.font;
        return !found;
    });
    DeleteDC(dc);
    return found;
}
std::optional<LOGFONT> faceNamed(const std::string& name) {
    if (name.empty()) return std::nullopt; // an empty name would match any font
    return firstFace(name, [](const LOGFONT&) { return true; });
}

std::optional<LOGFONT> substituteFor(const LOGFONT& font) {
    constexpr struct { bool charset, family; } passes[] = {{true, true}, {true, false}, {false, true}, {false, false}};
    constexpr int familyBits = 0xFC; // the other bits are the pitch
    for (const auto& [charset, family] : passes) {
        const auto found = firstFace({}, [&](const LOGFONT& face) {
            // Installed fonts have the letters of all languages, so only symbol fonts count as another character set.
            const bool sameCharset = (face.lfCharSet == signs) == (font.lfCharSet == signs);
            const bool sameFamily = ((face.lfPitchAndFamily ^ font.lfPitchAndFamily) & familyBits) == 0;
            return (sameCharset || !charset) && (sameFamily || !family);
        });
        if (found) return found;
    }
    return std::nullopt;
}
} // namespace

bool MatchFontFace(LOGFONT* font, bool substituteAllowed) {
    if (font->lfFaceName.empty()) return true;
    const auto installed = faceNamed(font->lfFaceName);
    const auto found = installed || !substituteAllowed ? installed : substituteFor(*font);
    if (!found) return true;
    // The character set isn't replaced, since it determines the letters that the bytes of an old text stand for.
    font->lfFaceName = found->lfFaceName;
    font->lfPitchAndFamily = found->lfPitchAndFamily;
    return installed.has_value();
}

HFONT CreateFontByName(const LOGFONT& like) {
    LOGFONT font = like, face;
    if (const auto installed = faceNamed(like.lfFaceName))
        face = *installed;
    else
        GetFontInfo(GetInterfaceFont(), &face);
    font.lfFaceName = face.lfFaceName;
    font.lfCharSet = face.lfCharSet;
    font.lfPitchAndFamily = face.lfPitchAndFamily;
    return CreateFontIndirect(font);
}
