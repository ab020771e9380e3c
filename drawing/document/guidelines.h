// Access to the guidelines of pages for tools, by cursors. Guidelines of the margins are excluded.
#pragma once

#include "platform/objects/unknown.h"

class CStdNode;
struct GuidelineCursor;

#pragma GCC visibility push(default)

class IVnxGuidelines : public IUnknown {
public:
    static constexpr IID iid = {0x99CB262B, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT OpenPageCursor(int page, GuidelineCursor** cursor) = 0; // to be closed with CloseCursor()
    virtual HRESULT CloseCursor(GuidelineCursor* cursor) = 0;
    virtual HRESULT ResetCursor(GuidelineCursor* cursor) = 0;
    // Each result may be null. S_FALSE: there are no more.
    virtual HRESULT NextGuideline(GuidelineCursor* cursor, CStdNode** node, int* horizontal, int* position) = 0;
    virtual HRESULT AddGuideline(GuidelineCursor* cursor, int horizontal, int position, CStdNode** node) = 0;
    virtual HRESULT DeleteGuideline(GuidelineCursor* cursor, CStdNode* node) = 0;
    virtual HRESULT ChangeGuideline(GuidelineCursor* cursor, CStdNode* node, int horizontal, int position) = 0;
    virtual HRESULT GetGuideline(GuidelineCursor* cursor, CStdNode* node, int* horizontal, int* position) = 0;
    // Returns the nearest guideline within the tolerance. S_FALSE: none.
    virtual HRESULT FindGuideline(GuidelineCursor* cursor, const POINT* point, int tolerance, CStdNode** node) = 0;
};

// To be called by everything that shows a page: objects prepare data for drawing only while their page is active.
class IVnxPageActivation : public IUnknown {
public:
    static constexpr IID iid = {0x99CB262E, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT ActivatePage(int page) = 0; // calls are counted
    virtual HRESULT DeactivatePage(int page) = 0;
};

#pragma GCC visibility pop
