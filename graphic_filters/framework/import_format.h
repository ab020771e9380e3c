// What an import filter defines: importFormat, and the two texts of filter_interface.h. Its importFile() performs the
// operations of the pages on an ImportRun. The exported functions are in import/entries, which is compiled into each
// import filter.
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
    // Returns the file from the offset where the picture begins. If it can't be read, reports that and returns nothing.
    std::vector<uint8_t> readSource();
    bool wants(int page) const; // pages count from 1
    bool wantsBehind(int page) const;
    const ReadLimits& limits() const { return request.limits; }
    MemoryUse& memory() { return memoryUse; } // recorded pages count here
    bool keepsSource() const { return request.keepsSource; }
    const Profile& profile() const { return settings; }

    // Adds the operation to the pages, and reports errors.
    int perform(const Operation& operation) override;
    // Adds pages that were recorded by another PictureRecorder.
    void add(std::vector<GraphicPage> pages);
    // Returns 0 or cancelledByUser.
    int progress(int percent);
    int pollCancel() { return progress(reached); } // for long work without progress
    // Reports the loss of a page or a part of it. No text: the default text of the code. Returns the code, or
    // cancelledByUser.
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
    std::string_view name;                       // also the name of its profile file
    int (*importFile)(ImportRun& run) = nullptr; // returns 0 or the code of the first failure
    bool (*isUsable)() = [] { return true; };    // false if a program that the filter needs is missing
};
extern const ImportFormat importFormat;
