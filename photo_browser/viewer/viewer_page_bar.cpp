/*
 * Shows the page number of a drawing beside two buttons that turn the pages. The viewer holds the
 * page and the count; Fill() and OnPaint() read them afresh, and a negative value means that they
 * aren't known. A click goes through the message map to step(), which sets the page in the viewer
 * and then calls Fill() to update the buttons and the text.
 */
#include "photo_browser/viewer/viewer_page_bar.h"

#include "KPX5Res_viewer_ids.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/skin.h"
#include "photo_browser/viewer/viewer_wnd.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/format_text.h"

namespace {
// The buttons send these ids as commands, so the ids given to Create() and those in the message
// map must agree.
enum Control : int { NextButton = 25044, PreviousButton = 25045 };
constexpr int barHeight = 21;
} // namespace

const MessageMap& CViewerPageBar::GetMessageMap() const {
    using Bar = CViewerPageBar;
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_CREATE>(&Bar::OnCreate),
        on<WM_SIZE>(&Bar::OnSize),
        on<WM_PAINT>(&Bar::OnPaint),
        on<MSG_SKIN_CHANGED>(&Bar::OnSkinChanged),
        command(PreviousButton, &Bar::OnPreviousPage),
        command(NextButton, &Bar::OnNextPage),
    };
    return map;
}

bool CViewerPageBar::Applies() const {
    const CViewerLoadSlot* shown = viewer.GetShown();
    // Asking for more than one page also excludes the -1 of an unknown count.
    return shown && shown->GetKind() == KpxDrawing && viewer.GetPageCount() > 1;
}
int CViewerPageBar::GetHeight() const { return px(barHeight); }

int CViewerPageBar::OnCreate() {
    const DWORD buttonStyle = WS_CHILD | WS_VISIBLE | BS_OWNERDRAW;
    previousButton.Create(*this, PreviousButton, {}, buttonStyle, GetAppText(KPX5Res_ids::PreviousPageTip));
    nextButton.Create(*this, NextButton, {}, buttonStyle, GetAppText(KPX5Res_ids::NextPageTip));
    previousButton.SetImages(StepBackPicture, toolPictureMask, true);
    nextButton.SetImages(StepForwardPicture, toolPictureMask, true);
    return 0;
}

void CViewerPageBar::OnSize() {
    // If px() changes nothing, a height of 21 gives buttons of 18 pixels at x = 2 and x = 22.
    // OnPaint() then starts the text at 2 + 2 * (21 + 1) = 46, to the right of both.
    const int height = GetClientRect(*this).height(), side = height - px(3);
    MoveWindow(previousButton, px(2), px(2), side, side, true);
    MoveWindow(nextButton, height + px(1), px(2), side, side, true);
}

void CViewerPageBar::OnPaint() {
    const CPaintDC dc(*this);
    const RECT client = GetClientRect(*this);
    FillSolidRect(dc, client, GetSysColor(COLOR_BTNFACE));
    FillSolidRect(dc, {0, 0, client.right, px(1)}, GetSysColor(COLOR_BTNSHADOW));
    const int count = viewer.GetPageCount(), page = viewer.GetCurrentPage();
    if (count < 0 || page < 0) return;
    const SavedState saved(dc);
    SelectObject(dc, GetInterfaceFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(COLOR_BTNTEXT));
    TextOut(dc, px(2) + 2 * (client.height() + px(1)), px(4),
            formatText(GetAppText(KPX5Res_ids::PageOfPages), {page, count}));
}

void CViewerPageBar::Fill() {
    const int count = viewer.GetPageCount(), page = viewer.GetCurrentPage();
    const bool isKnown = count >= 0 && page >= 0;
    // Pages count from 1: on page 1 of 3 only the next button is enabled, on page 3 only the
    // previous one.
    EnableWindow(previousButton, isKnown && page >= 2);
    EnableWindow(nextButton, isKnown && page != count);
    InvalidateRect(*this);
}

void CViewerPageBar::step(int pages) {
    // The range isn't checked here; Fill() disables the button that would lead beyond the first or
    // last page.
    viewer.SetCurrentPage(viewer.GetCurrentPage() + pages);
    Fill();
}
