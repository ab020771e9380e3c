// Opens, saves and closes the document of an editor, and watches its file.
#include <set>

#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_editor_ids.h"
#include "KPX5Res_editor_views_ids.h"
#include "KPX5Res_main_frame_ids.h"
#include "KPX5Res_page_output_ids.h"
#include "browser_core/formats.h"
#include "drawing/objects/text_services.h"
#include "file_dialogs/file_dialogs.h"
#include "interface/modal_state.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/browse_path.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/missing_parts.h"
#include "photo_browser/base/scanning.h"
#include "photo_browser/base/unsaved_work.h"
#include "photo_browser/editor/editor_wnd.h"
#include "photo_browser/editor_views/animation_view.h"
#include "photo_browser/editor_views/bitmap_view.h"
#include "photo_browser/editor_views/page_view.h"
#include "photo_browser/files/file_actions.h"
#include "platform/base/file.h"
#include "platform/base/may_write.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/moved_files.h"
#include "platform/shell/trash.h"
#include "platform/shell/volumes.h"
#include "platform/windows/format_text.h"
#include "platform/windows/modal_loop.h"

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

bool CEditorWnd::OpenFile(const std::string& file, IDataObject* data) {
    if (data) return OpenDataObject(data);
    if (!loadFile(file)) {
        comeBack();
        return false;
    }
    folder.Open(file);
    opened = path;
    hasStepped = false;
    return true;
}

// The old document stays open if the file can't be shown.
bool CEditorWnd::loadFile(const std::string& file) {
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

bool CEditorWnd::OpenDataObject(IDataObject* data) {
    if (!data || !CKpxEditorViewBmp::CanPasteDataObject(data)) return false;
    const CWaitCursor wait;
    if (OwnedImage image = CKpxEditorViewBmp::ImageIn(*data)) return OpenImage(image.release());
    AppMessageBoxId(*this, ids::PictureNotChanged, MB_ICONERROR);
    return false;
}

bool CEditorWnd::OpenImage(HIMAGE image) {
    OwnedImage own(image);
    auto next = std::make_unique<CKpxEditorViewBmp>();
    CKpxEditorViewBmp& made = *next;
    return own && showNew(std::move(next), [&] { return made.OpenImage(std::move(own)); });
}

bool CEditorWnd::OpenDocument(IUnknown* document, const std::string& file) {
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

bool CEditorWnd::showNew(std::unique_ptr<CKpxEditorView> next, const std::function<bool()>& load) {
    if (!show(std::move(next), load)) return false;
    folder.Close();
    hasStepped = false;
    setPath({});
    setUnsaved(Unsaved::Changes);
    return true;
}

bool CEditorWnd::show(std::unique_ptr<CKpxEditorView> next, const std::function<bool()>& load) {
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
bool CEditorWnd::IsFree() const { return !view && !before.view && opening != Opening::WithWindow; }

void CEditorWnd::StayOnlyWithDocument() {
    if (!view || view->IsEmpty()) opening = Opening::WithWindow;
    if (!view) PostMessage(GetParent(*this), WM_CLOSE);
}

// Opens the previous file again, after a file that couldn't be read or whose reading was cancelled.
void CEditorWnd::comeBack() {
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
void CEditorWnd::StopReading() {
    if (before.view) return takeBack();
    const std::string place = path::parent(original);
    dropDocument();
    comeBack();
    if (path::parent(original) != place) folder.Open(original);
}

// Posted, since the view may call this while the file is still being opened.
void CEditorWnd::OnFileRead() { PostMessage(*this, MSG_FILE_READ); }

void CEditorWnd::finishOpening() {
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
        takeBack();
    } else if (pages && (isStep || isDisturbing)) {
        pages->Say(NotOpenedText(path));
    } else {
        if (pages) TellNotOpened(*this, path); // for pictures, the view has shown the message
        if (former.path == path) former = {};  // the file was opened again and is damaged now
        StopReading();
    }
}

// Most pages of a user have the same fonts, so one message about them is enough while the program runs.
void CEditorWnd::tellMissing(IVnxDocument& document, bool isQuiet) {
    static std::set<std::string> toldFonts;
    const std::string pages = PagesMissingText(path), fonts = missingFontsText(document);
    const std::string text = pages.empty() || fonts.empty() ? pages + fonts : pages + " " + fonts;
    if (text.empty()) return;
    if (isQuiet || (pages.empty() && toldFonts.contains(fonts))) return SetStatusText(2, text);
    toldFonts.insert(fonts);
    AppMessageBox(*this, text, MB_ICONWARNING);
}

// ---- closing --------------------------------------------------------------------------------------------------------

// Asks about lines that were drawn for a correction but not applied, since that is easily overlooked. Doesn't ask about
// a selection: it may have been made for copying.
bool CEditorWnd::finishEdits() {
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
bool CEditorWnd::QueryClose() {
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

void CEditorWnd::OnClosed() {
    const bool isOther = hasStepped && !original.empty() && original != opened;
    BrowserPane* const browser = isOther ? context->GetActiveBrowser() : nullptr;
    if (browser) browser->FollowEditor(opened, original);
}

void CEditorWnd::OnEndSession() {
    if (view) view->FinishEdits();
    if (view && HasChanges()) view->KeepUnsaved(title);
}

bool CEditorWnd::CloseDocument() {
    if (!view) return true;
    if (HasModalState(*this) || !QueryClose()) return false;
    if (!view->IsEmpty()) former = {path, original};
    dropDocument();
    before = {};
    return true;
}

void CEditorWnd::dropDocument() {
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

// ---- saving ---------------------------------------------------------------------------------------------------------

bool CEditorWnd::Save() {
    if (!IsCommandEnabled(ViewCommand::Save) || !finishEdits()) return false;
    if (isOutOfReach(path) || IsUnsavedCopy(path)) return SaveAs(false);
    // Writing a photograph again only reduces its quality.
    if (fileInfo(path) && !HasChanges() && !watch.WasWritten()) return true;
    if (path.empty() || !view->CanReplace(path) || !ReplaceFile::open(path)) return SaveAs(false);
    return save({.path = path, .keepsFormat = true});
}

// Asks if another program has written the file since it was read, even if OnTimer() has told so.
bool CEditorWnd::mayReplaceFile() {
    while (watch.IsOtherNow()) {
        FileWatch asked = watch;
        asked.Acknowledge();
        if (ask(ids::FileChangedMeanwhile, MB_YESNO | MB_DEFBUTTON2) != IDYES) {
            watch.Refuse();
            return false;
        }
        watch = asked;
        watch.Rename(path); // it may have been renamed while the question was open
    }
    return true;
}

bool CEditorWnd::SaveAs(bool selectionOnly) {
    if (!IsCommandEnabled(ViewCommand::Save) || (selectionOnly && !IsCommandEnabled(ViewCommand::SaveSelection)) ||
        !finishEdits())
        return false;
    UINT flags = OsdTypeOfName;
    if (selectionOnly || context->GetEditorSaveAsPreferRegPath()) flags |= OsdLastFolderFirst;
    if (selectionOnly) flags |= OsdUniqueName;
    const std::string types = view->GetDocumentName();
    if (types.empty()) flags |= OsdBitmapFormats;
    if (path.empty()) flags |= OsdLastFolderFirst;
    SaveRequest request{.path = path, .selectionOnly = selectionOnly};
    if (path.empty() || isOutOfReach(path) || IsUnsavedCopy(path) || !mayWrite(path::parent(path)))
        request.path = path::join(context->GetMyPicturesFolder(false),
                                  path.empty() ? GetAppText(unnamed()) : path::fileName(path));
    {
        const ModalScope modal(*this);
        const char* section = selectionOnly ? "OpenSaveDlgs\\EditorSaveSelected"
                              : GetPages()  ? "OpenSaveDlgs\\EditorSavePages" // its file types have other indexes
                                            : "OpenSaveDlgs\\EditorSave";
        if (OsdDoSaveDialog(flags, section, *this, nullptr, 0, types.empty() ? nullptr : types.c_str(), nullptr,
                            request.path) != IDOK)
            return false;
    }
    return save(request);
}

bool CEditorWnd::save(SaveRequest request) {
    const CWaitCursor wait;
    request.origin = isOutOfReach(path) ? "" : path;
    const auto mayReplace = [&] {
        // While a question was open, the file may have been renamed and another one may have taken its name.
        const bool may = mayReplaceFile() && path == request.origin;
        request.originIsNewer = watch.WasWritten();
        return may;
    };
    if (request.keepsFormat || path::sameFile(request.path, request.origin)) {
        if (!mayReplace()) return false;
        request.mayReplace = mayReplace;
    }
    if (!view->SaveFile(request)) return false;
    if (!request.savesPart) {
        const std::string source = original;
        // The dialog may have reached the original by another link.
        const bool isOriginal = !isOutOfReach(source) && path::sameEntry(request.path, source);
        setPath(isOriginal ? source : request.path);
        setUnsaved(Unsaved::Nothing);
        if (source.empty())
            folder.Open(path);
        else
            original = source;
    } else if (path::sameFile(request.path, path)) { // the part has replaced the whole document
        watch.Follow(path);
        SetModified(true);
    }
    return true;
}

// ---- the file -------------------------------------------------------------------------------------------------------

void CEditorWnd::setPath(const std::string& file) {
    if (file != path) original = file; // a copy that is read again remains a copy
    path = file;
    watch.Follow(path);
    updateTitle();
}

void CEditorWnd::FollowFile(const MovedFiles& moved) {
    if (const auto there = moved.find(opened)) opened = *there;
    const auto newPath = [&](const std::string& file) {
        const auto now = file.empty() ? std::nullopt : moved.find(file);
        return now && !isInTrash(*now) ? now : std::nullopt; // a deleted picture can still be saved in its old place
    };
    const std::string place = path::parent(original), newPlace = moved.find(place).value_or(place);
    const auto now = newPath(path), source = newPath(original);
    // While a copy is shown, the steps stay in the original's folder, also if the original was moved out of it.
    if (source && (path == original || path::parent(*source) == newPlace)) original = *source;
    if (path::parent(original) != place) folder.Open(original);
    if (!now) return;
    path = *now;
    watch.Rename(path);
    updateTitle();
}

void CEditorWnd::SetModified(bool on) {
    if (unsaved != Unsaved::Everything) setUnsaved(on ? Unsaved::Changes : Unsaved::Nothing);
}

void CEditorWnd::setUnsaved(Unsaved what) {
    const bool hadChanges = HasChanges();
    unsaved = what;
    if (HasChanges() != hadChanges) updateTitle();
}

UINT CEditorWnd::unnamed() const { return GetPages() ? ids::UnnamedPages : ids::UnnamedPicture; }

void CEditorWnd::updateTitle() {
    title = !path.empty() ? path::fileName(path) : view ? GetAppText(unnamed()) : "";
    const std::string marked = title + (HasChanges() ? " *" : "");
    SetStatusText(0, marked);
    if (currentStep) return; // it shows the caption when the picture is painted
    SetWindowText(GetParent(*this), (marked.empty() ? "" : marked + " - ") + GetAppText(ids::EditorCaption));
}

int CEditorWnd::ask(UINT question, UINT buttons) const {
    return AppMessageBox(*this, formatText(GetAppText(question), {title}), buttons | MB_ICONQUESTION);
}

bool CEditorWnd::CanOpenAgain() const { return HasChanges() && !isOutOfReach(path) && fileExists(path); }

void CEditorWnd::OpenAgain() {
    if (isOutOfReach(path) || !fileExists(path)) return;
    if (!HasChanges() || ask(ids::LoseChanges, MB_YESNO | MB_DEFBUTTON2) == IDYES) readAgain();
}

void CEditorWnd::readAgain() {
    if (!view || HasModalState(*this)) return;
    const CWaitCursor wait;
    view->OnEditorKillFocus();
    before = {std::move(view), watch, {path, original}, statusBar.GetPanes(), zoom};
    const bool isShown = loadFile(std::string(path));
    auto* const picture = dynamic_cast<CKpxEditorViewBmp*>(view.get());
    if (!isShown || (picture && !picture->GetImage())) return takeBack();
    if (!GetPages())
        before = {};
    else if (before.view) // kept until the pages have been read in the background
        ShowWindow(*before.view, SW_HIDE);
}

void CEditorWnd::takeBack() {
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

// Dialogs work on the shown document, so questions and scanned pictures wait until they are closed. The question also
// waits while another window is active, since the user may be changing the file there, and while any window works: a
// command that changes many files would stop until it is answered.
void CEditorWnd::OnTimer(uintptr_t) {
    // Always called, since the file may be deleted meanwhile, and another one get its name.
    const bool hasChanged = watch.Look();
    if (HasModalState(*this) || GetCapture()) return;
    if (scanned) return takeScan();
    if (opening == Opening::WithWindow && !view) { // a dialog has prevented the closing
        PostMessage(GetParent(*this), WM_CLOSE);
        return;
    }
    if (!hasChanged || IsAnythingModal() || GetForegroundWindow() != GetTopLevel(*this) || !watch.HasChanged()) return;
    // The question appears unexpectedly, so a key that was meant for the picture mustn't discard changes.
    const int answer =
        HasChanges() ? ask(ids::FileAndPictureChanged, MB_YESNO | MB_DEFBUTTON2) : ask(ids::FileChanged, MB_YESNO);
    if (answer == IDYES) readAgain();
}

void CEditorWnd::OnImageScanned(WPARAM, LPARAM block) {
    scanned = TakeScannedPage(HGLOBAL(block));
    if (scanned && !HasModalState(*this)) takeScan();
}

// Opens the page in another editor if the user wants to go on editing the document of this one.
void CEditorWnd::takeScan() {
    OwnedImage page = std::move(scanned);
    if (CloseDocument())
        OpenImage(page.release());
    else
        context->OpenImageInEditor(page.release(), false, 0);
}

// ---- the folder -----------------------------------------------------------------------------------------------------

// Opens a picture in the present view, since a new window would delay it. Returns nothing if the file needs a new view.
std::optional<bool> CEditorWnd::showInPlace(const std::string& file) {
    const bool isPicture = dynamic_cast<const CKpxEditorViewBmp*>(view.get());
    if (isPicture) view->FinishEdits();
    // CloseDocument() has to ask the user first.
    if (!isPicture || HasChanges() || view->GetOpenStep() == ids::ApplyTool) return {};
    if (!CKpxEditorViewBmp::CanOpenType(kindOf(file))) return {};
    if (!view->OpenFile(file)) return false;
    setPath(file);
    return true;
}

// Whether a copy is shown while its original still exists. The copy then counts as the picture behind the original.
bool CEditorWnd::isBehindOriginal() const {
    return path != original && !isOutOfReach(original) && fileExists(original);
}

std::string CEditorWnd::find(PictureStep step) {
    // The list is empty if the album or the search results were deleted. Then the steps go on in the folder of the
    // picture. If that is gone, too, for example with a memory card, they go on from the copy that was saved elsewhere.
    // If that was also on the card, they wait until the card is back.
    if (!isOutOfReach(original) && folder.IsEmpty()) {
        const std::string from = fileExists(original) ? original : path;
        if (!isOutOfReach(from) && fileExists(from)) {
            original = from;
            folder.Open(from);
        }
    }
    return step == PictureStep::Previous && isBehindOriginal() ? original : folder.Find(step, original, copy());
}

// A touchpad reports movements faster than photographs can be read. What has arrived meanwhile is dropped; otherwise
// the pictures would run on after the fingers have stopped.
static void dropWheelMessages(HWND window) {
    MSG message;
    const auto take = [&](UINT remove) {
        return PeekMessage(&message, window, WM_MOUSEWHEEL, WM_MOUSEWHEEL, remove) && message.message == WM_MOUSEWHEEL;
    };
    while (take(PM_NOREMOVE)) // may find WM_QUIT, which has to stay
        take(PM_REMOVE);
}

// Lives until the next picture is painted or can't be shown. Meanwhile the window keeps its old caption; otherwise the
// picture would have to wait until the display has drawn the new one.
struct CEditorWnd::Step {
    explicit Step(CEditorWnd& editor)
        : editor(editor) {
        editor.currentStep = this;
    }
    ~Step() { editor.currentStep = nullptr; }
    Step(const Step&) = delete;
    Step& operator=(const Step&) = delete;

    CEditorWnd& editor;
    bool isCancelled = false; // the user didn't want to wait for the picture
};

void CEditorWnd::OnReadingCancelled() {
    if (currentStep) currentStep->isCancelled = true;
}

void CEditorWnd::GoTo(PictureStep step) {
    const bool isForward = step == PictureStep::First || step == PictureStep::Next;
    std::string next = find(step);
    const std::string start = path, passed = copy(); // find() may make the copy the picture to go on from
    if (next == start) folder.ForgetNeighbours();    // by First or Last; the others never lead there
    bool isCancelled = false;
    while (!next.empty() && next != start && !isCancelled) {
        bool isShown = false;
        {
            Step current(*this);
            if (HasModalState(*this)) return;
            const std::optional<bool> inPlace = showInPlace(next);
            if (!inPlace && !CloseDocument()) return;
            isShown = inPlace ? *inPlace : loadFile(next);
            if (isShown) UpdateWindow(*view);
            isCancelled = current.isCancelled;
        }
        if (isShown) {
            opening = Opening::ByStep;
            hasStepped = true;
            if (step == PictureStep::First || step == PictureStep::Last) folder.ForgetNeighbours();
            updateTitle();
            UpdateWindow(statusBar); // while a key is held, the queue is never empty
            readNeighbours();
            return dropWheelMessages(*this);
        }
        next = folder.Find(isForward ? PictureStep::Next : PictureStep::Previous, next, passed);
    }
    comeBack(); // no file could be opened
    if (next.empty() && isOutOfReach(original)) AppMessageBox(*this, GetReasonAgainst(original));
}

// The user will probably continue, so the next pictures are read in advance.
void CEditorWnd::readNeighbours() {
    const auto* pictures = dynamic_cast<const CKpxEditorViewBmp*>(view.get());
    if (!pictures) return neighbours.clear();
    const std::string files[] = {folder.Find(PictureStep::Next, path), folder.Find(PictureStep::Previous, path), path};
    std::vector<std::shared_ptr<ReducedPhotograph>> next;
    for (const std::string& file : files)
        if (!file.empty()) next.push_back(pictures->ReadAhead(file));
    neighbours = std::move(next);
}

void CEditorWnd::DeleteFile() {
    const std::string others[] = {find(PictureStep::Next), find(PictureStep::Previous)};
    const FileAction action = folder.ShowsLinkTo(path)         ? FileAction::TrashLinked
                              : view && view->HasPagesBeside() ? FileAction::TrashPages
                                                               : FileAction::Trash;
    if (!DoFileOperation(*context, *this, {}, {path}, action)) return;
    unsaved = Unsaved::Nothing; // CloseDocument() mustn't ask whether to save it or to apply the lines drawn on it
    if (view) view->DropOpenStep();
    hasStepped = true;
    for (const std::string& next : others)
        if (!next.empty() && loadFile(next)) return;
    CloseDocument();
}
