// The panel at the left edge of a dialog that works on several files. The dialog hears of a chosen file by
// MSG_STRIP_FILE_CHOSEN, lParam: const CThumbItem*.
#pragma once

#include "interface/file_strip.h"

// Holds any strip, and whatever else who derives from it places beside it.
class CFileStripPanel : public CWnd {
public:
    bool Create(HWND parent, const RECT& place);

protected:
    explicit CFileStripPanel(CFileStrip& strip) // a member of who derives from this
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
    CMassFileList list; // can be filled before there is a window

private:
    void Arrange(const RECT& client) override;
};
