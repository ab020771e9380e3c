#include "photo_browser/files/side_files.h"

#include <algorithm>
#include <cerrno>
#include <set>

#include "KPX5Res_files_ids.h"
#include "imaging/core/formats.h"
#include "imaging/metadata/audio_notes.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/companions.h"
#include "platform/shell/failure_reason.h"

namespace {
constexpr std::string_view cameraEndings =
    ".3fr;.3gp;.arw;.avi;.avif;.cr2;.cr3;.crw;.dcr;.dng;.erf;.heic;.heif;.hif;.iiq;.insv;.jpeg;.jpg;.jxl;.kdc;.m2ts;"
    ".m4v;.mef;.mkv;.mos;.mov;.mp4;.mpeg;.mpg;.mrw;.mts;.nef;.nrw;.orf;.pef;.raf;.raw;.rw2;.rwl;.sr2;.srf;.srw;.tif;"
    ".tiff;.webp;.wmv;.x3f;";

class SideFiles {
public:
    explicit SideFiles(const SHFILEOPSTRUCT& done)
        : done(done)
        , handled(done.pFrom.begin(), done.pFrom.end()) {
        for (const MovedFile& file : done.brought)
            arrived.insert(file.to);
    }

    void follow() {
        for (const MovedFile& picture : done.brought)
            bring(picture);
        std::vector<std::string> left;
        FileOperationClient client;
        client.collision = [&](const std::string& source, const std::string& target) {
            if (!isSound(source)) return CollisionAnswer{Collision::replace};
            // It may be that of a picture with another ending, or anybody's sound.
            if (readFile(source).valueOr({}) != readFile(target).valueOr({}))
                left.push_back(NameAndReason(source, {EEXIST, target}));
            return CollisionAnswer{Collision::skip};
        };
        for (const FileOperation* each : {&copies, &moves}) {
            const FileOperationResult result = runFileOperation(*each, client);
            for (const FileFailure& failure : result.failures)
                left.push_back(NameAndReason(failure.file, failure.error));
        }
        if (done.hwnd && !left.empty())
            AppMessageBox(done.hwnd, FailureList(GetAppText(KPX5Res_ids::SideFilesLeft), left));
    }

    void vanish() {
        std::vector<std::string> files;
        for (const std::string& picture : done.pFrom) {
            if (fileInfo(picture)) continue;
            for (const SideFile& each : sideFilesOf(picture))
                if (!each.isShared && isNew(each.path)) files.push_back(each.path);
        }
        if (files.empty()) return;
        SHFILEOPSTRUCT deletion{.wFunc = FO_DELETE, .pFrom = files};
        deletion.fFlags = FOF_SILENT | FOF_NOCONFIRMATION | FOF_NOERRORUI | (done.fFlags & FOF_ALLOWUNDO);
        SHFileOperation(&deletion);
    }

private:
    struct SideFile {
        std::string path;
        std::string ending;    // behind the picture's name; of a sound in place of the picture's own
        bool isShared = false; // with another picture, so it can't go
    };

    void bring(const MovedFile& picture) {
        for (const SideFile& each : sideFilesOf(picture.from)) {
            if (!isNew(each.path)) continue;
            FileOperation& operation = done.wFunc == FO_COPY || each.isShared ? copies : moves;
            operation.sources.push_back(each.path);
            operation.targets.push_back(isSound(each.path) ? path::withExtension(picture.to, each.ending)
                                                           : picture.to + each.ending);
        }
    }

    std::vector<SideFile> sideFilesOf(const std::string& picture) {
        if (liesInTrash(picture)) return thrownWith(picture);
        std::vector<SideFile> files;
        for (const char* ending : companionEndings)
            files.push_back({picture + ending, ending});
        const std::string note = isPicture(picture) ? soundFileOf(picture, nullptr) : std::string();
        if (!note.empty()) files.push_back({note, path::extension(note), isShared(picture)});
        return files;
    }

    // What stands there under the picture's name may be another one's.
    std::vector<SideFile> thrownWith(const std::string& picture) {
        const auto was = std::ranges::find(done.wereThrown, picture, &TrashedFile::stored);
        if (was == done.wereThrown.end()) return {};
        const std::vector<TrashedFile> alike = names.alike(*was);
        const bool hasTwin =
            std::ranges::any_of(alike, [&](const TrashedFile& other) { return isTwin(was->original, other.original); });
        std::vector<SideFile> files;
        for (const TrashedFile& file : names.sideFiles(*was))
            files.push_back({file.stored, path::extension(file.original), hasTwin && isSound(file.original)});
        return files;
    }

    bool isNew(const std::string& file) { return fileExists(file) && handled.insert(file).second; }

    static bool isPicture(const std::string& file) { return KBLGetFormatFileNDA(file.c_str()); }
    static bool isSound(const std::string& file) { return path::hasExtension(file, soundEnding); }
    static bool isTwin(const std::string& picture, const std::string& other) {
        return path::fileName(other) != path::fileName(picture) && (isPicture(other) || IsFromCamera(other)) &&
               lowerText(path::baseName(other)) == lowerText(path::baseName(picture));
    }

    // A camera may write one shot in several formats, with one note for all. What came here only now has its own.
    bool isShared(const std::string& picture) const {
        const std::string folder = path::parent(picture);
        const auto files = listFolder(folder);
        return files && std::ranges::any_of(*files, [&](const FileInfo& file) {
                   return isTwin(picture, file.name) && !arrived.contains(path::join(folder, file.name));
               });
    }

    const SHFILEOPSTRUCT& done;
    std::set<std::string> handled, arrived;
    ThrownNames names;
    FileOperation copies{FileTask::copy, {}, {}}, moves{FileTask::move, {}, {}};
};
} // namespace

bool IsFromCamera(std::string_view file) {
    const std::string ending = lowerText(path::extension(file));
    return !ending.empty() && cameraEndings.find(ending + ";") != cameraEndings.npos;
}

std::string CameraDataBackupOf(const std::string& picture) { return picture + cameraDataBackupEnding; }

void TakeSideFilesAlong(const SHFILEOPSTRUCT& done) {
    SideFiles files(done);
    done.wFunc == FO_DELETE ? files.vanish() : files.follow();
}
