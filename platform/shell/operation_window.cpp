#include "platform/shell/operation_window.h"

#include <algorithm>

#include "Platform_shell_ids.h"
#include "Platform_texts_ids.h"
#include "platform/base/file.h"
#include "platform/base/locale.h"
#include "platform/base/message_queue.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/shell/failure_reason.h"
#include "platform/shell/folder_tree.h"
#include "platform/shell/server_list.h"
#include "platform/shell/size_text.h"
#include "platform/windows/controls/progress_bar.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/host.h"
#include "platform/windows/input_queue.h"
#include "platform/windows/menu.h"
#include "platform/windows/modal_loop.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

namespace {
constexpr int quickEnough = 500; // milliseconds; the window appears only after that time
constexpr int refreshPause = 100;
constexpr int barSteps = 1000;

struct Words {
    UINT title, progress, failure, failures;
};
bool isRenaming(const FileOperation& operation) {
    return operation.task == FileTask::move && operation.targets.size() == 1 &&
           path::parent(operation.sources[0]) == path::parent(operation.targets[0]);
}

const Words& wordsOf(const FileOperation& operation) {
    using namespace Platform_ids;
    static constexpr Words renaming{RenamingTitle, MovingText, RenameFailedText, RenamesFailedText};
    static constexpr Words deleting{DeletingTitle, DeletingText, DeleteFailedText, DeletionsFailedText};
    static constexpr Words words[] = {{CopyingTitle, CopyingText, CopyFailedText, CopiesFailedText},
                                      {MovingTitle, MovingText, MoveFailedText, MovesFailedText},
                                      deleting,
                                      deleting,
                                      {PuttingBackTitle, PuttingBackText, PutBackFailedText, PutBacksFailedText}};
    return isRenaming(operation) ? renaming : words[int(operation.task)];
}

std::string text(UINT id) { return LoadString(platformResources(), id); }
bool isLink(const std::string& path) { return path::hasExtension(path, ".lnk"); }
std::string shownName(const std::string& path) { // the extension of links is hidden, like in lists
    return displayText(path::isRoot(path) ? path : isLink(path) ? path::baseName(path) : path::fileName(path));
}

std::string describe(const std::string& path) {
    auto info = fileInfo(path);
    if (!info) return {};
    SYSTEMTIME time = FileTimeToSystemTime(FileTimeToLocalFileTime(info->written));
    std::string date = dateText(time) + " " + timeText(time); // a corrected copy may be only seconds newer
    if (info->isFolder()) return FormatString(platformResources(), Platform_ids::DateOnlyText, date);
    return FormatString(platformResources(), Platform_ids::SizeAndDateText, FormatFileSize(int64_t(info->size)), date);
}

struct Question {
    std::string source, target;
    CollisionAnswer answer;
};

intptr_t collisionProcedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        SetWindowLong(dialog, GWL_USERDATA, lParam);
        auto& question = *reinterpret_cast<Question*>(lParam);
        SetDlgItemText(dialog, Platform_ids::CollisionOld, describe(question.target));
        SetDlgItemText(dialog, Platform_ids::CollisionNew, describe(question.source));
        return true;
    }
    if (message != WM_COMMAND) return false;
    static constexpr std::pair<int, Collision> answers[] = {{Platform_ids::CollisionBoth, Collision::keepBoth},
                                                            {Platform_ids::CollisionReplace, Collision::replace},
                                                            {Platform_ids::CollisionSkip, Collision::skip},
                                                            {IDCANCEL, Collision::stop}};
    for (auto [button, what] : answers) {
        if (LOWORD(wParam) != button) continue;
        auto& question = *reinterpret_cast<Question*>(GetWindowLong(dialog, GWL_USERDATA));
        question.answer = {what, IsDlgButtonChecked(dialog, Platform_ids::CollisionForAll) != 0};
        EndDialog(dialog, button);
        return true;
    }
    return false;
}

DialogElement* findElement(std::vector<DialogElement>& elements, int id) {
    for (DialogElement& element : elements) {
        if (element.id == id) return &element;
        if (DialogElement* inside = findElement(element.children, id)) return inside;
    }
    return nullptr;
}
} // namespace

OperationWindow::OperationWindow(HWND owner, const FileOperation& operation, UINT flags)
    : owner(owner ? GetTopLevel(owner) : nullptr)
    , operation(operation)
    , flags(flags) {}

FileOperationResult OperationWindow::run() {
    const HWND focusBefore = GetFocus(); // the progress window takes the focus even while it is invisible
    if (!(flags & FOF_SILENT)) {
        dialog = CreateDialogParam(platformResources(), Platform_ids::ProgressDialog, owner, progressProcedure,
                                   reinterpret_cast<LPARAM>(this));
        SetWindowText(dialog, text(wordsOf(operation).title));
    }
    isOwnerDisabled = owner && IsWindowEnabled(owner);
    if (isOwnerDisabled) EnableWindow(owner, false);

    FileOperationResult result;
    MessageQueue& queue = MessageQueue::current();
    Thread worker("file operation", [&](std::stop_token) {
        result = runFileOperation(operation, client(queue));
        queue.postCall([this] { hasEnded = true; });
    });
    waitForEnd(worker);

    const bool isElsewhere = isOtherWindow(AskWhoIsInFront());
    if (isOwnerDisabled) EnableWindow(owner, true);
    if (IsWindow(dialog)) DestroyWindow(dialog);
    // While another program is in front, SetFocus() brings no window forward.
    if (!isElsewhere && IsWindow(focusBefore) && IsWindowVisible(focusBefore)) SetFocus(focusBefore);
    if (!(flags & FOF_NOERRORUI)) tellWhatIsLeft(result.failures);
    // After copying and moving, reading the folder may take seconds. Clicks in it mean what has arrived there.
    if (operation.task != FileTask::copy && operation.task != FileTask::move) InputQueue::instance().noteMovedItems();
    return result;
}

void OperationWindow::waitForEnd(Thread& worker) {
    ModalLoop loop;
    loop.done = [this] { return hasEnded; };
    // An Escape that comes before the window is visible isn't meant for it.
    loop.translate = [this](MSG& message) { return IsWindowVisible(dialog) && IsDialogMessage(dialog, message); };
    loop.idleTarget = owner;
    loop.idleReason = MSGF_DIALOGBOX;
    loop.idleSender = dialog;
    loop.isWork = true;
    if (!loop.run()) { // the program is quitting
        std::lock_guard guard(lock);
        isCancelled = true;
    }
    MessageQueue::current().waitServingCalls(worker.ended());
}

// The functions are called on the worker's thread. Questions are passed to the main thread, which shows them within
// waitForEnd().
FileOperationClient OperationWindow::client(MessageQueue& main) {
    FileOperationClient client;
    client.progress = [this](const FileProgress& now) {
        std::lock_guard guard(lock);
        progress = now;
        return !isCancelled;
    };
    if (!(flags & FOF_NOCONFIRMATION))
        client.collision = [this, &main](const std::string& source, const std::string& target) {
            CollisionAnswer answer{Collision::stop};
            ask(main, [&] { answer = askCollision(source, target); });
            return answer;
        };
    if (flags & FOF_RENAMEONCOLLISION)
        client.collision = [](const std::string&, const std::string&) { return CollisionAnswer{Collision::keepBoth}; };
    if (!(flags & FOF_NOERRORUI))
        client.failed = [this, &main](const Error& error) {
            Failure answer = Failure::stop;
            ask(main, [&] { answer = tellFailure(error); });
            return answer;
        };
    return client;
}

void OperationWindow::ask(MessageQueue& main, const std::function<void()>& question) {
    main.sendCall([&] {
        isAsking = true;
        // Closing the question activates its owner. If that were disabled, another window would come to the front.
        const bool enablesOwner = isOwnerDisabled && questionOwner() == owner;
        if (enablesOwner) EnableWindow(owner, true);
        question();
        if (enablesOwner) EnableWindow(owner, false);
        isAsking = false;
    });
}

intptr_t OperationWindow::progressProcedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        SetWindowLong(dialog, GWL_USERDATA, lParam);
        SendDlgItemMessage(dialog, Platform_ids::ProgressBar, PBM_SETRANGE32, 0, barSteps);
        SetTimer(dialog, 1, quickEnough);
        // Enter or Space may still be meant for the files, so neither may press the button, not even before the window
        // appears.
        SendMessage(dialog, DM_SETDEFID, IDOK);
        SetFocus(dialog);
        return false;
    }
    if (message == WM_SETFOCUS) return true; // otherwise the dialog would give the focus to its button
    auto* self = reinterpret_cast<OperationWindow*>(GetWindowLong(dialog, GWL_USERDATA));
    if (message == WM_TIMER) {
        self->showProgress();
        return true;
    }
    if (message != WM_COMMAND || LOWORD(wParam) != IDCANCEL) return false;
    std::lock_guard guard(self->lock);
    self->isCancelled = true;
    return true;
}

void OperationWindow::showProgress() {
    FileProgress now;
    {
        std::lock_guard guard(lock);
        now = progress;
    }
    const bool writes = operation.task == FileTask::copy || operation.task == FileTask::move;
    const size_t all = std::max(now.allFiles, operation.sources.size());
    const double part =
        writes && now.allBytes ? double(now.bytes) / double(now.allBytes) : double(now.files) / double(all);
    SetDlgItemText(dialog, Platform_ids::ProgressText,
                   FormatString(platformResources(), wordsOf(operation).progress, std::min(now.files + 1, all), all));
    SendDlgItemMessage(dialog, Platform_ids::ProgressBar, PBM_SETPOS, WPARAM(part * barSteps));
    // Cancelling the deletion would leave a part of the originals.
    EnableWindow(GetDlgItem(dialog, IDCANCEL), !now.hasArrived);
    if (IsWindowVisible(dialog) || isAsking) return; // otherwise the window would cover the question
    SetTimer(dialog, 1, refreshPause);
    const HWND inFront = AskWhoIsInFront();
    ShowWindow(dialog, !inFront || isOtherWindow(inFront) ? SW_SHOWNOACTIVATE : SW_SHOW);
}

bool OperationWindow::isOtherWindow(HWND inFront) const { return inFront && inFront != dialog && inFront != owner; }

HWND OperationWindow::questionOwner() const { return IsWindow(dialog) && IsWindowVisible(dialog) ? dialog : owner; }

CollisionAnswer OperationWindow::askCollision(const std::string& source, const std::string& target) const {
    auto description = LoadDialogTemplate(platformResources(), Platform_ids::CollisionDialog);
    if (!description) return {Collision::stop};
    const bool folders = areFolders(source, target); // false for links to folders, which are replaced themselves
    const UINT id = folders ? Platform_ids::ReplaceFolderText : Platform_ids::ReplaceFileText;
    // The text must be set in the template, because the dialog's layout depends on its length.
    findElement(description->children, Platform_ids::CollisionQuestion)->text =
        FormatString(platformResources(), id, shownName(path::parent(target)), shownName(target));
    if (folders)
        findElement(description->children, Platform_ids::CollisionReplace)->text = text(Platform_ids::JoinButton);
    Question question{source, target, {Collision::stop}};
    DialogBoxIndirectParam(*description, platformResources(), questionOwner(), collisionProcedure,
                           reinterpret_cast<LPARAM>(&question));
    return question.answer;
}

Failure OperationWindow::tellFailure(const Error& error) {
    if (toldReasons.contains(error.code)) return Failure::skip;
    FileProgress now;
    {
        std::lock_guard guard(lock);
        if (isCancelled) return Failure::stop; // the message at the end names the file
        now = progress;
    }
    const UINT failure = now.hasArrived ? Platform_ids::OriginalStaysText : wordsOf(operation).failure;
    const std::string message =
        FormatString(platformResources(), failure, shownName(now.current), FailureReason(error));
    const int answer = ShowMessage(questionOwner(), message, text(wordsOf(operation).title), MessageSign::Warning,
                                   {{IDRETRY, text(Platform_ids::RetryText)},
                                    {IDIGNORE, text(Platform_ids::IgnoreText)},
                                    {IDCANCEL, text(Platform_ids::CancelText)}},
                                   IDRETRY, IDCANCEL);
    if (answer == IDRETRY) return Failure::retry;
    toldFiles.insert(now.current);
    toldReasons.insert(error.code);
    return answer == IDIGNORE ? Failure::skip : Failure::stop;
}

// Names all files that weren't copied or moved, because the user may delete the originals next, for example by
// formatting a card.
void OperationWindow::tellWhatIsLeft(const std::vector<FileFailure>& failures) const {
    std::string message;
    for (const bool hasArrived : {false, true}) {
        std::vector<std::string> lines;
        for (const FileFailure& each : failures)
            if (each.hasArrived == hasArrived && !toldFiles.contains(each.file))
                lines.push_back(shownName(each.file) + ": " + FailureReason(each.error));
        if (lines.empty()) continue;
        const UINT heading = hasArrived ? Platform_ids::OriginalsStayText : wordsOf(operation).failures;
        message += (message.empty() ? "" : "\n\n") + FailureList(text(heading), lines);
    }
    if (!message.empty()) MessageBox(owner, message, text(wordsOf(operation).title), MB_ICONWARNING);
}

// Mentions folders and sounds, which may contain more than the user remembers.
static std::string deletionQuestion(const FileOperation& operation, const std::vector<std::string>& audioNotes) {
    using namespace Platform_ids;
    const auto fill = [](UINT id, const auto&... values) { return FormatString(platformResources(), id, values...); };
    const std::vector<std::string>& sources = operation.sources;
    const bool isTrash = operation.task == FileTask::trash, areLinks = std::ranges::all_of(sources, isLink);
    const bool areMany = !areLinks && sources.size() > ServerList::mostQuestions;
    const ServerList listed = areMany ? ServerList(path::parent(sources[0])) : ServerList();
    // Links to folders don't count: only the link is deleted.
    const bool hasFolder = std::ranges::any_of(sources, [&](const std::string& source) {
        return listed.contains(source) ? listed.info(source)->isFolder() : isRealFolder(source);
    });
    if (sources.size() == 1) {
        const std::string name = shownName(sources[0]);
        const std::string place = liesInTrash(sources[0]) ? text(TrashText) : shownName(path::parent(sources[0]));
        if (!audioNotes.empty())
            return fill(isTrash ? TrashWithNoteText : DeleteWithNoteText, name, shownName(audioNotes[0]), place);
        if (hasFolder) return fill(isTrash ? TrashFolderText : DeleteFolderText, name, place);
        if (areLinks) return fill(isTrash ? TrashLinkText : DeleteLinkText, name, place);
        return fill(isTrash ? TrashOneText : DeleteOneText, name, place);
    }
    if (areLinks) return fill(isTrash ? TrashLinksText : DeleteLinksText, sources.size());
    std::string question = fill(isTrash ? TrashManyText : DeleteManyText, sources.size());
    if (hasFolder) question += "\n" + text(FoldersGoText);
    if (audioNotes.size() == 1) question += "\n" + fill(NoteGoesText, shownName(audioNotes[0]));
    if (audioNotes.size() > 1) question += "\n" + fill(NotesGoText, audioNotes.size());
    return question;
}

// Links don't count: nobody deletes them to free space.
static bool areOnRemovableDisk(const std::vector<std::string>& files) {
    std::set<std::string> folders;
    return std::ranges::any_of(files, [&](const std::string& file) {
        const std::string folder = path::parent(file);
        return !isLink(file) && folders.insert(folder).second && GetDriveType(folder) == DRIVE_REMOVABLE;
    });
}

bool confirmDeletion(const SHFILEOPSTRUCT& call, const FileOperation& operation, int defaultButton) {
    using namespace Platform_ids;
    const bool isTrash = operation.task == FileTask::trash;
    const std::string warning = call.warning.empty() ? "" : call.warning + "\n";
    std::string question = warning + deletionQuestion(operation, call.audioNotes);
    if (isTrash && areOnRemovableDisk(operation.sources)) question += "\n" + text(SpaceStaysUsedText);
    return ShowMessage(call.hwnd, question, text(DeletingTitle), isTrash ? MessageSign::Question : MessageSign::Warning,
                       {{IDOK, text(isTrash ? TrashButton : DeleteButton)}, {IDCANCEL, text(CancelText)}},
                       defaultButton, IDCANCEL) == IDOK;
}
