// A list of names with check boxes, divided into groups with a colour each.
#pragma once

#include <vector>

#include "platform/classes/choice_controls.h"

class CCheckList : public CCheckListBox {
public:
    // Adds the item sorted by group, then by text. Groups 1 to 4 have a colour. A tab in the text begins a second
    // column.
    int AddItem(const std::string& text, int group);
    // Returns -1 if there is none; behind -1: searches from the first item.
    int FindItem(int behind, std::string_view prefix) const;

    void ColourGroups(bool on) { coloured = on; } // initially true

    void SaveStates();       // stores the states of all check boxes
    bool IsModified() const; // whether a state has changed since SaveStates()

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnDrawItem(const DRAWITEMSTRUCT& item) const;
    void OnLButtonUp();

    std::vector<int> saved;
    bool coloured = true;
};

constexpr UINT CheckListClicked = 25034; // command sent to the parent when check boxes may have changed
