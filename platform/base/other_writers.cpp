#include "platform/base/other_writers.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <csignal>
#include <ctime>
#include <thread>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

// Opening a file there may transfer all of it, for example from a camera. GetDriveType() takes long for disks that have
// a block device, so it isn't called for them.
static bool isRemote(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 && major(status.st_dev) == 0 && GetDriveType(path) == DRIVE_REMOTE;
}

// Whether a file changes within a second after its last change. Doesn't wait if that was longer ago, so for many files
// that are complete it waits for a second at most. The time of the last write can be set to any other, this one can't.
static bool isStillChanging(int file) {
    constexpr int64_t second = 1'000'000'000;
    const auto nanoseconds = [](const timespec& time) { return time.tv_sec * second + time.tv_nsec; };
    struct stat before, after;
    timespec now;
    if (fstat(file, &before) != 0 || clock_gettime(CLOCK_REALTIME, &now) != 0) return false;
    const int64_t age = nanoseconds(now) - nanoseconds(before.st_ctim);
    if (age < 0 || age >= second) return false; // below 0 if the clock was set back
    std::this_thread::sleep_for(std::chrono::nanoseconds(second - age));
    return fstat(file, &after) == 0 && nanoseconds(after.st_ctim) != nanoseconds(before.st_ctim);
}

// The kernel grants a lease for reading only if nobody has the file open for writing. It refuses those for files of
// other users with EACCES.
bool isBeingWritten(const std::string& path, OthersFiles others) {
    if (isRemote(path)) return false; // network disks may refuse any lease
    const int file = ::open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    if (file < 0) return false;
    // A program that opens the file during the lease causes a signal. The usual one would end this program.
    fcntl(file, F_SETSIG, SIGURG);
    const int refusal = fcntl(file, F_SETLEASE, F_RDLCK) != 0 ? errno : 0;
    const bool isAwaited = refusal == EACCES && others == OthersFiles::Awaited;
    const bool isWritten = refusal == EAGAIN || (isAwaited && isStillChanging(file));
    close(file);
    return isWritten;
}

Error changedMeanwhile(const std::string& path) {
    return {ESTALE, displayText(path::fileName(path)) + " was changed meanwhile, so it stays"};
}

Error stillBeingWritten(const std::string& path) {
    return {EBUSY, displayText(path::fileName(path)) + " is being written by another program"};
}

bool isAboutOtherWriters(const Error& error) { return error.code == ESTALE || error.code == EBUSY; }
