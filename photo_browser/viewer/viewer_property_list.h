// The viewer's other page: all that is known of the file. Rows can be copied as text.
#pragma once

#include <array>

#include "interface/flat_header_ctrl.h"
#include "photo_browser/viewer/viewer_load_slot.h"

class CViewerPropertyList : public CListCtrl {
public:
    CViewerPropertyList();
    void Fill(const std::string& path, const CViewerLoadSlot* loaded); // "" empties it; null: not loaded yet
    void SaveWidths(const std::string& section);
    void LoadWidths(const std::string& section);

protected:
    const MessageMap& GetMessageMap() const override;
    bool PreCreateWindow(CREATESTRUCT& create) override;

private:
    int OnCreate();
    void OnDestroy();
    void OnSkinChanged();
    void OnKeyDown(UINT key);
    LRESULT OnCustomDraw(NMCUSTOMDRAW& draw);
    void copySelected();
    void OnSize();
    void readWidths();
    void fillWidth();

    CFlatHeaderCtrl header;
    std::array<int, 2> widths; // of name and value, as the user wants them
    int filledWidth = 0;       // of the value where it got the rest of the window
};
