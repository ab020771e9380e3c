// The progress window over long work on pictures: converting, publishing, copying, uploading.
#pragma once

#include "interface/progress_wnd.h"

class CPublishProgressWnd : public CProgressWnd {
public:
    CPublishProgressWnd();
    void SetStatus(int current, int total, UINT formatId); // of a text that takes both numbers
};
