// For tests: mounts a network disk that doesn't answer on a folder. Needs administrator's rights.
#pragma once

#include <fcntl.h>
#include <sched.h>
#include <sys/mount.h>
#include <unistd.h>

#include <string>

#include <gtest/gtest.h>

// The mounts of tests are their own. This comes before main(), so that all threads see them: an older thread would find
// an empty folder in place of a silent disk, and tell the others that it answers.
inline const bool hasOwnMounts =
    unshare(CLONE_NEWNS) == 0 && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0;

class SilentDisk {
public:
    // Mounts a FUSE file system whose requests are never read, so each access waits.
    explicit SilentDisk(std::string place)
        : place(std::move(place))
        , service(open("/dev/fuse", O_RDWR | O_CLOEXEC)) {
        const std::string options = "rootmode=40000,user_id=0,group_id=0,fd=" + std::to_string(service);
        isThere = service >= 0 && hasOwnMounts &&
                  mount("server:/photos", this->place.c_str(), "fuse.sshfs", 0, options.c_str()) == 0;
    }
    ~SilentDisk() {
        if (isThere) umount2(place.c_str(), MNT_DETACH);
        if (service >= 0) close(service); // threads that still wait for the disk get an error
    }
    SilentDisk(const SilentDisk&) = delete;
    explicit operator bool() const { return isThere; }

private:
    const std::string place;
    const int service;
    bool isThere = false;
};
