// Edits the list of fonts that exported files may use. A line has one font or none.
#pragma once

#include "graphic_filters/settings/profile_file.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/dialog.h"

class FontTableDialog : public CDialog {
public:
    FontTableDialog(ProfileFile& file, HWND owner);

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnLine();
    void OnAssign();
    std::string textOfLine(size_t line) const;

    ProfileFile& file;
    std::vector<Profile::FontPair> fonts; // one for each line
    CListBox lines;
    bool isChanged = false;
};
