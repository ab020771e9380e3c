// Objects that a document returns to callers: its guidelines, and the activation of its pages.
#pragma once

#include "drawing/document/document_part.h"
#include "drawing/document/guidelines.h"

class CDocUnknown;
class CPageData;

// Keeps no position of its own: that is in the cursor, so a caller can have several cursors open
// at once. Each one from OpenPageCursor() has to be given back to CloseCursor(), which deletes it.
class CGuidelines final : public DocumentMember<IVnxGuidelines> {
public:
    explicit CGuidelines(CDocUnknown& document);
    HRESULT OpenPageCursor(int page, GuidelineCursor** cursor) override;
    HRESULT CloseCursor(GuidelineCursor* cursor) override;
    HRESULT ResetCursor(GuidelineCursor* cursor) override;
    HRESULT NextGuideline(GuidelineCursor* cursor, CStdNode** node, int* horizontal, int* position) override;
    HRESULT AddGuideline(GuidelineCursor* cursor, int horizontal, int position, CStdNode** node) override;
    HRESULT DeleteGuideline(GuidelineCursor* cursor, CStdNode* node) override;
    HRESULT ChangeGuideline(GuidelineCursor* cursor, CStdNode* node, int horizontal, int position) override;
    HRESULT GetGuideline(GuidelineCursor* cursor, CStdNode* node, int* horizontal, int* position) override;
    HRESULT FindGuideline(GuidelineCursor* cursor, const POINT* point, int tolerance, CStdNode** node) override;

private:
    CDocUnknown& document;
};

// Pages are given by number and looked up anew in each call, so no page is held between calls.
class CPageActivation final : public DocumentMember<IVnxPageActivation> {
public:
    explicit CPageActivation(CDocUnknown& document);
    HRESULT ActivatePage(int page) override;
    HRESULT DeactivatePage(int page) override;

private:
    // Shares the checks of both methods; `operation` is the CPageData method to call once the page
    // is found.
    HRESULT forPage(int page, HRESULT (CPageData::*operation)()) const;
    CDocUnknown& document;
};
