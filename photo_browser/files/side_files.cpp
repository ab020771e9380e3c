#include "photo_browser/files/side_files.h"

#include <algorithm>
#include <set>

#include "imaging/core/formats.h"
#include "imaging/metadata/audio_notes.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/companions.h"

namespace {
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
        FileOperationClient client;
        client.collision = [](const std::string& source, const std::string&) {
            // A note may be that of a picture with another ending.
            return CollisionAnswer{path::hasExtension(source, soundEnding) ? Collision::skip : Collision::replace};
        };
        for (const FileOperation* each : {&copies, &moves})
            if (!each->sources.empty()) runFileOperation(*each, client);
    }

    void vanish() {
        std::vector<std::string> files;
        for (const std::string& picture : done.pFrom) {
            if (fileInfo(picture)) continue;
            std::vector<std::string> own;
            for (const char* ending : companionEndings)
                own.push_back(picture + ending);
            if (const std::string note = noteOf(picture); !note.empty() && !isShared(picture)) own.push_back(note);
            std::ranges::copy_if(own, std::back_inserter(files),
                                 [this](const std::string& file) { return isNew(file); });
        }
        if (files.empty()) return;
        SHFILEOPSTRUCT deletion{.wFunc = FO_DELETE, .pFrom = files};
        deletion.fFlags = FOF_SILENT | FOF_NOCONFIRMATION | FOF_NOERRORUI | (done.fFlags & FOF_ALLOWUNDO);
        SHFileOperation(&deletion);
    }

private:
    void bring(const MovedFile& picture) {
        const bool stays = done.wFunc == FO_COPY;
        for (const char* ending : companionEndings)
            add(picture.from + ending, picture.to + ending, stays);
        const std::string note = noteOf(picture.from);
        if (!note.empty())
            add(note, path::withExtension(picture.to, path::extension(note)), stays || isShared(picture.from));
    }

    void add(const std::string& from, const std::string& to, bool stays) {
        if (!isNew(from)) return;
        FileOperation& operation = stays ? copies : moves;
        operation.sources.push_back(from);
        operation.targets.push_back(to);
    }

    bool isNew(const std::string& file) { return fileExists(file) && handled.insert(file).second; }

    static std::string noteOf(const std::string& picture) {
        return KBLGetFormatFileNDA(picture.c_str()) ? soundFileOf(picture, nullptr) : std::string();
    }

    // A camera may write one shot in several formats, with one note for all. What came here only now has its own.
    bool isShared(const std::string& picture) const {
        const std::string folder = path::parent(picture), name = lowerText(path::baseName(picture));
        const auto files = listFolder(folder);
        return files && std::ranges::any_of(*files, [&](const FileInfo& file) {
                   return lowerText(path::baseName(file.name)) == name && KBLGetFormatFileNDA(file.name.c_str()) &&
                          !arrived.contains(path::join(folder, file.name));
               });
    }

    const SHFILEOPSTRUCT& done;
    std::set<std::string> handled, arrived;
    FileOperation copies{FileTask::copy, {}, {}}, moves{FileTask::move, {}, {}};
};
} // namespace

std::string CameraDataBackupOf(const std::string& picture) { return picture + cameraDataBackupEnding; }

void TakeSideFilesAlong(const SHFILEOPSTRUCT& done) {
    SideFiles files(done);
    done.wFunc == FO_DELETE ? files.vanish() : files.follow();
}
