// The guidelines of pages, as tools work with them: by cursors, and without the ones along the margins.
#pragma once

#include "platform/objects/unknown.h"

class CStdNode;
struct GuidelineCursor;

#pragma GCC visibility push(default)

class IVnxGuidelines : public IUnknown {
public:
    static constexpr IID iid = {0x99CB262B, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT OpenPageCursor(int page, GuidelineCursor** cursor) = 0; // for CloseCursor
    virtual HRESULT CloseCursor(GuidelineCursor* cursor) = 0;
    virtual HRESULT ResetCursor(GuidelineCursor* cursor) = 0;
    // Each result may be null. S_FALSE: none is left.
    virtual HRESULT NextGuideline(GuidelineCursor* cursor, CStdNode** node, int* horizontal, int* position) = 0;
    virtual HRESULT AddGuideline(GuidelineCursor* cursor, int horizontal, int position, CStdNode** node) = 0;
    virtual HRESULT DeleteGuideline(GuidelineCursor* cursor, CStdNode* node) = 0;
    virtual HRESULT ChangeGuideline(GuidelineCursor* cursor, CStdNode* node, int horizontal, int position) = 0;
    virtual HRESULT GetGuideline(GuidelineCursor* cursor, CStdNode* node, int* horizontal, int* position) = 0;
    // The nearest one within the tolerance. S_FALSE: none.
    virtual HRESULT FindGuideline(GuidelineCursor* cursor, const POINT* point, int tolerance, CStdNode** node) = 0;
};

// Whoever shows a page tells so: its objects prepare what they need only while somebody looks.
class IVnxPageActivation : public IUnknown {
public:
    static constexpr IID iid = {0x99CB262E, 0x0709, 0x11D0, {0x94, 0x6A, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    virtual HRESULT ActivatePage(int page) = 0; // counted
    virtual HRESULT DeactivatePage(int page) = 0;
};

#pragma GCC visibility pop
