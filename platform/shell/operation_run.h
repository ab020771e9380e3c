// What all file operations share: telling the client how far they are, and hearing what to do when something is in the
// way or fails.
#pragma once

#include <array>
#include <functional>

#include "platform/shell/file_operation.h"

class OperationRun {
public:
    OperationRun(const FileOperationClient& client)
        : client(client) {}

    void count(const std::string& tree); // adds it to what is to do
    bool begin(const std::string& file); // false, as below: the client has had enough
    bool addBytes(uint64_t bytes);
    void finishOne() {
        ++progress.files;
        progress.allFiles = std::max(progress.allFiles, progress.files);
    }

    // Repeats a step as long as it fails and the client wants to try again. False: it wasn't done.
    bool attempt(const std::function<Result<void>()>& step);
    // The last step of a file that has arrived. It is taken after a stop as well, when nobody is asked any more.
    bool complete(const std::string& file, const std::function<Result<void>()>& step);
    Collision ask(const std::string& source, const std::string& target);
    void fail(const Error& error) {
        if (!result.firstError) result.firstError = error;
        result.failures.push_back({progress.current, error, progress.hasArrived});
    }
    bool stopped() const { return result.stopped; }

    FileProgress progress;
    FileOperationResult result;

private:
    bool report();
    const FileOperationClient& client;
    // By the number of folders among the two: to put folders together isn't to replace the files in them, and a folder
    // that comes where a file or link is can't replace it.
    std::array<std::optional<Collision>, 3> answersForAll;
};
