// The parts of the gallery. Places are those of the picture that the look is compared with, in pixels at 96 dpi.
#pragma once

#include <string_view>

#include "platform/windows/window.h"

// Adds a child; the place is scaled.
HWND add(HWND parent, std::string_view windowClass, std::string_view text, DWORD style, const RECT& place, int id = 0);
void addHeading(HWND parent, std::string_view text, int x, int y);
void addRemark(HWND parent, std::string_view text, int x, int y); // quiet, under a specimen

void addButtons(HWND window);
void addFields(HWND window);
void addBars(HWND window);  // tabs, progress, tool tip
void addLists(HWND window); // rows, list boxes, long texts
void addDrags(HWND window);
void startDrag(HWND source);
void addIcons(HWND window);
void addViews(HWND window);     // the second page: trees, lists, bars
void recolorIcons(HWND window); // after a change of the theme

void showSheet(HWND owner, bool search); // search: with check boxes in the tabs
void showCommonDialog(HWND owner, int command);

void registerSamples(); // "LookSample": a state that no control can hold by itself, drawn with the look's elements

enum GalleryCommand : int {
    ShowQuestion = 100,
    ShowError,
    ShowMenu,
    ShowSearch,
    ShowThumbnails,
    OtherTheme,
    PictureMenu, // where the picture shows it
    ErrorRemark,
    DragSource,
    ShowPreferences, // of the second page
    ShowSearchSheet,
    ShowOpenFile,
    ShowSaveFile,
    ShowFolder,
    ShowColor,
    ShowFont,
    FirstPicture = 1000, // the numbers of toolbar pictures
    LastPicture = 3100
};
HMODULE galleryResources();
