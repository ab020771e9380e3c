#include "photo_browser/files/side_files.h"

#include <algorithm>
#include <cerrno>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "KPX5Res_files_ids.h"
#include "browser_core/folders.h"
#include "browser_core/formats.h"
#include "imaging/core/formats.h"
#include "imaging/metadata/audio_notes.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/long_wait.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/base/file.h"
#include "platform/base/file_stamp.h"
#include "platform/base/folder_entries.h"
#include "platform/base/path.h"
#include "platform/base/same_content.h"
#include "platform/base/text.h"
#include "platform/shell/companions.h"
#include "platform/shell/failure_reason.h"
#include "platform/shell/volumes.h"

namespace {
constexpr std::string_view cameraEndings =
    ".360;.3fr;.3gp;.arw;.avi;.avif;.cr2;.cr3;.crw;.dcr;.dng;.erf;.gpr;.heic;.heif;.hif;.iiq;.insp;.insv;.jpeg;.jpg;"
    ".jxl;.kdc;.m2ts;.m4v;.mef;.mkv;.mod;.mos;.mov;.mp4;.mpeg;.mpg;.mpo;.mrw;.mts;.mxf;.nef;.nrw;.orf;.pef;.raf;.raw;"
    ".rw2;.rwl;.sr2;.srf;.srw;.tif;.tiff;.tod;.webp;.wmv;.x3f;";

bool isPicture(const std::string& file) { return KBLGetFormatFileNDA(file.c_str()); }

// A text or a camera's settings beside a picture have its name, but its sound isn't theirs.
std::optional<std::string> soundNameOfPicture(const std::string& picture, const std::string& place) {
    return IsPictureOrFilm(picture) ? soundNameIn(picture, place) : std::nullopt;
}
const bool areRulesSet = (setSoundNameReader(soundNameOfPicture), setFolderFileTest(isSideFile), true);

struct SideFile {
    std::string path;
    std::string ending; // appended to the picture's full name; for sounds, replaces the picture's extension
    bool followsCopies = true;
    bool isSound = false;
    std::string ownName = {}; // the file name of a sound that has another name than its picture; it is kept
};

bool isSound(const std::string& file) { return path::hasExtension(file, soundEnding); }

std::vector<SideFile> companionsOf(const std::string& picture) {
    std::vector<SideFile> files;
    if (path::extension(picture).empty()) return files; // "Rome.xmp" doesn't belong to the folder "Rome"
    for (const Companion& each : companions)
        files.push_back({picture + each.ending, each.ending, each.followsCopies});
    return files;
}

// What the operation must know of companion files before it begins.
struct FoundFiles {
    std::map<std::string, std::vector<SideFile>> files; // by the previous path of their picture
    ReplacedPictures replaced;                          // pictures that may be replaced
    std::multimap<std::string, std::string> users;      // pictures that use a sound, by its path in lower case
};

// Reads the companion files. The thread that does this may outlive the operation if the user cancels.
class SideFileSearch {
public:
    // `pictures` contains the pictures' previous paths and those where they can be read now.
    SideFileSearch(const SHFILEOPSTRUCT& operation, std::vector<MovedFile> pictures, ReplacedPictures replaced)
        : operation(operation)
        , pictures(std::move(pictures))
        , found{{}, std::move(replaced), {}} {}

    void run(const std::stop_token& stop) {
        for (const auto& [place, picture] : pictures) {
            if (stop.stop_requested()) return;
            const auto file = found.files.emplace(place, sideFilesOf(place, picture)).first;
            for (const SideFile& each : file->second)
                if (each.isSound && operation.wFunc != FO_COPY) findUsers(each.path, stop);
        }
        for (const std::string& picture : takenTargets(stop))
            if (!stop.stop_requested()) found.replaced.emplace(picture, soundOf(picture, picture));
        for (const auto& [picture, sound] : found.replaced)
            if (!sound.empty() && !stop.stop_requested()) findUsers(sound, stop);
    }
    FoundFiles take() { return std::move(found); }

private:
    // Existing files with the names of the targets, which the user may decide to replace.
    std::vector<std::string> takenTargets(const std::stop_token& stop) const {
        if (operation.wFunc == FO_DELETE || operation.fFlags & (FOF_NOCONFIRMATION | FOF_RENAMEONCOLLISION)) return {};
        const bool hasPaths = operation.wFunc == FO_RENAME || operation.fFlags & FOF_MULTIDESTFILES;
        const std::vector<std::string> targets =
            hasPaths || operation.pTo.size() != 1 ? operation.pTo : targetsInFolder(operation.pFrom, operation.pTo[0]);
        std::vector<std::string> taken;
        for (size_t i = 0; i < std::min(targets.size(), operation.pFrom.size()) && !stop.stop_requested(); ++i)
            if (fileExists(targets[i]) && !path::sameFile(targets[i], operation.pFrom[i]))
                taken.push_back(path::normalized(targets[i]));
        return taken;
    }

    std::vector<SideFile> sideFilesOf(const std::string& place, const std::string& picture) {
        if (liesInTrash(place)) {
            // In the trash, a file with a matching name may belong to another picture, so use the recorded original
            // paths.
            const auto thrown = findInTrash(place);
            return thrown ? thrownWith(*thrown) : std::vector<SideFile>();
        }
        std::vector<SideFile> files = companionsOf(place);
        const Names& beside = namesIn(path::parent(place));
        std::erase_if(files, [&](const SideFile& each) { return !beside.mayHold(each.path); });
        if (const std::string note = soundOf(place, picture); !note.empty()) files.push_back(sound(note, note, place));
        return files;
    }

    std::vector<SideFile> thrownWith(const TrashedFile& picture) {
        std::vector<SideFile> files;
        bool hasSound = !isPicture(picture.original);
        for (const TrashedFile& file : names.sideFiles(picture)) {
            for (const Companion& each : companions)
                if (path::hasExtension(file.original, each.ending))
                    files.push_back({file.stored, each.ending, each.followsCopies});
            if (isSound(file.original) && !std::exchange(hasSound, true))
                files.push_back(sound(file.stored, file.original, picture.original));
        }
        return files;
    }

    std::string soundOf(const std::string& place, const std::string& picture) {
        const Names& beside = namesIn(path::parent(place));
        if (!isPicture(place) || !beside.haveSounds) return {};
        const bool isNamedAlike = beside.mayHold(path::withExtension(place, soundEnding));
        if (!isNamedAlike && soundNameIn(picture, place).value_or("").empty()) return {};
        const std::string sound = soundFileOf(picture, place);
        return isSound(sound) ? sound : std::string();
    }

    static SideFile sound(const std::string& file, const std::string& name, const std::string& picture) {
        const bool isNamedAlike = lowerText(path::baseName(name)) == lowerText(path::baseName(picture));
        return {file, path::extension(name), true, true, isNamedAlike ? "" : path::fileName(name)};
    }

    struct Names {
        std::unordered_set<std::string> all; // in lower case, since cards find a file by any spelling
        bool areComplete = false;
        bool haveSounds = false; // otherwise no picture needs to be read
        bool mayHold(const std::string& file) const {
            return !areComplete || all.contains(lowerText(path::fileName(file)));
        }
    };

    // Phones list the whole folder for each missing file that is asked for, so this lists it only once.
    const Names& namesIn(const std::string& folder) {
        const auto [place, isNew] = folders.try_emplace(folder);
        Names& names = place->second;
        const auto add = [&](const char* name, AskedKind) {
            names.all.insert(lowerText(name));
            names.haveSounds |= isSound(name);
        };
        if (isNew) names.areComplete = bool(forEachEntry(folder, add));
        return names;
    }

    void findUsers(const std::string& sound, const std::stop_token& stop) {
        const auto thrown = liesInTrash(sound) ? findInTrash(sound) : std::nullopt;
        const std::string folder = path::parent(sound);
        if (!foldersRead.insert({folder, thrown ? path::parent(thrown->original) : folder}).second) return;
        for (const SoundUse& use : thrown ? usesInTrash(*thrown, stop) : soundUsesIn(folder, stop))
            if (IsPictureOrFilm(use.file)) found.users.emplace(lowerText(use.sound), use.file);
    }

    std::vector<SoundUse> usesInTrash(const TrashedFile& sound, const std::stop_token& stop) {
        std::vector<SoundUse> uses;
        for (const TrashedFile& file : names.fromFolderOf(sound)) {
            if (stop.stop_requested()) break;
            for (const TrashedFile& beside : names.sideFiles(file))
                if (isSound(beside.original)) uses.push_back({file.stored, beside.stored});
        }
        return uses;
    }

    const SHFILEOPSTRUCT operation; // a copy
    const std::vector<MovedFile> pictures;
    FoundFiles found;
    std::set<std::pair<std::string, std::string>> foldersRead;
    std::map<std::string, Names> folders;
    ThrownNames names;
};

// An operation gives another name to the second of two files that get the same, but pictures store the names of their
// sounds, so files go one by one. But each move to another disk waits until that has written all, so texts go together
// first, except for those whose new name another file has or gets. Only names are compared, since links can lead to the
// same folder.
std::vector<FileOperation> inSteps(const FileOperation& all) {
    const auto nameOf = [](const std::string& file) { return lowerText(path::fileName(file)); };
    std::unordered_map<std::string, int> users; // of each name, before or afterwards
    for (size_t i = 0; i < all.sources.size(); ++i)
        for (const std::string& name : std::set{nameOf(all.sources[i]), nameOf(all.targets[i])})
            ++users[name];
    std::vector<FileOperation> steps{{all.task, {}, {}}};
    for (size_t i = 0; i < all.sources.size(); ++i) {
        const bool goesAlong =
            all.task == FileTask::move && !isSound(all.sources[i]) && users[nameOf(all.targets[i])] == 1;
        if (!goesAlong) steps.push_back({all.task, {}, {}});
        FileOperation& step = goesAlong ? steps.front() : steps.back();
        step.sources.push_back(all.sources[i]);
        step.targets.push_back(all.targets[i]);
    }
    return steps;
}

class SideFiles {
public:
    explicit SideFiles(SHFILEOPSTRUCT& operation, const ReplacedPictures& replaced = {})
        : operation(operation)
        , found{{}, replaced, {}} {}

    // To be called before the operation, while all pictures can still be read. Returns false if the user has cancelled.
    bool lookAhead() {
        std::vector<MovedFile> pictures;
        for (const std::string& source : operation.pFrom) {
            const std::string path = path::normalized(source);
            pictures.push_back({path, path});
            handled.insert(path);
        }
        if (!read(pictures)) return false;
        takeOtherSpellings();
        leaveToTheirPictures();
        if (operation.wFunc != FO_DELETE || operation.fFlags & FOF_NOCONFIRMATION) return true;
        for (const auto& [picture, files] : found.files)
            for (const SideFile& each : files)
                if (each.isSound && !handled.contains(each.path) && !isShared(each.path, handled))
                    told.insert(each.path);
        operation.audioNotes.assign(told.begin(), told.end());
        return true;
    }

    // To be called after copying, moving or renaming.
    void follow() {
        for (const MovedFile& picture : operation.brought) {
            const bool wasThere = path::sameEntry(picture.from, picture.to); // and others of its name got a number
            if (wasThere) found.replaced.erase(picture.to);
            arrived.insert(picture.to);
            for (const SideFile& each : found.files[picture.from])
                if (wasThere || targetOf(each, picture.to) == each.path) staying.insert(each.path);
        }
        for (const MovedFile& picture : operation.brought)
            bring(picture);
        partFromOld();
        std::vector<std::string> left;
        FileOperationClient client;
        FileTask task = FileTask::copy;
        client.collision = [&](const std::string& source, const std::string& target) {
            if (!isSound(source)) {
                if (!path::sameFile(source, target)) throwAway(target);
                return CollisionAnswer{Collision::replace};
            }
            // The existing sound may belong to a picture with another extension, or to none.
            const bool isSame = haveSameContent(source, target);
            if (!isSame) left.push_back(NameAndReason(source, {EEXIST, target}));
            // A moved sound that remained would be taken for that of the next picture with its name.
            return CollisionAnswer{isSame && task == FileTask::move ? Collision::replace : Collision::skip};
        };
        // Copies come last, because sounds that are moved can still have the names that they need.
        for (const FileOperation* each : {&moves, &copies}) {
            task = each->task;
            std::map<std::string, std::string> newPaths;
            for (const FileOperation& step : inSteps(*each)) {
                const FileOperationResult result = runFileOperation(step, client);
                for (const FileFailure& failure : result.failures)
                    left.push_back(NameAndReason(failure.file, failure.error));
                for (const MovedFile& file : result.moved)
                    newPaths[file.from] = file.to;
            }
            for (std::string& source : copies.sources)
                if (const auto now = newPaths.find(source); now != newPaths.end()) source = now->second;
        }
        if (operation.hwnd && !left.empty())
            AppMessageBox(operation.hwnd, FailureList(GetAppText(KPX5Res_ids::SideFilesLeft), left));
    }

    void vanish() {
        std::vector<std::string> files;
        for (const auto& [picture, sideFiles] : found.files) {
            if (sideFiles.empty() || fileInfo(picture)) continue; // a server takes long to answer for each picture
            for (const SideFile& each : sideFiles)
                if ((!each.isSound || (told.contains(each.path) && !isShared(each.path))) && isNew(each.path))
                    files.push_back(each.path);
        }
        if (files.empty()) return;
        SHFILEOPSTRUCT deletion{.wFunc = FO_DELETE, .pFrom = files};
        deletion.fFlags = FOF_SILENT | FOF_NOCONFIRMATION | FOF_NOERRORUI | (operation.fFlags & FOF_ALLOWUNDO);
        SHFileOperation(&deletion);
    }

    // Reads the companion files in the background, since there may be many pictures on a slow disk. Returns false if
    // the user has cancelled.
    bool read(const std::vector<MovedFile>& pictures) {
        const auto search = std::make_shared<SideFileSearch>(operation, pictures, found.replaced);
        isWhole = WorkPatiently(
            operation.hwnd,
            {.caption = GetAppText(KPX5Res_ids::NotesTitle), .status = GetAppText(KPX5Res_ids::LookingForNotes)},
            [search](const std::stop_token& stop) { search->run(stop); });
        if (isWhole) found = search->take();
        return isWhole;
    }

private:
    // On cards and servers, the search finds the selected "IMG_1.WAV" as "IMG_1.wav", which would be brought as well.
    // Servers that the desktop has mounted give each spelling an identity of its own, so sizes and times are compared.
    void takeOtherSpellings() {
        std::map<std::string, std::string> selected; // by the path in lower case
        for (const std::string& path : handled)
            selected[lowerText(path)] = path;
        for (const auto& [picture, files] : found.files)
            for (const SideFile& each : files) {
                const auto same = handled.contains(each.path) ? selected.end() : selected.find(lowerText(each.path));
                if (same != selected.end() && FileStamp::of(each.path) == FileStamp::of(same->second))
                    handled.insert(each.path);
            }
    }

    // Names in the trash don't tell which picture a file belongs to, so it isn't brought itself, but follows its own.
    void leaveToTheirPictures() {
        if (operation.wFunc == FO_DELETE || operation.pTo.size() != 1) return;
        std::set<std::string> followers;
        for (const auto& [picture, files] : found.files)
            if (liesInTrash(picture))
                for (const SideFile& each : files)
                    if (handled.erase(each.path)) followers.insert(each.path);
        std::erase_if(operation.pFrom,
                      [&](const std::string& source) { return followers.contains(path::normalized(source)); });
    }

    void bring(const MovedFile& picture) {
        if (path::sameEntry(picture.from, picture.to)) return;
        const bool isCopy = operation.wFunc == FO_COPY;
        // The original couldn't be deleted after it was copied to another disk. Not asked for every picture, since
        // servers take long to answer.
        const auto isKept = [&] {
            return !arrived.contains(picture.from) && fileExists(picture.from) &&
                   !path::sameFile(picture.from, picture.to);
        };
        for (const SideFile& each : isWhole ? found.files[picture.from] : companionsOf(picture.from)) {
            const std::string target = targetOf(each, picture.to);
            if (target == each.path || (isCopy && !each.followsCopies)) continue;
            // The sound may also belong to a picture that was brought before, and get a second name with this one.
            const bool isTaken = targets.contains(each.path);
            if ((!isTaken && !isNew(each.path)) || !targets[each.path].insert(target).second) continue;
            if (each.isSound) successors.insert(picture.to);
            const bool stays =
                isCopy || isTaken || staying.contains(each.path) || (each.isSound && isShared(each.path)) || isKept();
            FileOperation& way = stays ? copies : moves;
            way.sources.push_back(each.path);
            way.targets.push_back(target);
        }
    }

    static std::string targetOf(const SideFile& file, const std::string& picture) {
        if (!file.isSound) return picture + file.ending;
        return file.ownName.empty() ? path::withExtension(picture, file.ending)
                                    : path::join(path::parent(picture), file.ownName);
    }

    // The companions under a replaced picture's name are kept if they have come with another picture.
    void partFromOld() {
        for (const auto& [picture, sound] : found.replaced) {
            if (!arrived.contains(picture)) continue;
            const std::string texts = picture + cameraDataEnding;
            if (!handled.contains(texts) && !arrived.contains(texts))
                std::ranges::move(partFromReplaced(picture), std::back_inserter(operation.trashed));
            // The Exif data of a picture can name any file as its sound, so only real sounds are deleted.
            if (successors.contains(picture) && isSound(sound) && !handled.contains(sound) && !isShared(sound))
                throwAway(sound);
        }
    }

    void throwAway(const std::string& file) {
        if (auto thrown = file.empty() ? std::nullopt : putAside(file)) operation.trashed.push_back(std::move(*thrown));
    }

    bool isNew(const std::string& file) { return fileExists(file) && handled.insert(file).second; }

    // A sound can have several pictures: cameras may write a shot in several formats with one note, and pictures can
    // name any sound. Pictures that this operation has brought aren't counted, since they have their own sounds.
    bool isShared(const std::string& sound, const std::set<std::string>& leaving = {}) const {
        const auto [first, last] = found.users.equal_range(lowerText(sound));
        return std::any_of(first, last, [&](const auto& user) {
            const std::string& picture = user.second;
            return !leaving.contains(picture) && !arrived.contains(picture) && fileExists(picture);
        });
    }

    SHFILEOPSTRUCT& operation;
    FoundFiles found;
    bool isWhole = true;              // false if the user has cancelled the search: then sounds aren't moved
    std::set<std::string> successors; // new pictures that bring a sound of their own
    std::set<std::string> told;       // sounds that the confirmation mentions
    std::set<std::string> handled, arrived;
    std::set<std::string> staying; // files that have the right name for one of their pictures already
    std::map<std::string, std::set<std::string>> targets; // the new paths of each file
    FileOperation copies{FileTask::copy, {}, {}}, moves{FileTask::move, {}, {}};
};
} // namespace

bool IsFromCamera(std::string_view file) {
    const std::string ending = lowerText(path::extension(file));
    return !ending.empty() && cameraEndings.find(ending + ";") != cameraEndings.npos;
}

bool IsPictureOrFilm(const std::string& file) { return isPicture(file) || IsFromCamera(file); }

std::string CameraDataBackupOf(const std::string& picture) { return picture + cameraDataBackupEnding; }

std::vector<std::string> CameraFilesBeside(const std::vector<std::string>& pictures) {
    const auto shot = [](const std::string& file) { return lowerText(path::withExtension(file, "")); };
    const std::unordered_set<std::string> taken(pictures.begin(), pictures.end());
    std::unordered_set<std::string> shots;
    std::set<std::string> folders;
    for (const std::string& picture : pictures) {
        shots.insert(shot(picture));
        folders.insert(path::parent(picture));
    }
    std::vector<std::string> files;
    for (const std::string& folder : folders)
        (void)forEachEntry(folder, [&](const char* name, AskedKind kind) {
            const std::string file = path::join(folder, name);
            if ((IsFromCamera(name) || path::hasExtension(name, foreignDataEnding)) && !taken.contains(file) &&
                shots.contains(shot(file)) && kind != EntryKind::Folder)
                files.push_back(file);
        });
    std::ranges::sort(files);
    return files;
}

std::vector<std::string> RawFilesBeside(const std::vector<std::string>& pictures) {
    std::vector<std::string> files = CameraFilesBeside(pictures);
    std::erase_if(files, [](const std::string& file) { return KpxGetImageType(file.c_str()) != KpxNoImage; });
    return files;
}

int RunWithSideFiles(SHFILEOPSTRUCT& operation) {
    SideFiles files(operation);
    operation.wasCancelled = operation.fAnyOperationsAborted = !files.lookAhead();
    if (operation.wasCancelled) return 0;
    const int result = SHFileOperation(&operation);
    operation.wFunc == FO_DELETE ? files.vanish() : files.follow();
    return result;
}

void TakeSideFilesAlong(HWND owner, FileFunction how, const std::vector<MovedFile>& brought,
                        const ReplacedPictures& replaced) {
    SHFILEOPSTRUCT done{.hwnd = owner, .wFunc = how, .brought = brought};
    SideFiles files(done, replaced);
    // After a cancelled search, the main thread mustn't wait for a disk that doesn't answer either.
    if (!files.read(brought))
        std::erase_if(done.brought,
                      [](const MovedFile& file) { return isOutOfReach(file.from) || isOutOfReach(file.to); });
    files.follow();
}
