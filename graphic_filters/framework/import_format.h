// What an import filter is made of: it defines importFormat with the two texts of filter_interface.h, and its
// importFile() performs the pages' operations on the run. The exported functions stand in import/entries, which is
// compiled into each import filter.
#pragma once

#include <string>
#include <string_view>

#include "graphic_filters/framework/filter_interface.h"
#include "graphic_filters/framework/picture_recorder.h"
#include "graphic_filters/framework/profile.h"

class ImportRun : public OperationDevice {
public:
    ImportRun(const FilterRequest& request, const Profile& profile)
        : request(request)
        , settings(profile)
        , memoryUse(request.limits.memory) {}

    const std::string& path() const { return request.fileName; }
    // The whole file, from where the picture begins. Empty, and reported, when it can't be read.
    std::vector<uint8_t> readSource();
    bool wants(int page) const; // counted from 1
    bool wantsBehind(int page) const;
    const ReadLimits& limits() const { return request.limits; }
    MemoryUse& memory() { return memoryUse; } // which what pages record counts against
    bool keepsSource() const { return request.keepsSource; }
    const Profile& profile() const { return settings; }

    // Into the pages. What goes wrong is reported.
    int perform(const Operation& operation) override;
    // Pages that were recorded elsewhere.
    void add(std::vector<GraphicPage> pages);
    // 0, or cancelledByUser.
    int progress(int percent);
    int pollCancel() { return progress(reached); } // when nothing has moved
    // What costs a page or a part of it; no text: the code's own. Gives the code, or cancelledByUser.
    int report(int code, const std::string& text = {}, Severity severity = Severity::Error);

    std::vector<GraphicPage> takePages();
    size_t pageCount() const { return recorder.pageCount() + added.size(); }
    int firstError() const { return error; }

private:
    const FilterRequest& request;
    const Profile& settings;
    MemoryUse memoryUse;
    PictureRecorder recorder{&memoryUse};
    std::vector<GraphicPage> added;
    int error = 0, reached = 0;
    bool isCancelled = false;
};

struct ImportFormat {
    std::string_view name;                       // of the filter and its profile file
    int (*importFile)(ImportRun& run) = nullptr; // 0, or the code of the first failure
    bool (*isUsable)() = [] { return true; };    // on this machine
};
extern const ImportFormat importFormat;
