// Shows all properties of the file in place of the picture. Selected rows can be copied as text.
#pragma once

#include <array>

#include "interface/flat_header_ctrl.h"
#include "photo_browser/viewer/viewer_load_slot.h"

class CViewerPropertyList : public CListCtrl {
public:
    CViewerPropertyList();
    // "" clears the list; `loaded` is null while the file is being loaded.
    void Fill(const std::string& path, const CViewerLoadSlot* loaded);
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
    std::array<int, 2> widths; // of the columns name and value, as set by the user
    int filledWidth = 0;       // of the value column after it was extended to the window's edge
};
