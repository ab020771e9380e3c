// For tests: mounts a network disk that doesn't answer on a folder. Needs administrator's rights.
#pragma once

#include <fcntl.h>
#include <sched.h>
#include <sys/mount.h>
#include <unistd.h>

#include <string>

#include <gtest/gtest.h>

// Gives the calling thread mounts of its own. Threads that it starts afterwards see its silent disks, older ones don't.
// SilentDisk calls it as well.
inline bool enterOwnMounts() {
    static const bool isEntered =
        unshare(CLONE_NEWNS) == 0 && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0;
    return isEntered;
}

class SilentDisk {
public:
    // Mounts a FUSE file system whose requests are never read, so each access waits.
    explicit SilentDisk(std::string place)
        : place(std::move(place))
        , service(open("/dev/fuse", O_RDWR | O_CLOEXEC)) {
        const std::string options = "rootmode=40000,user_id=0,group_id=0,fd=" + std::to_string(service);
        isThere = service >= 0 && enterOwnMounts() &&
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
