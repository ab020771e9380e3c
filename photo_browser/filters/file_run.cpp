#include "photo_browser/filters/file_run.h"

#include <algorithm>
#include <cerrno>

#include "imaging/core/formats.h"
#include "imaging/core/refusals.h"
#include "imaging/effects/stopping.h"
#include "imaging/metadata/transforms.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/filters/convert_dialogs.h"
#include "platform/base/memory_use.h"
#include "platform/base/parallel.h"
#include "platform/shell/same_item.h"
#include "platform/windows/dialogs/dialog.h"

struct FileRun::File {
    // Waiting: accepted, will be saved when no other file is being saved there.
    enum State { Changing, Changed, Waiting, Saving, Saved, Failed, Left };
    std::string path;
    State state = Changing;
    std::optional<FileStamp> stamp; // when the file was read
    WorkQueue::Ticket ticket = 0;
    bool isChanged = false; // whether its picture is changed; false if it is only renamed
    size_t memory = 0;      // roughly what its picture takes while it is changed
    std::shared_ptr<OwnedImage> image;
    FileSaving saving;
    std::optional<Error> refusal; // the system's reason for not saving it
};

namespace {
struct SaveOutcome {
    bool isSaved = false;
    std::optional<Error> refusal;
};
} // namespace

// For the picture that was read and the changed one, in true colours.
static size_t memoryFor(const std::string& path) {
    constexpr size_t bytesPerPixel = 6;
    tagKblFileInfo info{};
    if (!KBLGetInfoFile(path.c_str(), &info)) return 0;
    return size_t(info.width) * size_t(info.height) * size_t(std::max(info.count, 1)) * bytesPerPixel;
}

FileRun::FileRun(HWND dialog, CFileStrip& strip, FileWork& work)
    : dialog(dialog)
    , strip(strip)
    , work(work)
    , places(size_t(threadsFor(SIZE_MAX, 1)))
    , queue("Pictures", places) {
    for (const CThumbItem& item : strip.GetItems())
        paths.push_back(item.path);
}

FileRun::~FileRun() = default;

void FileRun::Run(const std::string& caption, UINT text) {
    statusText = text;
    progress.Create(dialog, caption, int(paths.size()));
    progress.SetStatus(1, int(paths.size()), statusText);
    begin();
    while (!open.empty()) {
        progress.WaitFor([this] { return hasNews || (progress.IsCancelled() && !isStopped); });
        hasNews = false;
        if (progress.IsCancelled() && !isStopped) stop();
        advance();
        begin();
    }
}

// Limits the number of pictures in memory to the number of cores, and to fewer large ones: the system ends programs
// that take all memory. Files that are only renamed are done one after the other, since each may free the name for the
// next.
bool FileRun::canBegin() const {
    if (isStopped || next >= paths.size() || open.size() >= places) return false;
    size_t memory = 0;
    for (const auto& file : open)
        memory += file->memory;
    return open.empty() || (open.back()->isChanged && memory < machineMemory() / 4);
}

void FileRun::begin() {
    while (canBegin()) {
        File& file = *open.emplace_back(std::make_unique<File>());
        file.path = paths[next++];
        change(file);
    }
}

void FileRun::change(File& file) {
    auto change = work.MakeChange(file.path);
    file.isChanged = bool(change);
    file.state = file.isChanged ? File::Changing : File::Changed;
    hasNews |= !file.isChanged;
    if (!file.isChanged) return;
    file.stamp = FileStamp::of(file.path);
    file.memory = memoryFor(file.path);
    file.ticket = queue.add(jobOf(
                                [path = file.path, change = std::move(change)](const std::stop_token& token) {
                                    const StoppableEffects stoppable(token);
                                    const OwnedImage picture(KblLoadUprightImage(nullptr, path.c_str()));
                                    return picture ? change(picture.get()) : OwnedImage();
                                },
                                [this, &file](Result<OwnedImage> made) {
                                    file.image = std::make_shared<OwnedImage>(made ? std::move(*made) : OwnedImage());
                                    file.state = File::Changed;
                                    hasNews = true;
                                }),
                            WorkQueue::Lane::loose);
}

void FileRun::advance() {
    for (const auto& file : open) // in order: an undecided file holds back those behind it
        if (file->state == File::Changing || (file->state == File::Changed && !decide(*file))) break;
    for (const auto& file : open) {
        if (file->state == File::Failed) askAgain(*file);
        if (file->state == File::Waiting && !isSaving(file->saving.target)) save(*file);
    }
    // In a loop of its own: while askAgain() had its question open, the queue may have reported any file as saved.
    for (const auto& file : open)
        if (file->state == File::Saved) finish(*file);
    std::erase_if(open, [](const auto& file) { return file->state == File::Saved || file->state == File::Left; });
}

// Returns false if the run has been stopped.
bool FileRun::decide(File& file) {
    if (isStopped) return false;
    const HIMAGE changed = file.image ? file.image->get() : 0;
    if (file.isChanged && !changed) {
        badFile = file.path;
        stop();
        return false;
    }
    const auto isTaken = [this](const std::string& path) { return IsExistingFile(path) || isPromised(path); };
    const FileAnswer answer = work.Decide(progress, file.path, changed, isTaken, file.saving);
    // While a question was open, the program may have begun to end, or the user may have cancelled.
    switch (progress.Continue() ? answer : FileAnswer::Stop) {
    case FileAnswer::Go: file.state = File::Waiting; return true;
    case FileAnswer::Done: file.state = File::Saved; return true;
    case FileAnswer::Leave: file.state = File::Left; return true;
    case FileAnswer::Stop: break;
    }
    stop();
    return false;
}

bool FileRun::isSaving(const std::string& target) const {
    return std::ranges::any_of(open, [&](const auto& file) {
        return file->state == File::Saving && areOneTarget(file->saving.target, target);
    });
}

// Failed files count, too, since the user may retry them.
bool FileRun::isPromised(const std::string& target) const {
    return std::ranges::any_of(open, [&](const auto& file) {
        const bool isAgreed =
            file->state == File::Waiting || file->state == File::Saving || file->state == File::Failed;
        return isAgreed && areOneTarget(file->saving.target, target);
    });
}

// If another program has written the file since it was read, for example while a question was open, it is read and
// changed again. After Cancel, it stays as that program has written it.
void FileRun::save(File& file) {
    const auto now = file.isChanged ? FileStamp::of(file.path) : std::nullopt;
    if (now && now != file.stamp) return isStopped ? void(file.state = File::Left) : change(file);
    file.state = File::Saving;
    queue.add(jobOf(
                  [image = file.image, run = file.saving.run](const std::stop_token&) {
                      const bool isSaved = run(image ? image->get() : HIMAGE(0));
                      return SaveOutcome{isSaved, KxlTakeRefusal()};
                  },
                  [this, &file](Result<SaveOutcome> outcome) {
                      file.state = outcome && outcome->isSaved ? File::Saved : File::Failed;
                      file.refusal = outcome ? outcome->refusal : std::nullopt;
                      hasNews = true;
                  }),
              WorkQueue::Lane::urgent);
}

bool FileSaving::IsTakenBy(const std::optional<Error>& refusal) const {
    return atTarget == AtTarget::Nothing && refusal && refusal->code == EEXIST && IsExistingFile(target);
}

void FileRun::askAgain(File& file) {
    file.state = File::Left;
    if (isStopped) return;
    if (file.saving.IsTakenBy(file.refusal)) {
        file.state = File::Changed;
        hasNews = true;
        return;
    }
    const int answer = int(CConvertPromptDialog(progress, file.saving.target, file.refusal).DoModal());
    if (answer == CConvertPromptDialog::Retry)
        file.state = File::Waiting;
    else if (answer != CConvertPromptDialog::Skip)
        stop();
}

void FileRun::finish(const File& file) {
    const auto& items = strip.GetItems();
    const auto item = std::ranges::find(items, file.path, &CThumbItem::path);
    if (item != items.end() && strip.SelectItem(int(item - items.begin()), CFileStrip::Notify::Nobody))
        strip.RemoveSelected(CFileStrip::Notify::Nobody);
    progress.SetPosition(++done);
    progress.SetStatus(std::min(done + 1, int(paths.size())), int(paths.size()), statusText);
}

// Files that were accepted are still saved.
void FileRun::stop() {
    isStopped = true;
    for (const auto& file : open) {
        if (file->state == File::Changing) queue.cancel(file->ticket);
        if (file->state < File::Waiting) file->state = File::Left;
    }
}
