// The panel at the left edge of a dialog that works on several files: their pictures in a grid. The dialog hears of a
// chosen file by MSG_STRIP_FILE_CHOSEN, lParam: const CThumbItem*.
#pragma once

#include "interface/file_strip.h"

class CMassFileList : public CFileStrip {
public:
    CMassFileList()
        : CFileStrip(Arrangement::Grid, 3) {}
};

class CMassFileFrame : public CWnd {
public:
    bool Create(HWND parent, const RECT& place);
    CMassFileList list; // can be filled before there is a window

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnSize();
    void OnFileChosen(WPARAM wParam, LPARAM item);
};
