// A combo box that remembers what was typed into it.
#pragma once

#include "platform/classes/basic_controls.h"
#include "platform/classes/choice_controls.h"

class CHistoryEdit : public CEdit {
public:
    void AppendText(const std::string& text); // adds it as an undoable change
};

class CHistoryCombo : public CComboBox {
public:
    // The default text is shown if the history is empty, but isn't stored in it. A history that was never stored begins
    // as a copy of the one named last.
    void LoadHistory(const std::string& valueName, int defaultTextId = -1, const std::string& copied = {});
    void SaveHistory();
    void AddEntry(const std::string& text, bool asDefault = false); // inserts the text at the top and selects it
    // Shows these texts above the history, without storing them there. They replace those of the last call.
    void Offer(const std::vector<std::string>& texts, const std::string& chosen);
    std::vector<std::string> GetHistory() const; // newest first, without the offered texts

    void SubclassEdit();
    CHistoryEdit& Edit() { return edit; }

private:
    int put(const std::string& text, int place); // inserts the text unless it is in the list; returns its index
    void dropOffers();

    std::string section;
    int offered = 0; // number of offered texts at the top of the list
    CHistoryEdit edit;
};
