// Texts in a frame: each character has its own style, and paragraphs have styles as well.
#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "drawing/objects/styled_text.h"
#include "v3_engine/objects/upright_box.h"
#include "v3_engine/texts/text_layout.h"

// Somebody who writes in a text. Outline and fill of its frame colour the letters that are selected there.
class CV3TextWriter {
public:
    virtual void OnColor(const CV3Color& color) = 0;

protected:
    ~CV3TextWriter() = default;
};

class CV3ParaText final : public CV3UprightBox {
public:
    static constexpr uint16_t typeCode = 19;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;
    void SetDocument(CV3DocData* to) override;
    bool ConvertToTransport(V3Conversion& to) const override;
    bool Draw(CV3Painter& painter) const override;
    V3Hit HitTest(const V3Pointer& pointer) const override; // anywhere in its frame

    const CV3TextContent& GetContent() const { return content; }
    void SetContent(CV3TextContent to, const CV3Place* undo);
    // Puts others in the place of some characters: see CV3TextContent::Replace(). Gives the area that looks different.
    RECT Replace(size_t at, size_t count, CV3TextContent with, const CV3Place* undo);
    // Worked out when somebody asks, also on several threads at once. After Replace() only the lines that differ are.
    const CV3TextLayout& GetLayout() const;
    std::string GetText() const; // in UTF-8

    // Null while nobody writes in it: then an empty text shows its frame. Set it within a CV3Change.
    CV3TextWriter* writer = nullptr;
    void SetPen(const CV3Pen& with, const CV3Place* undo) override;
    void SetFill(const CV3Fill& with, const CV3Place* undo) override;

protected:
    CV3Bounds CalcBounds() const override;

private:
    struct Run { // of characters that look alike, in one paragraph
        const CV3TextStyle* style;
        std::string letters; // without the paragraph's end
        bool endsParagraph;
    };
    std::vector<Run> getRuns() const;
    void colorLetters(const CV3Color& color, const CV3Place* undo) const;
    void replaceBack(size_t at, size_t count, const CV3TextContent& with, const CV3Place* undo);
    StyledText getStyledText(V3Conversion& to) const;
    int32_t sendParagraph(V3Conversion& to, size_t number) const;
    void exchangeCharacters(CV3Archive& archive);
    void exchangeParagraphs(CV3Archive& archive);

    CV3TextContent content = {{}, std::vector<CV3Paragraph>(1)};
    uint32_t typingStyle = 0; // the handle of the last one that was chosen
    mutable std::mutex layoutLock;
    mutable std::unique_ptr<CV3TextLayout> layout;
};
