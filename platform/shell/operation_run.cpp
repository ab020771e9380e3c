#include "platform/shell/operation_run.h"

#include "platform/shell/folder_tree.h"

void OperationRun::count(const std::string& tree) {
    if (!client.progress) return;
    walkTree(tree, [&](const struct stat& status) {
        ++progress.allFiles;
        if (S_ISREG(status.st_mode)) progress.allBytes += uint64_t(status.st_size);
        return report();
    });
}

bool OperationRun::report() {
    if (!result.stopped && client.progress && !client.progress(progress)) result.stopped = true;
    return !result.stopped;
}

bool OperationRun::begin(const std::string& file) {
    progress.current = file;
    return report();
}

bool OperationRun::addBytes(uint64_t bytes) {
    progress.bytes += bytes;
    return report();
}

bool OperationRun::attempt(const std::function<Result<void>()>& step) {
    while (!result.stopped) {
        auto done = step();
        if (done) return true;
        if (result.stopped) return false; // cancelled within a file, which isn't an error
        Failure answer = client.failed ? client.failed(done.error()) : Failure::skip;
        if (answer == Failure::retry) continue;
        fail(done.error());
        result.stopped = answer == Failure::stop;
        return false;
    }
    return false;
}

bool OperationRun::complete(const std::string& file, const std::function<Result<void>()>& step) {
    const bool isStopped = !begin(file);
    const auto done = isStopped ? step() : Result<void>();
    if (!done) fail(done.error());
    return isStopped ? bool(done) : attempt(step);
}

Collision OperationRun::ask(const std::string& source, const std::string& target) {
    CollisionAnswer answer;
    std::optional<Collision>& forAll = answersForAll[size_t(isRealFolder(source) + isRealFolder(target))];
    if (forAll)
        answer.what = *forAll;
    else if (client.collision)
        answer = client.collision(source, target);
    if (answer.forAll) forAll = answer.what;
    if (answer.what == Collision::skip) ++result.skipped;
    if (answer.what == Collision::stop) result.stopped = true;
    return answer.what;
}
