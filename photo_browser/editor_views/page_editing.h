// Lets a person edit the pages of a drawing in a view: loads the drawing library's tools, and is the host that they
// expect, with their commands and the look of new texts.
#pragma once

#include <optional>

#include "common/drawing/document.h"
#include "common/drawing/views.h"
#include "drawing/services/host_state.h"

class PageEditing {
public:
    PageEditing(const Holder<IVnxDocument>& document, const Holder<IVnxView>& view, HostState::Changed changed);
    ~PageEditing(); // before the view and the document go
    PageEditing(const PageEditing&) = delete;
    PageEditing& operator=(const PageEditing&) = delete;

    void Activate(bool on) const;                         // the window around has become the active one, or another has
    HostState& OfDocument() const { return *ofDocument; } // ObjectCommands, TextCommands and ObjectCell
    HostState& OfView() const { return *ofView; }         // ViewCommands
    // Of texts: one step for the user. It is for the letters that he has marked, for all of a text that is only
    // selected, or for what he writes next.
    void Apply(int item, std::optional<int32_t> value = {}) const;

private:
    void activateTopLayer() const;
    void showLook() const; // of a text that is selected, as of one that is written

    const Holder<IVnxDocument> document;
    const Holder<IVnxView> view;
    const Holder<HostState> ofDocument, ofView;
};
