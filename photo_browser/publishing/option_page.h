// One page of a template's options: a window with their fields, and who hears which of them. What has no room can be
// scrolled to.
#pragma once

#include <functional>
#include <map>
#include <memory>

#include "photo_browser/publishing/template_group.h"
#include "platform/classes/dialog.h"

class COptionPage : public CDialog {
public:
    explicit COptionPage(std::function<void()> changed); // called when the user has changed any value
    ~COptionPage() override;

    CTemplateGroup& GetContent() { return *content; }
    void SetContent(std::unique_ptr<CTemplateGroup> group) { content = std::move(group); }
    void Open() { isOpen = true; } // all fields are there; before, nothing counts as a change
    void TellChange() { changed(); }

    // Makes a field's window inside the page. Its notices go to the owner.
    void Add(CWnd& window, CTemplateControl& owner, DWORD style, std::string_view text = {}, bool seen = true);

    // Labels that are indented alike share a column, as wide as the template wants it and the longest of them needs it.
    void NeedLabelColumn(int indent, const std::string& label);
    int GetLabelColumn(int indent) const;

protected:
    const MessageMap& GetMessageMap() const override;

private:
    Answer OnCommand(UINT id, int code, HWND control) override;
    void OnSize(int kind, SIZE client);
    void OnVScroll(int code);
    void OnMouseWheel(UINT keys, int delta);
    void placeContent();
    void scrollTo(int position);
    void bringIntoView(HWND field);

    std::function<void()> changed;
    std::map<HWND, CTemplateControl*> owners;
    std::map<int, int> labelColumns; // by indent
    std::unique_ptr<CTemplateGroup> content;
    bool isOpen = false;
};
