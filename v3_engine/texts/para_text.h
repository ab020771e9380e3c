// Texts in a frame. Each character and each paragraph has a style of its own.
#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "drawing/objects/styled_text.h"
#include "v3_engine/objects/upright_box.h"
#include "v3_engine/texts/text_layout.h"

// The editor of a text. When the outline or fill of the frame is set, OnColor() gives the selected letters the same
// colour.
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
    V3Hit HitTest(const V3Pointer& pointer) const override; // found anywhere in its frame

    const CV3TextContent& GetContent() const { return content; }
    void SetContent(CV3TextContent to, const CV3Place* undo);
    // Replaces some characters, see CV3TextContent::Replace(). Returns the area that looks different.
    RECT Replace(size_t at, size_t count, CV3TextContent with, const CV3Place* undo);
    // Computed when needed; can be called on several threads at once. After Replace() only the lines that have changed
    // are computed.
    const CV3TextLayout& GetLayout() const;
    std::string GetText() const; // in UTF-8

    // Null while the text isn't being edited; then an empty text shows its frame. Set it within a CV3Change.
    CV3TextWriter* writer = nullptr;
    void SetPen(const CV3Pen& with, const CV3Place* undo) override;
    void SetFill(const CV3Fill& with, const CV3Place* undo) override;

protected:
    CV3Bounds CalcBounds() const override;

private:
    struct Run { // consecutive characters of the same style in one paragraph
        const CV3TextStyle* style;
        std::string letters; // without the character that ends the paragraph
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
    uint32_t typingStyle = 0; // handle of the style that was chosen last for typing
    mutable std::mutex layoutLock;
    mutable std::unique_ptr<CV3TextLayout> layout;
};
