// Goes on to other pictures of the folder.
#include "interface/modal_state.h"
#include "photo_browser/base/browse_path.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/editor/document_window.h"
#include "photo_browser/editor_views/bitmap_view.h"
#include "photo_browser/files/file_actions.h"
#include "platform/base/file.h"
#include "platform/shell/volumes.h"

// Whether a copy is shown while its original still exists. The copy then counts as the picture behind the original.
bool DocumentWindow::isBehindOriginal() const {
    return path != original && !isOutOfReach(original) && fileExists(original);
}

std::string DocumentWindow::find(PictureStep step) {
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
struct DocumentWindow::Step {
    explicit Step(DocumentWindow& window)
        : window(window) {
        window.currentStep = this;
    }
    ~Step() { window.currentStep = nullptr; }
    Step(const Step&) = delete;
    Step& operator=(const Step&) = delete;

    DocumentWindow& window;
    bool isCancelled = false; // the user didn't want to wait for the picture
};

void DocumentWindow::OnReadingCancelled() {
    if (currentStep) currentStep->isCancelled = true;
}

void DocumentWindow::GoTo(PictureStep step) {
    const bool isForward = step == PictureStep::First || step == PictureStep::Next;
    std::string next = find(step);
    const std::string start = path, passed = copy(); // find() may make the copy the picture to go on from
    if (next == start) folder.ForgetNeighbours();    // by First or Last; the others never lead there
    bool isCancelled = false;
    while (!next.empty() && next != start && !isCancelled) {
        bool isShown = false;
        {
            if (HasModalState(*this)) return; // another step may be waiting, and keeps its own state
            Step current(*this);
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
    openFormer(); // no file could be opened
    if (next.empty() && isOutOfReach(original)) AppMessageBox(*this, GetReasonAgainst(original));
}

// The user will probably continue, so the next pictures are read in advance.
void DocumentWindow::readNeighbours() {
    const auto* pictures = dynamic_cast<const CKpxEditorViewBmp*>(view.get());
    if (!pictures) return neighbours.clear();
    const std::string files[] = {folder.Find(PictureStep::Next, path), folder.Find(PictureStep::Previous, path), path};
    std::vector<std::shared_ptr<ReducedPhotograph>> next;
    for (const std::string& file : files)
        if (!file.empty()) next.push_back(pictures->ReadAhead(file));
    neighbours = std::move(next);
}

void DocumentWindow::DeleteFile() {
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
