/*
 * Decides for each file how its picture is changed, where the result goes and what the user has to
 * agree to first. MakeFileWork chooses between two kinds of work: ChangedFiles writes back to the
 * file itself, NamedFiles saves or moves it to a path that the pages determine. Both hand out a
 * function in MakeChange that makes the picture; Decide then settles the file or fills `saving`
 * with a target and a function that carries the saving out. Answers and results that have to
 * outlast one run go to FilePolicies, which both change by reference.
 */
#include "photo_browser/filters/file_works.h"

#include <map>
#include <mutex>
#include <set>

#include "KPX5Res_convert_ids.h"
#include "browser_core/utilities.h"
#include "imaging/core/file_moves.h"
#include "imaging/core/pages.h"
#include "imaging/metadata/audio_notes.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/filters/conversion_page.h"
#include "photo_browser/filters/filtered_pages.h"
#include "photo_browser/filters/format_page.h"
#include "platform/base/file.h"
#include "platform/shell/same_item.h"

namespace {
CameraData dataOf(const CFilterPage& page) { return page.StripMetadata() ? CameraData::Drop : CameraData::Keep; }

// The page learns the file name before it makes the change, so that the change can depend on the
// file. The returned function holds its own copy of the metadata choice, and gives a null image if
// the page has no change to make.
std::function<OwnedImage(HIMAGE)> changeOf(CFilterPage& page, const std::string& path) {
    page.SetFileName(path);
    return [change = page.MakePictureChange(), data = dataOf(page)](HIMAGE picture) {
        return change ? FilteredPages(change, data, picture) : OwnedImage();
    };
}

// Asks once for each kind of loss, for all files together.
class LossQuestions {
public:
    explicit LossQuestions(AskedFor files)
        : files(files) {}
    // Returns false if the file has to stay unchanged.
    bool Agrees(HWND owner, HIMAGE changed, const std::string& path, const SavingPlan& plan) {
        return Agrees(owner, LossOnReplacing(changed, path, plan), path);
    }
    // The path in the question is that of the first file with this loss. A refusal is remembered
    // just like a consent, so later files with the same loss are refused without a question.
    bool Agrees(HWND owner, FileLoss loss, const std::string& path) {
        const auto [answer, isNew] = answers.try_emplace(loss);
        if (isNew) answer->second = AgreesToLoss(owner, loss, path, files);
        return answer->second;
    }

private:
    const AskedFor files;
    std::map<FileLoss, bool> answers;
};

// A size that takes the frame off one scan would leave only the middle of those with more dpi, and cut upright pictures
// across. A tenth less is no difference that users would mind.
bool losesMore(HIMAGE picture, HIMAGE changed, double shareLeft) {
    // Converting the width first makes this a multiplication of doubles, so large pictures can't
    // overflow an integer.
    const auto area = [](HIMAGE image) { return double(KBLWidth(image)) * KBLHeight(image); };
    return changed && area(changed) < 0.9 * shareLeft * area(picture);
}

// Saves changed pictures to their own files. Pictures that look the same aren't saved, since that could only cost
// quality.
class ChangedFiles : public FileWork {
public:
    ChangedFiles(CFilterPage& page, FilePolicies& policies, AskedFor files)
        : page(page)
        , policies(policies)
        , losses(files) {}

    // The page is asked for its settings here, not when the returned function runs. That function
    // captures `this` to record its findings, so this object has to outlive it.
    std::function<OwnedImage(HIMAGE)> MakeChange(const std::string& path) override {
        return [this, path, change = changeOf(page, path), strips = page.StripMetadata(),
                shareLeft = page.GetShareLeft()](HIMAGE picture) {
            OwnedImage changed = change(picture);
            // If metadata are to be removed, the file must be written even when no pixel differs.
            const bool isSame = !strips && ShowsTheSame(picture, changed.get());
            const std::lock_guard guard(mutex);
            // A change may run again for the same path, so an outdated entry is erased. The casts
            // to void give both branches the same type, since insert and erase return different
            // ones.
            losesMore(picture, changed.get(), shareLeft) ? void(cutShort.insert(path)) : void(cutShort.erase(path));
            isSame ? void(sameAsBefore.insert(path)) : void(sameAsBefore.erase(path));
            return changed;
        };
    }

    // Needs the findings of the function from MakeChange: a path in neither set counts as changed
    // and not cut short. Pictures that look the same are done before any question comes up.
    FileAnswer Decide(HWND owner, const std::string& path, HIMAGE changed, const IsTaken& isTaken,
                      FileSaving& saving) override {
        bool isCutShort = false;
        {
            // The lock ends with this block, so an open message box doesn't hold up changes that
            // want to record their findings.
            const std::lock_guard guard(mutex);
            if (sameAsBefore.contains(path)) return FileAnswer::Done;
            isCutShort = cutShort.contains(path);
        }
        SavingPlan plan{.isChanged = true, .data = dataOf(page)};
        // The question about the cut comes second and is skipped if the first loss was refused.
        if (!losses.Agrees(owner, changed, path, plan) ||
            (isCutShort && !losses.Agrees(owner, FileLoss::MoreThanShown, path))) {
            policies.isSizeRefused |= isCutShort;
            return FileAnswer::Leave;
        }
        if (PlanSaveBack(changed, path, owner, &policies.depth, isTaken, plan) != SaveAnswer::Saved)
            return FileAnswer::Stop;
        // Both values are copied before the plan is moved into the function below; afterwards
        // `plan.target` could no longer be relied on.
        saving.target = plan.target;
        saving.atTarget = plan.atTarget;
        saving.run = [plan = std::move(plan)](HIMAGE image) { return CarryOut(plan, image); };
        return FileAnswer::Go;
    }

private:
    CFilterPage& page;
    FilePolicies& policies;
    LossQuestions losses;
    // Guards both sets below, which the change functions fill and Decide reads.
    std::mutex mutex;
    std::set<std::string> sameAsBefore, cutShort;
};

// Renames or moves files. With a format, it saves new files and keeps the originals.
class NamedFiles : public FileWork {
public:
    NamedFiles(CFilterPage& page, CFormatPage* format, TargetNames* names, const CFileStrip& strip,
               FilePolicies& policies, AskedFor files)
        : page(page)
        , format(format)
        , names(names)
        , toCome(strip)
        , policies(policies)
        , losses(files) {}

    // Renaming and moving need no picture, hence the empty function; without a format, Decide
    // doesn't use `changed` either.
    std::function<OwnedImage(HIMAGE)> MakeChange(const std::string& path) override {
        return format ? changeOf(page, path) : nullptr;
    }
    FileAnswer Decide(HWND owner, const std::string& path, HIMAGE changed, const IsTaken& isTaken,
                      FileSaving& saving) override;

private:
    bool takesFirstPages(HWND owner, HIMAGE changed);
    bool mayReplaceOriginals(HWND owner);
    const std::string& wishFor(const std::string& path);
    std::function<bool(HIMAGE)> conversionOf(const std::string& path, const FileSaving& saving) const;
    std::function<bool(HIMAGE)> moveOf(const std::string& path, const FileSaving& saving) const;

    CFilterPage& page;
    CFormatPage* const format;
    TargetNames* const names;
    const FilesToCome toCome;
    FilePolicies& policies;
    LossQuestions losses;
    // The new path for each file; made only once, since names may be numbered.
    std::map<std::string, std::string> wishes;
    bool hasAgreed = false; // that only the first page is saved
};

FileAnswer NamedFiles::Decide(HWND owner, const std::string& path, HIMAGE changed, const IsTaken& isTaken,
                              FileSaving& saving) {
    if (format && !takesFirstPages(owner, changed)) return FileAnswer::Stop;
    (format ? policies.known.originals : policies.known.named).Add(path, path);
    saving.target = wishFor(path);
    if (!format && saving.target == path) return FileAnswer::Done;
    // Where case is ignored, a file renamed from IMG.jpg to img.jpg finds the new name taken by
    // itself. That is no conflict, so ResolveTarget is skipped.
    const bool isInItsOwnWay = !format && isTaken(saving.target) && isOtherSpelling(path, saving.target);
    // Matters when ResolveTarget is skipped: moveOf then allows replacing, but records no replaced
    // picture.
    saving.atTarget = AtTarget::Itself;
    const FileAnswer answer =
        isInItsOwnWay ? FileAnswer::Go
                      : ResolveTarget(owner, path, saving, policies.existing, toCome, policies.known, isTaken);
    if (answer != FileAnswer::Go) return answer;
    const bool replacesOriginal = format && saving.atTarget == AtTarget::Itself;
    // Refusing to replace originals stops the run, while refusing one kind of loss leaves just
    // this file unchanged.
    if (replacesOriginal && !mayReplaceOriginals(owner)) return FileAnswer::Stop;
    if (replacesOriginal && !losses.Agrees(owner, changed, path, {.data = dataOf(page)})) return FileAnswer::Leave;
    // Added only now, since ResolveTarget may have changed the target and the user may have
    // refused it.
    policies.known.named.Add(path, saving.target);
    saving.run = format ? conversionOf(path, saving) : moveOf(path, saving);
    return answer;
}

// The extension is set first, so BuildTargetName starts from a path that already fits the format.
// The returned reference stays valid when more wishes are added, as a std::map doesn't move its
// elements.
const std::string& NamedFiles::wishFor(const std::string& path) {
    const auto [wish, isNew] = wishes.try_emplace(path, path);
    if (isNew && format) wish->second = WithFormatExtension(path, format->GetFormatExtension());
    if (isNew && names) names->BuildTargetName(path, wish->second);
    return wish->second;
}

// The plan is captured by value, so settings changed on the page later don't affect a saving that
// has been decided.
std::function<bool(HIMAGE)> NamedFiles::conversionOf(const std::string& path, const FileSaving& saving) const {
    const SavingPlan plan{.target = saving.target,
                          .atTarget = saving.atTarget,
                          .format = format->GetExportSettings(),
                          .data = dataOf(page),
                          .origin = path};
    return [plan](HIMAGE image) { return CarryOut(plan, image); };
}

// FileRun calls the returned functions one after the other, so the lists in `policies` need no lock.
std::function<bool(HIMAGE)> NamedFiles::moveOf(const std::string& path, const FileSaving& saving) const {
    const Existing existing = saving.atTarget == AtTarget::Nothing ? Existing::keep : Existing::replace;
    const bool isReplaced = saving.atTarget == AtTarget::OtherFile;
    return [path, target = saving.target, existing, isReplaced, &policies = policies](HIMAGE) {
        // Looked up before the move, because afterwards the target is the new picture.
        const std::string oldSound = isReplaced ? soundFileOf(target, target) : std::string();
        KpxUtilExpectRenaming(path.c_str(), target.c_str()); // keeps the file's position in the browser
        const Brought brought = KxlBringFile(path, target, existing);
        if (brought == Brought::No) return false;
        // Reached only after success, so the lists hold no failed files.
        if (isReplaced) policies.replaced.emplace(target, oldSound);
        (brought == Brought::Moved ? policies.moved : policies.copied).push_back({path, target});
        return true;
    };
}

// Formats other than TIFF get a question if there are two pages or more. Only a yes is remembered,
// and only for this run's object.
bool NamedFiles::takesFirstPages(HWND owner, HIMAGE changed) {
    if (hasAgreed || KblGetPageCount(changed) < 2 || format->GetSettings().format == tiffFormat) return true;
    hasAgreed = AppMessageBoxId(owner, KPX5Res_ids::OnlyFirstPage, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES;
    return hasAgreed;
}

// Users who replace "the old one" often mean the copies that they have made before.
bool NamedFiles::mayReplaceOriginals(HWND owner) {
    const FormatSettings& made = format->GetSettings();
    // Choosing 8 bits for a format that holds 24 counts as a loss of colours (8 != 24); for a
    // format that can't hold 24, 8 is the most and nothing is lost.
    const int mostColors = abilitiesOf(made.format).holds(24, false) ? 24 : 8;
    // The finished text also serves as the record of what the user agreed to: if the next one
    // differs in any line, the question is asked again.
    std::string question = GetAppText(KPX5Res_ids::ConversionReplacesOriginals);
    for (const auto& [isLost, text] : {std::pair{page.MakesSmaller(), KPX5Res_ids::OriginalsLoseSize},
                                       {made.depth != mostColors, KPX5Res_ids::OriginalsLoseColours},
                                       {page.StripMetadata(), KPX5Res_ids::OriginalsLoseData}})
        if (isLost) question += "\n" + GetAppText(text);
    // Steps that were switched on since the user agreed may take more from the originals.
    if (std::exchange(policies.question, question) == question && policies.replacesOriginals) return true;
    policies.replacesOriginals = AppMessageBox(owner, question, MB_YESNO | MB_DEFBUTTON2) == IDYES;
    if (!policies.replacesOriginals) policies.existing = ExistingFiles::Ask; // the next run offers other names again
    return policies.replacesOriginals;
}
} // namespace

std::unique_ptr<FileWork> MakeFileWork(CFilterPage& page, const std::vector<std::string>& paths, CFileStrip& strip,
                                       FilePolicies& policies) {
    CFormatPage* const format = FormatOf(page);
    TargetNames* const names = NamesOf(page);
    const AskedFor files = paths.size() > 1 ? AskedFor::AllLikeIt : AskedFor::OneFile;
    if (!format && !names) {
        // No question about originals is needed here, since these pages always write to the file
        // itself. The browser's command reads this flag after the dialog.
        policies.replacesOriginals = true;
        return std::make_unique<ChangedFiles>(page, policies, files);
    }
    if (names) {
        // Counts all files in the strip, not just those of this run: applying to one of ten still
        // gives 10.
        names->SetListLength(strip.GetItems().size());
        if (!names->PrepareRun(paths, format ? format->GetFormatExtension() : std::string())) return nullptr;
        // The page's choice overrides the policy on each run; without names, the earlier answer
        // stays.
        policies.existing = names->GetExistingFileOption();
    }
    return std::make_unique<NamedFiles>(page, format, names, strip, policies, files);
}
