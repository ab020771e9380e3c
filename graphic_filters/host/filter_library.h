// A filter that the host has loaded, with its formats.
#pragma once

#include <memory>
#include <mutex>

#include "graphic_filters/framework/export_run.h"

class FilterLibrary {
public:
    // Returns null if the library or a program that it needs is missing, or if its version is incompatible.
    static std::unique_ptr<FilterLibrary> load(const std::string& name);

    const std::vector<GraphicFormat>& formats() const { return known; } // each can either be read or written
    bool has(std::string_view extension) const;
    FilterKind kind() const { return ability; }

    int importPages(const FilterRequest& request, GR& out) const; // may run several times at once
    // These wait for each other.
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

// Parses FilterDefinitions: "PS Format,0,.PS.AI.EPS;..."
std::vector<GraphicFormat> formatsOf(std::string_view definitions);
