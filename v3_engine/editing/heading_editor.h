// Edits a text along a path, whose letters all look alike, and the nodes of that path.
#pragma once

#include "v3_engine/editing/node_editor.h"
#include "v3_engine/editing/writing.h"
#include "v3_engine/texts/art_text.h"

class V3HeadingEditor final : public V3Writing {
public:
    V3HeadingEditor(CV3DocData& document, V3EditView& view, const CV3Place& place)
        : V3Writing(document, view, place)
        , nodes(document, view, place) {}

    CV3TextStyle GetStyle() const override;
    void ApplyStyle(const CV3TextStyle& like, uint32_t parts) override;
    void ApplyToParagraphs(const CV3TextStyle& like, uint32_t parts) override { ApplyStyle(like, parts); }
    bool IsCommandEnabled(V3TextCommand command) const override;

    void Start() override;
    bool Press(const V3Mouse& mouse) override;
    bool DoublePress(const V3Mouse& mouse) override;
    void Move(const V3Mouse& mouse) override;
    void Release(const V3Mouse& mouse) override;
    void Drop() override;
    StockCursor GetCursor(const V3Mouse& mouse) const override;
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    bool IsOver() const override;
    void Finish() override; // removes the text if it has no letters

private:
    class Nodes final : public V3NodeEditor {
    public:
        using V3NodeEditor::V3NodeEditor;

    private:
        bool IsPathSeen() const override;
    };
    using Cell = CV3PathLetters::Cell; // the caret is drawn at its left side

    size_t GetEnd() const override { return getCodes().size(); }
    size_t GetPlaceAfter(CV3TextLayout::Step way, size_t from) const override;
    size_t GetLineNumber(size_t at) const override;
    bool IsOnText(const V3Mouse& mouse) const override;
    size_t GetPlaceAt(POINT point, Aim aim) const override;
    RECT GetCaretBox() const override;
    RECT GetTextBox() const override;
    std::vector<CV3TextChar> GetCharacters(Part part) const override;
    std::optional<CV3LooseText> Encode(const std::string& letter) const override;
    CV3Bounds Replace(Part part, std::span<const CV3LooseText> with) override;

    CV3ArtText& text() const { return static_cast<CV3ArtText&>(*object->object); }
    std::string getCodes() const;       // lines end with \r only, so that each place in the text has one code
    std::vector<Cell> getCells() const; // one for each place in the text; none if the path has no length
    size_t nearestPlace(POINT to, size_t first, size_t last) const;
    bool isFitted() const;
    void write(const std::string& codes, const CV3TextStyle& style);

    Nodes nodes;
    std::vector<PathNode> fitted; // the path, if it is a straight line whose length follows that of the text
};
