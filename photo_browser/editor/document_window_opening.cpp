// Opens and closes the document of a window, and reads its file again.
#include <set>

#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_editor_ids.h"
#include "KPX5Res_editor_views_ids.h"
#include "KPX5Res_main_frame_ids.h"
#include "browser_core/formats.h"
#include "drawing/objects/text_services.h"
#include "interface/modal_state.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/missing_parts.h"
#include "photo_browser/base/scanning.h"
#include "photo_browser/base/unsaved_work.h"
#include "photo_browser/editor/document_window.h"
#include "photo_browser/editor_views/animation_view.h"
#include "photo_browser/editor_views/bitmap_view.h"
#include "photo_browser/editor_views/page_view.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/volumes.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
int kindOf(const std::string& file) { return isOutOfReach(file) ? int(KpxNoImage) : KpxGetImageType(file.c_str()); }

std::unique_ptr<CKpxEditorView> viewFor(const std::string& file) {
    const int type = kindOf(file);
    if (CKpxEditorViewBmp::CanOpenType(type)) return std::make_unique<CKpxEditorViewBmp>();
    if (CKpxEditorViewAnim::CanOpenType(type)) return std::make_unique<CKpxEditorViewAnim>();
    if (CKpxEditorViewVect::CanOpenType(type)) return std::make_unique<CKpxEditorViewVect>();
    return nullptr;
}
} // namespace

// ---- opening --------------------------------------------------------------------------------------------------------

bool DocumentWindow::OpenFile(const std::string& file, IDataObject* data) {
    if (data) return OpenDataObject(data);
    if (!loadFile(file)) {
        openFormer();
        return false;
    }
    folder.Open(file);
    opened = path;
    hasStepped = false;
    return true;
}

// The old document stays open if the file can't be shown.
bool DocumentWindow::loadFile(const std::string& file) {
    const CWaitCursor wait;
    std::unique_ptr<CKpxEditorView> next = viewFor(file);
    if (!next) {
        TellNotOpened(*this, file);
        return false;
    }
    CKpxEditorView& made = *next;
    if (!show(std::move(next), [&] { return made.OpenFile(file); })) return false;
    setPath(file);
    setUnsaved(Unsaved::Nothing);
    return true;
}

// Opens a picture in the present view, since a new window would delay it. Returns nothing if the file needs a new view.
std::optional<bool> DocumentWindow::showInPlace(const std::string& file) {
    const bool isPicture = dynamic_cast<const CKpxEditorViewBmp*>(view.get());
    if (isPicture) view->FinishEdits();
    // CloseDocument() has to ask the user first.
    if (!isPicture || HasChanges() || view->GetOpenStep() == ids::ApplyTool) return {};
    if (!CKpxEditorViewBmp::CanOpenType(kindOf(file))) return {};
    if (!view->OpenFile(file)) return false;
    setPath(file);
    return true;
}

bool DocumentWindow::OpenDataObject(IDataObject* data) {
    if (!data || !CKpxEditorViewBmp::CanPasteDataObject(data)) return false;
    const CWaitCursor wait;
    if (OwnedImage image = CKpxEditorViewBmp::ImageIn(*data)) return OpenImage(image.release());
    AppMessageBoxId(*this, ids::PictureNotChanged, MB_ICONERROR);
    return false;
}

bool DocumentWindow::OpenImage(HIMAGE image) {
    OwnedImage own(image);
    auto next = std::make_unique<CKpxEditorViewBmp>();
    CKpxEditorViewBmp& made = *next;
    return own && showNew(std::move(next), [&] { return made.OpenImage(std::move(own)); });
}

bool DocumentWindow::OpenDocument(IUnknown* document, const std::string& file) {
    auto next = std::make_unique<CKpxEditorViewVect>();
    CKpxEditorViewVect& made = *next;
    // The previous document may be saved over the same file before it is closed.
    const std::optional<FileStamp> saved = FileStamp::of(file);
    bool isSaved = false;
    const auto load = [&] {
        isSaved = saved && FileStamp::of(file) == saved;
        return made.OpenDocument(document, isSaved);
    };
    if (!document || !showNew(std::move(next), load)) {
        if (!view) AppMessageBoxId(*this, ids::PagesNotTaken); // otherwise the previous document is still open
        return false;
    }
    if (isSaved) {
        setPath(file);
        setUnsaved(Unsaved::Nothing);
        folder.Open(file);
    }
    return true;
}

bool DocumentWindow::showNew(std::unique_ptr<CKpxEditorView> next, const std::function<bool()>& load) {
    if (!show(std::move(next), load)) return false;
    folder.Close();
    hasStepped = false;
    setPath({});
    setUnsaved(Unsaved::Changes);
    return true;
}

bool DocumentWindow::show(std::unique_ptr<CKpxEditorView> next, const std::function<bool()>& load) {
    if (!CloseDocument()) return false;
    opening = Opening::ByUser;
    view = std::move(next);
    view->SetEditorWnd(this);
    const bool isMade = view->Create(*this, 0);
    constexpr UINT onlyInFront = SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE;
    // The previous view covers the new one until that is complete.
    if (before.view) SetWindowPos(*before.view, HWND_TOP, 0, 0, 0, 0, onlyInFront);
    if (!isMade || (OnSize(), !load())) {
        dropDocument();
        return false;
    }
    onViewChanged();
    return true;
}

// While a file is being read again, its former picture may return. An editor for one document may be about to close.
bool DocumentWindow::IsFree() const { return !view && !before.view && opening != Opening::WithWindow; }

void DocumentWindow::StayOnlyWithDocument() {
    if (!view || view->IsEmpty()) opening = Opening::WithWindow;
    if (!view) PostMessage(GetParent(*this), WM_CLOSE);
}

// Opens the previous file again, after a file that couldn't be read or whose reading was cancelled.
void DocumentWindow::openFormer() {
    if (view) return;
    const Place last = std::exchange(former, {});
    if (!isOutOfReach(last.path) && fileExists(last.path) && loadFile(last.path)) {
        original = last.original;
        return;
    }
    updateTitle();
    if (opening == Opening::WithWindow) PostMessage(GetParent(*this), WM_CLOSE);
}

// If the previous file is in another folder, `folder` has to be opened again, too.
void DocumentWindow::StopReading() {
    if (before.view) return undoReading();
    const std::string place = path::parent(original);
    dropDocument();
    openFormer();
    if (path::parent(original) != place) folder.Open(original);
}

// Posted, since the view may call this while the file is still being opened.
void DocumentWindow::OnFileRead() { PostMessage(*this, MSG_FILE_READ); }

void DocumentWindow::finishOpening() {
    CKpxEditorViewVect* const pages = GetPages();
    if (!view || (pages && pages->IsReading())) return; // meanwhile another file is being opened
    const bool isStep = opening == Opening::ByStep;
    const bool isDisturbing = GetForegroundWindow() != GetTopLevel(*this) || HasModalState(*this);
    if (!view->IsEmpty()) {
        before = {};
        if (opening == Opening::WithWindow) opening = Opening::ByUser;
        if (pages && pages->CanReplace(path)) {
            const int previous = GetSelectedTool();
            EditPages();
            if (isStep) SelectTool(previous); // the drawing tools would use the keys for the next step
        }
        if (pages) tellMissing(*pages->GetDocument(), isStep || isDisturbing);
    } else if (before.view) {
        TellNotOpened(*this, path);
        undoReading();
    } else if (pages && (isStep || isDisturbing)) {
        pages->Say(NotOpenedText(path));
    } else {
        if (pages) TellNotOpened(*this, path); // for pictures, the view has shown the message
        if (former.path == path) former = {};  // the file was opened again and is damaged now
        StopReading();
    }
}

// Most pages of a user have the same fonts, so one message about them is enough while the program runs.
void DocumentWindow::tellMissing(IVnxDocument& document, bool isQuiet) {
    static std::set<std::string> toldFonts;
    const std::string pages = PagesMissingText(path), fonts = missingFontsText(document);
    const std::string text = pages.empty() || fonts.empty() ? pages + fonts : pages + " " + fonts;
    if (text.empty()) return;
    if (isQuiet || (pages.empty() && toldFonts.contains(fonts))) return SetStatusText(2, text);
    toldFonts.insert(fonts);
    AppMessageBox(*this, text, MB_ICONWARNING);
}

// ---- reading a file again -------------------------------------------------------------------------------------------

bool DocumentWindow::CanOpenAgain() const { return HasChanges() && !isOutOfReach(path) && fileExists(path); }

void DocumentWindow::OpenAgain() {
    if (isOutOfReach(path) || !fileExists(path)) return;
    if (!HasChanges() || ask(ids::LoseChanges, MB_YESNO | MB_DEFBUTTON2) == IDYES) readAgain();
}

void DocumentWindow::readAgain() {
    if (!view || HasModalState(*this)) return;
    const CWaitCursor wait;
    view->OnEditorKillFocus();
    watch.Skip(); // if it can't be read, it may be written once more
    before = {std::move(view), watch, {path, original}, statusBar.GetPanes(), zoom};
    const bool isShown = loadFile(std::string(path));
    auto* const picture = dynamic_cast<CKpxEditorViewBmp*>(view.get());
    if (!isShown || (picture && !picture->GetImage())) return undoReading();
    if (!GetPages())
        before = {};
    else if (before.view) // kept until the pages have been read in the background
        ShowWindow(*before.view, SW_HIDE);
}

void DocumentWindow::undoReading() {
    dropDocument();
    Shown shown = std::exchange(before, {});
    view = std::move(shown.view);
    setPath(shown.place.path);
    original = shown.place.original;
    watch = shown.watch;
    ShowWindow(*view, SW_SHOWNA);
    OnSize();
    onViewChanged();
    SetZoomValue(shown.zoom);
    statusBar.SetPanes(std::move(shown.texts));
    // Animations can't be saved.
    setUnsaved(IsCommandEnabled(ViewCommand::Save) ? Unsaved::Everything : Unsaved::Nothing);
}

// ---- scanned pictures -----------------------------------------------------------------------------------------------

void DocumentWindow::OnImageScanned(WPARAM, LPARAM block) {
    scanned = TakeScannedPage(HGLOBAL(block));
    if (scanned && !HasModalState(*this)) takeScan();
}

// Opens the page in another editor if the user wants to go on editing the document of this one.
void DocumentWindow::takeScan() {
    OwnedImage page = std::move(scanned);
    if (CloseDocument())
        OpenImage(page.release());
    else
        context->OpenImageInEditor(page.release(), false, 0);
}

// ---- closing --------------------------------------------------------------------------------------------------------

// Asks about lines that were drawn for a correction but not applied, since that is easily overlooked. Doesn't ask about
// a selection: it may have been made for copying.
bool DocumentWindow::finishEdits() {
    if (!view) return true;
    finishTyping();
    view->FinishEdits();
    if (view->GetOpenStep() != ids::ApplyTool) return true;
    SetForegroundWindow(GetTopLevel(*this)); // the question may come up because another window is being closed
    const int answer = ask(ids::LinesNotApplied, MB_YESNOCANCEL);
    if (answer == IDYES) SendMessage(*this, WM_COMMAND, ids::ApplyTool);
    if (answer == IDNO) view->DropOpenStep();
    return view->GetOpenStep() == 0; // false if the correction has failed
}

// The document stays modified until it is gone, since another window may still refuse to close. It also does if only
// one of its pages was saved.
bool DocumentWindow::QueryClose() {
    if (!finishEdits()) return false;
    if (!HasChanges()) return true;
    SetForegroundWindow(GetTopLevel(*this)); // the question may come up because another window is being closed
    const std::vector<MessageButton> answers{{IDYES, GetAppText(ids::SaveThem)},
                                             {IDNO, GetAppText(ids::DontSaveThem)},
                                             {IDCANCEL, GetAppText(ids::GoOnEditing)}};
    const ModalScope modal(*this);
    // Somebody who has drawn on a photograph for fun may want to keep it as it was, too.
    const UINT question = CanOpenAgain() && !IsUnsavedCopy(path) ? ids::SaveAndReplace : ids::SaveChanges;
    const int answer = ShowMessage(*this, formatText(GetAppText(question), {GetTitle()}),
                                   GetAppText(ids::EditorCaption), MessageSign::Question, answers, IDYES, IDCANCEL);
    return answer == IDNO || (answer == IDYES && Save() && !HasChanges());
}

void DocumentWindow::OnClosed() {
    const bool isOther = hasStepped && !original.empty() && original != opened;
    BrowserPane* const browser = isOther ? context->GetActiveBrowser() : nullptr;
    if (browser) browser->FollowEditor(opened, original);
}

void DocumentWindow::OnEndSession() {
    if (view) view->FinishEdits();
    if (view && HasChanges()) view->KeepUnsaved(title);
}

bool DocumentWindow::CloseDocument() {
    if (!view) return true;
    if (HasModalState(*this) || !QueryClose()) return false;
    if (!view->IsEmpty()) former = {path, original};
    dropDocument();
    before = {};
    return true;
}

void DocumentWindow::dropDocument() {
    if (!view) return;
    view->OnEditorKillFocus();
    view->CloseDocument();
    view.reset();
    unsaved = Unsaved::Nothing;
    setPath({});
    for (const int pane : {1, 2})
        SetStatusText(pane, {});
    SetZoomValue(-1);
    onViewChanged();
    InvalidateRect(*this);
}
