// The panel at the left edge of dialogs for several files: a strip of thumbnails, and a button that removes the current
// file. When the last file is removed, the dialog ends with IDCANCEL. The dialog is notified of a selection with
// MSG_STRIP_FILE_CHOSEN, lParam: const CThumbItem*.
#pragma once

#include "interface/mass_file_frame.h"
#include "photo_browser/previews/thumb_strip.h"
#include "platform/classes/basic_controls.h"

class CMassFileView : public CFileStripPanel {
public:
    CMassFileView()
        : CFileStripPanel(strip) {}
    bool Create(HWND parent, const RECT& place);
    CThumbStrip strip; // can be filled before the window exists

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void Arrange(const RECT& client) override;
    void OnRemove();

    CButton removeButton;
};
