// Stores docked arrangements in the settings. The arrangement, its rows and their panes each have a section, nested in
// this order.
#pragma once

#include <functional>

#include "photo_browser/docking/dock_layout.h"

// savePane stores additional data of a pane in its section.
void SaveDockLayout(const DockLayout& layout, const std::string& section,
                    const std::function<void(const DockPane&, const std::string& section)>& savePane);

// Adds the saved rows to an empty layout. makePane returns a pane of that kind, or null to skip it. The panes get their
// saved sizes; call Relayout() to fit them to the window.
void LoadDockLayout(DockLayout& layout, const std::string& section,
                    const std::function<DockPane*(GalleryKind, const std::string& section)>& makePane);

// Data that all parts of an arrangement have: the main part, rows and panes.
void SaveGalleryPart(const std::string& section, GalleryKind kind, SIZE size);
// May return any number up to 64, since the settings can be damaged.
GalleryKind LoadGalleryKind(const std::string& section);
SIZE LoadGallerySize(const std::string& section);
int LoadGalleryCount(const std::string& section);
