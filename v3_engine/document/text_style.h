// The look of text: font, colour, paragraph. Texts refer to the styles of their document by handles. Shared styles are
// never changed; a changed copy is added instead.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "platform/graphics/text.h"
#include "v3_engine/base/color.h"
#include "v3_engine/base/shared_pool.h"

class CV3TextStyle final : public CV3Persistent {
public:
    static constexpr uint16_t typeCode = 26;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    enum Flags : uint32_t {
        italicText = 2,
        struckOut = 4,
        underlinedText = 8,
        left = 0x1000,
        right = 0x2000,
        justified = 0x4000,
        centered = 0x8000,
    };
    struct Font {
        int32_t height = 15, width = 0, escapement = 0, orientation = 0, weight = 200;
        uint8_t italic = 0, underline = 0, strikeOut = 0, charset = 0;
        uint8_t outPrecision = 3, clipPrecision = 2, quality = 1, pitchAndFamily = 0x12;
        bool operator==(const Font&) const = default;
    };

    std::string name = " ", fontName = "Arial"; // " " means that the style has no name
    Font font;
    CV3Color color;
    uint32_t flags = left;
    int32_t paragraphOption = 1; // unknown, stored for other programs, as are the values below
    int32_t firstIndent = 0, leftIndent = 0, rightIndent = 0, spaceBefore = 0, spaceAfter = 0; // document units
    float lineSpacing = 120, size = 12;                                                        // percent, points
    std::vector<int32_t> values;

    uint32_t GetAlignment() const { return flags & (left | right | justified | centered); }
    void TakeFlagsOfFont(); // sets the flags from the font, since files store both and those of the font are valid
    void MakeSound();       // limits values from files and callers to the valid range
    bool IsBold() const { return font.weight > 400; }
    // Letters of old texts are single bytes. If the style has no character set, they are in the code page of the user's
    // old texts.
    UINT GetCodePage() const;
    std::string ToLetters(std::string_view bytes) const; // to UTF-8
    // Converts UTF-8 back to bytes. Changes the character set if it lacks some of the letters; nullopt if no set has
    // them all.
    std::optional<std::string> ToBytes(const std::string& letters);
    LOGFONT GetFont(LONG height) const;
};

// A style of a document, with the number of its uses.
class CV3TextStyleEntry final : public CV3Persistent {
public:
    static constexpr uint16_t typeCode = 514;
    static constexpr bool zeroIsLast = true;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;
    bool Equals(const std::shared_ptr<const CV3TextStyle>& style) const;

    uint32_t uses = 0;
    std::shared_ptr<const CV3TextStyle> value;
};

using CV3TextStyles = CV3SharedPool<CV3TextStyleEntry>;
using CV3TextStyleUse = CV3PoolUse<CV3TextStyleEntry>;

// Adds the style without its name, or finds one that looks the same. Returns an empty use if there are too many.
CV3TextStyleUse addTextStyle(const std::shared_ptr<CV3TextStyles>& styles, const CV3TextStyle& style);
// Adds the styles of texts that are moved to another document there.
class CV3TextStyleMove {
public:
    explicit CV3TextStyleMove(std::shared_ptr<CV3TextStyles> to)
        : to(std::move(to)) {}
    void operator()(CV3TextStyleUse& style);

private:
    std::shared_ptr<CV3TextStyles> to;
    std::map<uint32_t, CV3TextStyleUse> moved; // by the handles in the old document
};
