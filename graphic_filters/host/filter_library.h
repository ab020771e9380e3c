// One filter as the host sees it: a library of the suite with its formats.
#pragma once

#include <memory>
#include <mutex>

#include "graphic_filters/framework/export_run.h"

class FilterLibrary {
public:
    // Null when it is missing, of another version, or a program that it needs is.
    static std::unique_ptr<FilterLibrary> load(const std::string& name);

    const std::vector<GraphicFormat>& formats() const { return known; } // either only read or only written
    bool has(std::string_view extension) const;
    FilterKind kind() const { return ability; }

    int importPages(const FilterRequest& request, GR& out) const; // several at once
    // One run at a time.
    int exportPages(const FilterRequest& request, std::span<const GraphicPage> pages);
    int editSettings(const std::string& fileName, HWND parent);

private:
    FilterLibrary() = default;
    template <typename Function, typename... Arguments>
    int run(const char* name, Arguments&&... arguments) const;

    HMODULE module = nullptr;
    FilterKind ability = FilterKind::Unusable;
    std::vector<GraphicFormat> known;
    std::mutex running;
};

// "PS Format,0,.PS.AI.EPS;..."
std::vector<GraphicFormat> formatsOf(std::string_view definitions);
