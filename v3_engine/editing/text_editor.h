// Edits a frame text, in which each letter has a style of its own.
#pragma once

#include "v3_engine/editing/writing.h"
#include "v3_engine/texts/para_text.h"

// The private base CV3TextWriter is what the text knows of its editor: Start() puts this object
// into text->writer, and the destructor removes it. The text must not keep that pointer longer
// than the editor lives.
class V3TextEditor final : public V3Writing, private CV3TextWriter {
public:
    V3TextEditor(CV3DocData& document, V3EditView& view, const CV3Place& place);
    ~V3TextEditor() override;

    CV3TextStyle GetStyle() const override;
    void ApplyStyle(const CV3TextStyle& like, uint32_t parts) override;
    void ApplyToParagraphs(const CV3TextStyle& like, uint32_t parts) override;

    void Start() override;
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    bool IsOver() const override;

private:
    void OnColor(const CV3Color& color) override;
    size_t GetEnd() const override { return text->GetContent().characters.size(); }
    size_t GetPlaceAfter(CV3TextLayout::Step step, size_t from) const override;
    size_t GetLineNumber(size_t at) const override;
    bool IsOnText(const V3Mouse& mouse) const override;
    size_t GetPlaceAt(POINT point, Aim aim) const override;
    RECT GetCaretBox() const override;
    RECT GetTextBox() const override; // the frame, enlarged by lines that have no room in it
    std::vector<CV3TextChar> GetCharacters(Part part) const override;
    // Returns the area to be painted again and leaves the caret behind the new letters.
    CV3Bounds Replace(Part part, std::span<const CV3LooseText> with) override;
    void ShowPlace() override;
    // Gives the loose texts styles that are registered in the document, which may add styles to
    // it.
    CV3TextContent insertable(std::span<const CV3LooseText> texts) const;

    // Shared, so the text outlives its removal from the object while it is edited; IsOver()
    // notices that case.
    const std::shared_ptr<CV3ParaText> text;
};
