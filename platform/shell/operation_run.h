// The common part of all file operations: reports the progress to the client, and asks it after collisions and errors.
#pragma once

#include <array>
#include <functional>

#include "platform/shell/file_operation.h"

class OperationRun {
public:
    OperationRun(const FileOperationClient& client)
        : client(client) {}

    void count(const std::string& tree); // adds the tree to the total of the progress
    bool begin(const std::string& file); // returns false if the client has cancelled, like the next functions
    bool addBytes(uint64_t bytes);
    void finishOne() {
        ++progress.files;
        progress.allFiles = std::max(progress.allFiles, progress.files);
    }

    // Runs a step, and repeats it as long as it fails and the client wants to retry. Returns false if it has failed.
    bool attempt(const std::function<Result<void>()>& step);
    // For the last step of a file that was copied. It also runs after the client has cancelled, but then without
    // asking.
    bool complete(const std::string& file, const std::function<Result<void>()>& step);
    Collision ask(const std::string& source, const std::string& target);
    void fail(const Error& error) {
        if (!result.firstError) result.firstError = error;
        result.failures.push_back({progress.current, error, progress.hasArrived});
    }
    bool stopped() const { return result.stopped; }
    bool isShown() const { return bool(client.progress); } // somebody can see that it takes its time

    FileProgress progress;
    FileOperationResult result;

private:
    bool report();
    const FileOperationClient& client;
    // Answers "for all", by how many of source and target are folders. An answer about merging folders doesn't apply to
    // replacing files, and a folder can't replace a file or link at all.
    std::array<std::optional<Collision>, 3> answersForAll;
};
