#include "platform/base/other_writers.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

// Opening a file there may transfer all of it, for example from a camera. GetDriveType() takes long for disks that have
// a block device, so it isn't called for them.
static bool isRemote(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 && major(status.st_dev) == 0 && GetDriveType(path) == DRIVE_REMOTE;
}

// The kernel grants a lease for reading only if nobody has the file open for writing.
bool isBeingWritten(const std::string& path) {
    if (isRemote(path)) return false; // network disks may refuse any lease
    const int file = ::open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    if (file < 0) return false;
    // A program that opens the file during the lease causes a signal. The usual one would end this program.
    fcntl(file, F_SETSIG, SIGURG);
    const bool isRefused = fcntl(file, F_SETLEASE, F_RDLCK) != 0 && errno == EAGAIN;
    close(file);
    return isRefused;
}

Error changedMeanwhile(const std::string& path) {
    return {ESTALE, displayText(path::fileName(path)) + " was changed meanwhile, so it stays"};
}

Error stillBeingWritten(const std::string& path) {
    return {EBUSY, displayText(path::fileName(path)) + " is being written by another program"};
}

bool isAboutOtherWriters(const Error& error) { return error.code == ESTALE || error.code == EBUSY; }
