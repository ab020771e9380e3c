/*
 * Carries out an upload step by step: login, remote folder, entries in their order, end of the
 * connection. Failures travel as exceptions; sendOrSkip turns those of single files into a
 * question to the watcher and lets the others end the upload. Folders that are read only now go
 * through lookInside, which hands their content to sendOrSkip again.
 */
#include "photo_browser/transfer/ftp_upload.h"

#include <algorithm>
#include <cerrno>

#include "platform/base/file.h"

using Problem = CFTPClient::CFTPErrorException;

namespace {
class Upload {
public:
    Upload(UploadOrder order, UploadWatcher& watcher, const Patience& patience)
        : order(std::move(order))
        , watcher(watcher)
        , stop(patience.cancelled)
        , client(watcher, patience) {}

    void run() {
        client.Logon(order.logon);
        enterFolder();
        // ShowFirstDone follows every entry of the order, also a skipped one, but not the files
        // that lookInside finds. So the watcher can keep step with its own list.
        for (const FtpUploadEntry& each : order.entries) {
            sendOrSkip(each);
            watcher.ShowFirstDone();
        }
        client.Quit();
    }

private:
    void enterFolder() {
        // For example, "\films\new\" becomes "/films/new", which leads to MKD /films, MKD
        // /films/new and CWD /films/new.
        std::string folder = order.folder;
        std::ranges::replace(folder, '\\', '/');
        // A single "/" is kept, since it's the root.
        if (folder.size() > 1 && folder.ends_with('/')) folder.pop_back();
        if (folder.empty()) return;
        // MKD fails for existing folders, so only CWD shows whether the folder can be used.
        for (size_t slash = 0; (slash = folder.find('/', slash + 1)) != std::string::npos;)
            client.Command("MKD " + folder.substr(0, slash));
        client.Command("MKD " + folder);
        if (!client.Command("CWD " + folder)) throw Problem(Problem::Failed);
    }

    void sendOrSkip(const FtpUploadEntry& entry) {
        for (auto answer = UploadAnswer::Retry; answer == UploadAnswer::Retry;) {
            try {
                return send(entry);
            } catch (const Problem& problem) {
                if (problem.code != Problem::FileFailed) throw;
            }
            answer = watcher.Ask(UploadQuestion::NotSent, entry.path);
            if (answer == UploadAnswer::Stop) throw Problem(Problem::Cancelled);
        }
        // Reached with Skip; Retry repeats the loop, and a sent entry has left the method above.
        watcher.ShowSkipped();
    }

    void send(const FtpUploadEntry& entry) {
        if (entry.kind == FtpUploadEntry::UnsentLink) return watcher.ShowSkipped();
        const bool isLink = entry.kind == FtpUploadEntry::Link;
        if (!isLink && entry.kind != FtpUploadEntry::File) {
            // The reply is ignored, since the folder may exist already.
            client.Command("MKD " + entry.remoteName);
            if (entry.kind == FtpUploadEntry::ClosedFolder) lookInside(entry);
            return;
        }
        const auto info = fileInfo(entry.path);
        if (!info && info.error().code == ENOENT) return watcher.ShowSkipped(); // deleted since the list was created
        const auto source = isLink ? FileSentForLink(entry.path) : entry.path;
        // A link may lead to a folder, which can't be sent as a file.
        if (!source || folderExists(*source)) return watcher.ShowSkipped();
        askBeforeReplacing(entry.remoteName);
        client.Transfer(entry.remoteName, *source);
    }

    void askBeforeReplacing(const std::string& remoteName) {
        UploadTarget& target = *order.target;
        // Exists comes last, so the server is asked only if the answer matters. Names in begun
        // come from this upload or the one it continues, and are replaced without a question.
        if (!target.mayReplace && !target.begun.contains(remoteName) && client.Exists(remoteName)) {
            if (watcher.Ask(UploadQuestion::MayReplace, remoteName) != UploadAnswer::Replace)
                throw Problem(Problem::Cancelled);
            target.mayReplace = true;
        }
        // Before the transfer, so that a file that breaks off halfway is known as begun too.
        target.begun.insert(remoteName);
    }

    void lookInside(const FtpUploadEntry& folder) {
        const auto found = CollectClosedFolder(folder, order.links, stop);
        if (!found) throw Problem(Problem::FileFailed);
        for (const FtpUploadEntry& each : *found)
            sendOrSkip(each);
    }

    // The order is constant, but not the target behind its pointer, which outlives this upload and
    // informs the next one.
    const UploadOrder order;
    UploadWatcher& watcher;
    const std::stop_token stop;
    CFTPClient client;
};
} // namespace

void RunFtpUpload(UploadOrder order, UploadWatcher& watcher, const Patience& patience) {
    Upload(std::move(order), watcher, patience).run();
}
