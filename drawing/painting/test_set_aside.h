// For tests: pictures in temporary files, and the loss of these files.
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <random>

#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "platform/base/places.h"

inline OwnedImage pictureSetAside() { // noise, which is large in any file format
    OwnedImage noise(KBLCreateImage(400, 300, 24));
    std::generate_n(KBLGetBits(noise.get()), KBLSizeImage(noise.get()), std::minstd_rand());
    return noise;
}

// Truncates the files without a name in the cache folder.
inline void losePictures() {
    for (const auto& each : std::filesystem::directory_iterator("/proc/self/fd")) {
        std::error_code gone; // the descriptor of the directory itself
        const std::string target = std::filesystem::read_symlink(each.path(), gone);
        if (!target.starts_with(cacheFolder()) || !target.ends_with(" (deleted)")) continue;
        EXPECT_EQ(ftruncate(std::stoi(each.path().filename()), 0), 0);
    }
}
