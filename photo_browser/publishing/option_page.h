// One page of a template's options: a window with their fields, scrollable if there are many. It passes the
// notifications of each field to the control that owns it.
#pragma once

#include <functional>
#include <map>
#include <memory>

#include "photo_browser/publishing/template_group.h"
#include "platform/classes/dialog.h"

class COptionPage : public CDialog {
public:
    explicit COptionPage(std::function<void()> changed); // called when the user changes a value
    ~COptionPage() override;

    CTemplateGroup& GetContent() { return *content; }
    void SetContent(std::unique_ptr<CTemplateGroup> group) { content = std::move(group); }
    void Open() { isOpen = true; } // to be called when all fields exist; earlier notifications are ignored
    void TellChange() { changed(); }

    // Creates the window of a field. Its notifications are passed to `owner`.
    void Add(CWnd& window, CTemplateControl& owner, DWORD style, std::string_view text = {}, bool seen = true);

    // Labels with the same indentation share a column. It is as wide as the template wants, but at least as wide as its
    // longest label.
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
    std::map<int, int> labelColumns; // by indentation
    std::unique_ptr<CTemplateGroup> content;
    bool isOpen = false;
};
