#include "platform/base/other_writers.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

// The kernel grants a lease for reading only if nobody has the file open for writing.
bool isBeingWritten(const std::string& path) {
    const int file = ::open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    if (file < 0) return false;
    // A program that opens the file during the lease causes a signal. The usual one would end this program.
    fcntl(file, F_SETSIG, SIGURG);
    const bool isRefused = fcntl(file, F_SETLEASE, F_RDLCK) != 0 && errno == EAGAIN;
    close(file);
    return isRefused && GetDriveType(path) != DRIVE_REMOTE; // network disks may refuse any lease
}

Error changedMeanwhile(const std::string& path) {
    return {ESTALE, displayText(path::fileName(path)) + " was changed meanwhile, so it stays"};
}

Error stillBeingWritten(const std::string& path) {
    return {EBUSY, displayText(path::fileName(path)) + " is being written by another program"};
}

bool isAboutOtherWriters(const Error& error) { return error.code == ESTALE || error.code == EBUSY; }
