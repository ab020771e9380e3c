// The panel at the left edge of dialogs that edit several files. The dialog gets MSG_STRIP_FILE_CHOSEN when a file was
// chosen, with a const CThumbItem* in lParam.
#pragma once

#include "interface/file_strip.h"

// Contains a strip of files. Derived classes can add other controls.
class CFileStripPanel : public CWnd {
public:
    bool Create(HWND parent, const RECT& place);

protected:
    explicit CFileStripPanel(CFileStrip& strip) // the strip must be a member of the derived class
        : strip(strip) {}
    const MessageMap& GetMessageMap() const override;
    virtual void Arrange(const RECT& client) = 0;

private:
    void OnSize();
    void OnPaint();
    void OnFileChosen(WPARAM wParam, LPARAM item);

    CFileStrip& strip;
};

class CMassFileList : public CFileStrip {
public:
    CMassFileList()
        : CFileStrip(Arrangement::Grid, 3) {}
};

class CMassFileFrame : public CFileStripPanel {
public:
    CMassFileFrame()
        : CFileStripPanel(list) {}
    CMassFileList list; // can be filled before the window is created

private:
    void Arrange(const RECT& client) override;
};
