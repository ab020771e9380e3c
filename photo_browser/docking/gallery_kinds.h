// The kinds of galleries and of their containers. The values are stored in saved arrangements.
#pragma once

#include <string>

#include "photo_browser/base/panes.h"

enum class GalleryKind { None = 0, Tree = 1, Preview = 2, Browser = 4, Editor = 8, SplitBar = 16, FloatBar = 64 };
constexpr GalleryKind galleryKinds[] = {GalleryKind::Tree, GalleryKind::Preview, GalleryKind::Browser,
                                        GalleryKind::Editor};

constexpr bool holdsPane(GalleryKind kind) {
    return kind == GalleryKind::Tree || kind == GalleryKind::Preview || kind == GalleryKind::Browser ||
           kind == GalleryKind::Editor;
}
constexpr PaneKind paneKindOf(GalleryKind kind) {
    switch (kind) {
    case GalleryKind::Tree: return PaneKind::Tree;
    case GalleryKind::Preview: return PaneKind::Viewer;
    case GalleryKind::Browser: return PaneKind::Browser;
    case GalleryKind::Editor: return PaneKind::Editor;
    default: return PaneKind::None;
    }
}

// The settings section of one part of a saved arrangement.
inline std::string childSection(const std::string& section, size_t index) {
    return section + "\\Gallery" + std::to_string(index);
}
