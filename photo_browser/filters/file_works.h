// What the filter dialog does with files: change their pictures, convert them, or rename and move them.
#pragma once

#include "photo_browser/files/side_files.h"
#include "photo_browser/filters/file_run.h"
#include "photo_browser/filters/filter_page.h"
#include "photo_browser/filters/save_back.h"
#include "photo_browser/filters/target_files.h"
#include "photo_browser/filters/target_names.h"

class CFormatPage;

// Answers and results that are kept until the dialog ends.
struct FilePolicies {
    DepthPolicy depth = DepthPolicy::Ask;
    ExistingFiles existing = ExistingFiles::Ask;
    bool replacesOriginals = false; // by corrections, or by conversions if the user has agreed
    std::string question;           // the last one about originals that conversions replace
    bool isSizeRefused = false;     // the size chosen for a crop isn't meant for the files that are left
    // Complete when no run is active. `copied`: files that should have been moved, but couldn't be removed.
    std::vector<MovedFile> moved, copied;
    ReplacedPictures replaced; // the files that were replaced by moved or copied ones
    RunFiles known;
};

// Creates the work that the page stands for. Returns null if the page has refused and told the user why. `paths` are
// the files that will be changed; the strip holds all files that are left.
std::unique_ptr<FileWork> MakeFileWork(CFilterPage& page, const std::vector<std::string>& paths, CFileStrip& strip,
                                       FilePolicies& policies);
