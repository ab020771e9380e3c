// Texts in a frame: each character has its own style, and paragraphs have styles as well.
#pragma once

#include <string>
#include <vector>

#include "drawing/objects/styled_text.h"
#include "v3_engine/document/text_metrics.h"
#include "v3_engine/geometry/mapper.h"
#include "v3_engine/objects/upright_box.h"

// A byte in the code page of its style.
struct CV3TextChar {
    enum Code : uint8_t { tab = 9, lineFeed = 10, paragraphEnd = 13, space = 32, hardSpace = 160, paragraphMark = 182 };

    uint8_t code = 0;
    CV3TextStyleUse style;

    const CV3TextStyle* GetStyle() const { return style.GetEntry() ? style.GetEntry()->value.get() : nullptr; }
};

// Document units. The bearings are negative where a letter reaches out of its box, and so is the part below the line.
struct CV3CharSize {
    int32_t advance = 0, height = 0, leftBearing = 0, rightBearing = 0, descent = 0;
};
class CV3CharMeasure {
public:
    CV3CharMeasure(const CV3TextStyle& style, const CV3Mapper& mapper);
    CV3CharSize operator()(uint8_t code) const;

private:
    int32_t scaled(int32_t value) const;

    const CV3Mapper& mapper;
    double size;
    std::shared_ptr<const CV3FontMetrics> metrics;
};

class CV3ParaText final : public CV3UprightBox {
public:
    static constexpr uint16_t typeCode = 19;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;
    void SetDocument(CV3DocData* to) override;
    bool ConvertToTransport(V3Conversion& to) const override;

    struct Paragraph {
        CV3TextStyleUse style;
        CV3TextStyleUse second; // kept for other programs
        uint32_t start = 0;     // its first character
    };
    struct Content {
        std::vector<CV3TextChar> characters; // a paragraph ends with its paragraphEnd, or with the text
        std::vector<Paragraph> paragraphs;
    };
    const Content& GetContent() const { return content; }
    void SetContent(Content to, const CV3Place* undo);
    std::string GetText() const; // in UTF-8

private:
    struct Run { // of characters that look alike, in one paragraph
        const CV3TextStyle* style;
        std::string letters; // without the paragraph's end
        bool endsParagraph;
    };
    std::vector<Run> getRuns() const;
    StyledText getStyledText(V3Conversion& to) const;
    int32_t sendParagraph(V3Conversion& to, size_t number) const;
    void exchangeCharacters(CV3Archive& archive);
    void exchangeParagraphs(CV3Archive& archive);

    Content content;
    uint32_t typingStyle = 0; // the handle of the last one that was chosen
};
