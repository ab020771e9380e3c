// A docked arrangement in the settings: a section for the whole, with one for each row and pane below it.
#pragma once

#include <functional>

#include "photo_browser/docking/dock_layout.h"

// savePane adds what a pane itself keeps.
void SaveDockLayout(const DockLayout& layout, const std::string& section,
                    const std::function<void(const DockPane&, const std::string& section)>& savePane);

// Adds what was saved to an empty layout. makePane gives the pane of that kind, or null to leave it out. The sizes are
// the saved ones: Relayout() makes them fit the window.
void LoadDockLayout(DockLayout& layout, const std::string& section,
                    const std::function<DockPane*(GalleryKind, const std::string& section)>& makePane);

// What every part of an arrangement has.
void SaveGalleryPart(const std::string& section, GalleryKind kind, SIZE size);
GalleryKind LoadGalleryKind(const std::string& section); // any number up to 64
SIZE LoadGallerySize(const std::string& section);
int LoadGalleryCount(const std::string& section);
