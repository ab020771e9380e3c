// Changes texts that stand along a path: letters are typed and taken away at their end, and the nodes of the path are
// dragged.
#pragma once

#include "v3_engine/editing/node_editor.h"

class CV3ArtText;

class V3HeadingEditor : public V3NodeEditor {
public:
    enum class Path { stays, followsText }; // a straight one that grows with its letters
    V3HeadingEditor(CV3DocData& document, V3EditView& view, const CV3Place& place, Path path = Path::stays)
        : V3NodeEditor(document, view, place)
        , path(path) {}

    void Start() override;
    bool TakesLetters() const override { return true; }
    void Letter(char32_t letter) override;
    bool Key(WPARAM key, bool shift, bool control) override;
    void Blink() override;
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    void Finish() override; // a text without letters goes

private:
    const CV3Polyline* GetLine() const override;
    bool IsPathSeen() const override;
    void Change(std::vector<PathNode> nodes, bool closed) override;
    CV3ArtText& text() const;
    void write(const std::string& letters); // UTF-8

    Path path;
    bool isCaretShown = true;
    std::optional<uint32_t> typed; // the undo step of the last letter
};

// Draws the line on which a new one stands, and makes it with its first letter. A click is enough.
class V3HeadingMaker final : public V3Editor {
public:
    V3HeadingMaker(CV3DocData& document, V3EditView& view)
        : V3Editor(document, view) {}

    bool Press(const V3Mouse& mouse) override;
    void Move(const V3Mouse& mouse) override;
    void Release(const V3Mouse& mouse) override;
    void Drop() override;
    bool TakesLetters() const override { return line && !isDragging; }
    void Letter(char32_t letter) override;
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    StockCursor GetCursor(const V3Mouse&) const override { return StockCursor::Cross; }

private:
    std::optional<std::pair<POINT, POINT>> line;
    POINT pressed = {}; // pixels
    bool isDragging = false;
};
