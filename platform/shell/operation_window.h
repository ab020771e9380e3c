// Runs a file operation on a worker thread, while the main thread shows the progress and asks the user.
#pragma once

#include <mutex>
#include <set>

#include "platform/shell/file_operation.h"

class MessageQueue;
class Thread;

class OperationWindow {
public:
    OperationWindow(HWND owner, const FileOperation& operation, UINT flags);
    FileOperationResult run();

private:
    static intptr_t progressProcedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);
    FileOperationClient client(MessageQueue& main);
    void ask(MessageQueue& main, const std::function<void()>& question);
    void waitForEnd(Thread& worker);
    void showProgress();
    bool isOtherWindow(HWND inFront) const; // one of this program in which the user has gone on
    HWND questionOwner() const;
    CollisionAnswer askCollision(const std::string& source, const std::string& target) const;
    Failure tellFailure(const Error& error);
    void tellWhatIsLeft(const std::vector<FileFailure>& failures) const;

    HWND owner, dialog = nullptr;
    const FileOperation& operation;
    const UINT flags;
    // The causes of errors that were shown. Each is shown once, and a message at the end names the other files.
    std::set<int> toldReasons;
    std::set<std::string> toldFiles;

    std::mutex lock;
    FileProgress progress;
    bool isCancelled = false;
    // Used only on the main thread. isOwnerDisabled: by run(), until the operation ends.
    bool hasEnded = false, isAsking = false, isOwnerDisabled = false;
};

// Asks the user. False: don't delete. Enter presses the default button, IDOK or IDCANCEL.
bool confirmDeletion(const SHFILEOPSTRUCT& call, const FileOperation& operation, int defaultButton);
