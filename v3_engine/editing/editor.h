// Who makes or changes one thing on a page by hand: a shape that is drawn, nodes that are dragged, a text, a table. A
// document has one at a time. Its view hands it mouse and keys (edit_input.h), and all views show its marks. What it
// does to the document are undo steps of its own.
#pragma once

#include <memory>

#include "platform/windows/window.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/geometry/mapper.h"

// Where somebody edits; it ends the editing before it closes or shows another page.
class V3EditView {
public:
    virtual HWND GetWindow() const = 0;
    virtual const CV3Mapper& GetMapper() const = 0;
    virtual const std::shared_ptr<CV3PageNode>& GetPage() const = 0;
    virtual void ScrollPixels(const SIZE& way) = 0;

protected:
    ~V3EditView() = default;
};

struct V3Mouse {
    POINT pixel;
    POINT point; // the same in document units, not yet drawn to guides or grid
    bool shift = false, control = false;
};

enum class V3EditCommand { cut, copy, paste, remove, selectAll };

// It hears of changes before the views do, so that its marks fit the document whenever they are shown.
class V3Editor : public CV3DocumentListener {
public:
    // Where there is an object already, the editing is over when that has left the document.
    V3Editor(CV3DocData& document, V3EditView& view, std::shared_ptr<CV3ObjectNode> object = nullptr)
        : view(view)
        , document(document)
        , object(std::move(object)) {
        document.AddFirstListener(*this);
    }
    ~V3Editor() override { document.RemoveListener(*this); }
    V3Editor(const V3Editor&) = delete;

    virtual void Start() {} // nobody else edits any more

    // The left button; false: the press isn't meant for it, and the editing ends. From then on until the release or
    // Drop() the window has the mouse.
    virtual bool Press(const V3Mouse& mouse) = 0;
    virtual bool DoublePress(const V3Mouse& mouse) { return Press(mouse); } // follows a press and its release
    virtual void Move(const V3Mouse&) {} // pressed or not; also when Shift or Ctrl alone has changed
    virtual void Release(const V3Mouse&) {}
    virtual void Drop() {}                       // what was being dragged stays as it was
    virtual void PressForMenu(const V3Mouse&) {} // the right button: a menu will be about what lies there

    // False: the key is for others. Where letters are taken, keys without Ctrl are for nobody else.
    virtual bool Key(WPARAM /*key*/, bool /*shift*/, bool /*control*/) { return false; }
    virtual bool TakesLetters() const { return false; }
    virtual void Letter(char32_t) {}
    virtual bool Run(V3EditCommand) { return false; } // false: it can't
    virtual void Blink() {}                           // twice a second, for a caret

    // In a view's own pixels; the page shown is that of its own view. Call document.ShowMarks() when they change.
    virtual void DrawMarks(HDC dc, const CV3Mapper& mapper) const = 0;
    virtual StockCursor GetCursor(const V3Mouse&) const { return StockCursor::Arrow; }
    virtual void OnViewMoved() {} // scrolled, zoomed, or of another size
    virtual void OnSaving() {}    // what is being typed belongs to the document already

    void OnPageRemoving(CV3PageNode& page) override;

    virtual bool IsOver() const { return object && !object->GetList(); }
    virtual void Finish() {} // what was typed or drawn so far counts

    V3EditView& view;

protected:
    CV3DocData& document;
    const std::shared_ptr<CV3ObjectNode> object;
};

// Ends what is being edited, if anything is.
void startEditing(CV3DocData& document, std::shared_ptr<V3Editor> editor);
void stopEditing(CV3DocData& document);
