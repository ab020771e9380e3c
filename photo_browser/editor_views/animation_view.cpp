/*
 * Plays an animation by filling an editor view with a child viewer window, which gets the path
 * from OpenFile() and follows the size of the view. The host has to be set before the window is
 * created, since OnCreate() attaches the viewer with the host's context and fails without it.
 */
#include "photo_browser/editor_views/animation_view.h"

#include "photo_browser/base/application.h"

// Destroyed here, while the viewer and this class's message map still exist. In the base
// destructor, WM_DESTROY would no longer reach OnDestroy().
CKpxEditorViewAnim::~CKpxEditorViewAnim() { DestroyWindow(*this); }

const MessageMap& CKpxEditorViewAnim::GetMessageMap() const {
    static const MessageMap map{
        CKpxEditorView::GetMessageMap(),
        on<WM_CREATE>(&CKpxEditorViewAnim::OnCreate),
        on<WM_SIZE>(&CKpxEditorViewAnim::OnSize),
        on<WM_DESTROY>(&CKpxEditorViewAnim::OnDestroy),
    };
    return map;
}

bool CKpxEditorViewAnim::PreCreateWindow(CREATESTRUCT& create) {
    if (!CKpxEditorView::PreCreateWindow(create)) return false;
    create.style &= ~DWORD(WS_HSCROLL | WS_VSCROLL);
    return true;
}

int CKpxEditorViewAnim::OnCreate() {
    if (!host || !viewer.Create(*this, 0, GetClientRect(*this))) return -1;
    viewer.SetMiddleButtonTarget(*this);
    viewer.EnableTitleUpdates(false);
    return viewer.Attach(GetApplicationState().cache, host->GetAppContext()) ? 0 : -1;
}

void CKpxEditorViewAnim::OnSize(int, SIZE client) {
    Default();
    SetWindowPos(viewer, nullptr, 0, 0, client.cx, client.cy, SWP_NOMOVE | SWP_NOACTIVATE | SWP_NOZORDER);
}

void CKpxEditorViewAnim::OnDestroy() {
    // WM_DESTROY reaches a parent before its children, so the viewer still has its window here.
    DestroyWindow(viewer);
    Default();
}

bool CKpxEditorViewAnim::OpenFile(const std::string& path) {
    if (!CKpxEditorView::OpenFile(path)) return false;
    viewer.ShowFile(path);
    for (const int pane : {1, 2})
        host->SetStatusText(pane, {});
    return true;
}

void CKpxEditorViewAnim::CloseDocument() {
    viewer.CloseItem();
    viewer.ReleaseSlots();
    CKpxEditorView::CloseDocument();
}
