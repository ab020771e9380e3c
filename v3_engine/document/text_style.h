// How text looks: font, colour, paragraph. Texts share the styles of their document by handles, and never change one in
// place: a changed copy is added.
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

    std::string name = " ", fontName = "Arial"; // a blank: without a name
    Font font;
    CV3Color color;
    uint32_t flags = left;
    int32_t paragraphOption = 1; // kept for other programs, as are the values
    int32_t firstIndent = 0, leftIndent = 0, rightIndent = 0, spaceBefore = 0, spaceAfter = 0; // document units
    float lineSpacing = 120, size = 12;                                                        // percent, points
    std::vector<int32_t> values;

    uint32_t GetAlignment() const { return flags & (left | right | justified | centered); }
    void TakeFlagsOfFont(); // files hold them twice, and the font's count
    void MakeSound();       // what came from outside
    bool IsBold() const { return font.weight > 400; }
    // Letters of old texts are single bytes. Without a character set of its own a style has that of the user's texts.
    UINT GetCodePage() const;
    std::string ToLetters(std::string_view bytes) const; // in UTF-8
    // The way back. The character set changes when it lacks some of them; nothing: no set has them all.
    std::optional<std::string> ToBytes(const std::string& letters);
    LOGFONT GetFont(LONG height) const;
};

// One of the styles that a document keeps.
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

// Among the given styles, without its name; one that looks the same is shared. No use when there are too many.
CV3TextStyleUse addTextStyle(const std::shared_ptr<CV3TextStyles>& styles, const CV3TextStyle& style);
// Texts that go to another document take their styles along.
class CV3TextStyleMove {
public:
    explicit CV3TextStyleMove(std::shared_ptr<CV3TextStyles> to)
        : to(std::move(to)) {}
    void operator()(CV3TextStyleUse& style);

private:
    std::shared_ptr<CV3TextStyles> to;
    std::map<uint32_t, CV3TextStyleUse> moved; // by the old handles, of one document
};
