// The panel at the left edge of a dialog that works on several files: a strip with their pictures, and a button that
// takes the current one out. When none is left, the dialog ends with IDCANCEL. The dialog hears MSG_STRIP_FILE_CHOSEN,
// lParam: const CThumbItem*.
#pragma once

#include "interface/mass_file_frame.h"
#include "photo_browser/previews/thumb_strip.h"
#include "platform/classes/basic_controls.h"

class CMassFileView : public CFileStripPanel {
public:
    CMassFileView()
        : CFileStripPanel(strip) {}
    bool Create(HWND parent, const RECT& place);
    CThumbStrip strip; // can be filled before there is a window

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void Arrange(const RECT& client) override;
    void OnRemove();

    CButton removeButton;
};
