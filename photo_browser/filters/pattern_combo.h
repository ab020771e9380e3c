// A pattern for file names: characters that don't belong into them disappear, and a right click offers placeholders.
#pragma once

#include "photo_browser/widgets/history_combo.h"

constexpr std::string_view notInFileNames = "\\/:*?\"<>|"; // also for disks of other systems

class CPatternEdit : public CHistoryEdit {
private:
    const MessageMap& GetMessageMap() const override;
    void OnRButtonUp(UINT keys, POINT point);
};

class CFileNameCombo : public CComboBox {
public:
    void SubclassEdit();
    CPatternEdit& Edit() { return edit; }
    // The newest patterns, kept in the settings as "<prefix>0" and so on.
    void LoadPatterns(std::string_view section, const std::string& prefix);
    void SavePatterns(std::string_view section, const std::string& prefix);

private:
    const MessageMap& GetMessageMap() const override;
    void OnTextUpdate();

    CPatternEdit edit;
};
