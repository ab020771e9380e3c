// What the filter dialog does with files: it changes their pictures, converts them, or gives them other names.
#pragma once

#include "photo_browser/files/side_files.h"
#include "photo_browser/filters/file_run.h"
#include "photo_browser/filters/filter_page.h"
#include "photo_browser/filters/save_back.h"
#include "photo_browser/filters/target_names.h"

class CFormatPage;

// What holds until the dialog ends.
struct FilePolicies {
    DepthPolicy depth = DepthPolicy::Ask;
    ExistingFiles existing = ExistingFiles::Ask;
    // Complete when no run is under way.
    std::vector<MovedFile> moved, copied; // copied: what should have moved
    ReplacedPictures replaced;            // by these
};

// What the page is for. Null: it has refused, and the user knows why. The paths are those that will be worked on; the
// strip holds all that are still to come.
std::unique_ptr<FileWork> MakeFileWork(CFilterPage& page, const std::vector<std::string>& paths, CFileStrip& strip,
                                       FilePolicies& policies);
