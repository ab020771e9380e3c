/*
 * Writes a DockLayout into nested settings sections and rebuilds it from them. The arrangement and
 * its rows are both stored as kind SplitBar with a count of their children, which are then found
 * by index. Loading limits the numbers it reads, skips what doesn't fit and hands the remaining
 * rows to the layout, whose Relayout() must follow.
 */
#include "photo_browser/docking/dock_layout_store.h"

#include <algorithm>

#include "photo_browser/base/settings.h"
#include "photo_browser/base/stored_lengths.h"
#include "platform/base/settings_store.h"

namespace {
// Even 999 lengths of 32768 add up to about 33 million, so an int can hold the sum.
constexpr int mostParts = 999, longest = 32768;
}

void SaveGalleryPart(const std::string& section, GalleryKind kind, SIZE size) {
    SettingsWriteInt(section, "type", int(kind));
    SettingsWriteLength(section, "cx", size.cx);
    SettingsWriteLength(section, "cy", size.cy);
}

GalleryKind LoadGalleryKind(const std::string& section) {
    return GalleryKind(SettingsReadInt(section, "type", 0, 0, int(GalleryKind::FloatBar)));
}

SIZE LoadGallerySize(const std::string& section) {
    const auto length = [&](const char* name) {
        // The minimum is applied last, so a missing or damaged length still gives a usable pane.
        return std::max(SettingsReadLength(section, name, 0, 0, longest), GetMinPaneLength());
    };
    return {length("cx"), length("cy")};
}

int LoadGalleryCount(const std::string& section) { return SettingsReadInt(section, "count", 0, 0, mostParts); }

void SaveDockLayout(const DockLayout& layout, const std::string& section,
                    const std::function<void(const DockPane&, const std::string&)>& savePane) {
    const SettingsStore::Batch together(SettingsStore::shared());
    const auto& rows = layout.GetRows();
    SaveGalleryPart(section, GalleryKind::SplitBar, layout.GetSize());
    SettingsWriteInt(section, "count", int(rows.size()));
    for (size_t i = 0; i < rows.size(); ++i) {
        const std::string rowSection = childSection(section, i);
        SaveGalleryPart(rowSection, GalleryKind::SplitBar, {rows[i].width, layout.GetSize().cy});
        SettingsWriteInt(rowSection, "count", int(rows[i].panes.size()));
        for (size_t j = 0; j < rows[i].panes.size(); ++j) {
            const DockPane& pane = *rows[i].panes[j];
            SaveGalleryPart(childSection(rowSection, j), pane.kind, pane.size);
            savePane(pane, childSection(rowSection, j));
        }
    }
}

void LoadDockLayout(DockLayout& layout, const std::string& section,
                    const std::function<DockPane*(GalleryKind, const std::string&)>& makePane) {
    const int rows = LoadGalleryCount(section);
    for (int i = 0; i < rows; ++i) {
        const std::string rowSection = childSection(section, size_t(i));
        if (LoadGalleryKind(rowSection) != GalleryKind::SplitBar) continue;
        // Just the width is taken from the row's saved size; Relayout() determines the heights.
        DockLayout::Row row{int(LoadGallerySize(rowSection).cx), {}};
        const int panes = LoadGalleryCount(rowSection);
        for (int j = 0; j < panes; ++j) {
            const std::string paneSection = childSection(rowSection, size_t(j));
            const GalleryKind kind = LoadGalleryKind(paneSection);
            // The kind is checked first, so makePane isn't asked for a row nested in a row.
            DockPane* pane = holdsPane(kind) ? makePane(kind, paneSection) : nullptr;
            if (!pane) continue;
            pane->size = LoadGallerySize(paneSection);
            row.panes.push_back(pane);
        }
        // A row exists through its panes, so one whose panes were all skipped is dropped.
        if (!row.panes.empty()) layout.Append(std::move(row));
    }
}
