// Makes the pages of a drawing editable: loads the tools of the drawing library and acts as their host, which holds the
// states of commands and the look of new texts.
#pragma once

#include <optional>
#include <string>

#include "common/drawing/document.h"
#include "common/drawing/views.h"
#include "drawing/services/host_state.h"

class PageEditing {
public:
    PageEditing(const Holder<IVnxDocument>& document, const Holder<IVnxView>& view, HostState::Changed changed);
    ~PageEditing(); // must be destroyed before the view and the document are released
    PageEditing(const PageEditing&) = delete;
    PageEditing& operator=(const PageEditing&) = delete;

    void Activate(bool on) const; // to be called when the editor's window is activated or deactivated
    HostState& OfDocument() const { return *ofDocument; } // for ObjectCommands, TextCommands and ObjectCell
    HostState& OfView() const { return *ofView; }         // for ViewCommands
    // For the status bar, in the document's unit: the size of what is selected, drawn or resized, the place of what is
    // moved, or the angle of what is turned. "" if there is none, and while an object is edited by its own handles.
    // After each change, the constructor's callback gets ObjectCommands::size.
    std::string Measures() const;
    bool CanApply() const; // false while several objects are selected; Apply() then does nothing
    // Changes the look of a text in a single undo step. Applies to the marked letters, to the whole text if it is only
    // selected as an object, or else to what the user types next.
    void Apply(int item, std::optional<int32_t> value = {}) const;

private:
    void activateTopLayer() const;
    void showLook() const; // publishes the look of the selected text, as if it were being edited

    const Holder<IVnxDocument> document;
    const Holder<IVnxView> view;
    const Holder<HostState> ofDocument, ofView;
    bool isTurning = false; // by the current drag
};
