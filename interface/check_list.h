// Names with check boxes, in groups of one colour each.
#pragma once

#include <vector>

#include "platform/classes/choice_controls.h"

class CCheckList : public CCheckListBox {
public:
    // In its place: by group, then by text. The groups 1 to 4 have a colour. A tab in the text begins a second column.
    int AddItem(const std::string& text, int group);
    int FindItem(int behind, std::string_view prefix) const; // -1: none; behind -1: from the first

    void ColourGroups(bool on) { coloured = on; } // they are at first

    void SaveStates();       // of all boxes
    bool IsModified() const; // since then

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnDrawItem(const DRAWITEMSTRUCT& item) const;
    void OnLButtonUp();

    std::vector<int> saved;
    bool coloured = true;
};

constexpr UINT CheckListClicked = 25034; // the parent's command: look at the boxes
