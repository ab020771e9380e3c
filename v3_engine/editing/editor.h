// The base class of all editors. An editor creates or changes one object on a page by hand: it draws a shape, drags
// nodes, or edits a text or a table. A document has one editor at a time. The editor's view passes mouse and keyboard
// input to it (edit_input.h), and all views show its marks. Its changes of the document are undo steps of their own.
#pragma once

#include <memory>

#include "platform/windows/window.h"
#include "v3_engine/document/document_data.h"
#include "v3_engine/geometry/mapper.h"

// The view in which the editor works. It must end the editing before it closes or shows another page.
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
    POINT point; // the same in document units, before snapping to guide lines or the grid
    bool shift = false, control = false;
};

enum class V3EditCommand { cut, copy, paste, remove, selectAll };

// An editor is notified of changes before the views are, so that they always draw marks that fit the document.
class V3Editor : public CV3DocumentListener {
public:
    // With an existing object, the editing ends when that is removed from the document.
    V3Editor(CV3DocData& document, V3EditView& view, std::shared_ptr<CV3ObjectNode> object = nullptr)
        : view(view)
        , document(document)
        , object(std::move(object)) {
        document.AddFirstListener(*this);
    }
    ~V3Editor() override { document.RemoveListener(*this); }
    V3Editor(const V3Editor&) = delete;

    virtual void Start() {} // called after the previous editor has ended

    // For the left button. False: the press isn't for this editor, and the editing ends. Otherwise the window captures
    // the mouse until Release() or Drop() is called.
    virtual bool Press(const V3Mouse& mouse) = 0;
    virtual bool DoublePress(const V3Mouse& mouse) { return Press(mouse); } // the second press of a double click
    // With or without the button pressed; also called when only Shift or Ctrl has changed.
    virtual void Move(const V3Mouse&) {}
    virtual void Release(const V3Mouse&) {}
    virtual void Drop() {} // called instead of Release() when a drag is cancelled; nothing is changed
    // The right button: a menu for the object under the pointer will follow.
    virtual void PressForMenu(const V3Mouse&) {}

    // False: the key isn't used, and the window handles it. Editors that take letters use all keys without Ctrl.
    virtual bool Key(WPARAM /*key*/, bool /*shift*/, bool /*control*/) { return false; }
    virtual bool TakesLetters() const { return false; }
    virtual void Letter(char32_t) {}
    virtual bool Run(V3EditCommand) { return false; } // false: the command isn't possible
    virtual void Blink() {}                           // called twice a second, for a caret

    // In pixels of the view that is being drawn, which may be another one than the editor's; its page is that of the
    // editor's view. Call document.ShowMarks() when the marks have changed.
    virtual void DrawMarks(HDC dc, const CV3Mapper& mapper) const = 0;
    virtual StockCursor GetCursor(const V3Mouse&) const { return StockCursor::Arrow; }
    virtual void OnViewMoved() {} // called when the view was scrolled, zoomed or resized
    virtual void OnSaving() {}    // called before the document is saved: store text that is still in an edit field

    void OnPageRemoving(CV3PageNode& page) override;

    virtual bool IsOver() const { return object && !object->GetList(); }
    virtual void Finish() {} // called when the editing ends: keep what was typed or drawn so far

    V3EditView& view;

protected:
    CV3DocData& document;
    const std::shared_ptr<CV3ObjectNode> object;
};

// Ends the current editing, if any, and starts the given editor, which may be null.
void startEditing(CV3DocData& document, std::shared_ptr<V3Editor> editor);
void stopEditing(CV3DocData& document);
