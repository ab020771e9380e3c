// The progress window for long operations on pictures: converting, publishing, copying, uploading.
#pragma once

#include "interface/progress_wnd.h"

class CPublishProgressWnd : public CProgressWnd {
public:
    CPublishProgressWnd();
    void SetStatus(int current, int total, UINT formatId); // formatId: a text with placeholders for both numbers
};
