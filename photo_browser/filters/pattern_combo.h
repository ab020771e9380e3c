// Combo box for a pattern of file names: removes characters that aren't allowed there; a right click offers
// placeholders.
#pragma once

#include "photo_browser/widgets/history_combo.h"

constexpr std::string_view notInFileNames = "\\/:*?\"<>|"; // including those that other systems forbid

class CPatternEdit : public CHistoryEdit {
private:
    const MessageMap& GetMessageMap() const override;
    void OnRButtonUp(UINT keys, POINT point);
};

class CFileNameCombo : public CComboBox {
public:
    void SubclassEdit();
    CPatternEdit& Edit() { return edit; }
    // Loads the last used patterns from the settings "<prefix>0" and so on.
    void LoadPatterns(std::string_view section, const std::string& prefix);
    void SavePatterns(std::string_view section, const std::string& prefix);

private:
    const MessageMap& GetMessageMap() const override;
    void OnTextUpdate();

    CPatternEdit edit;
};
