// The parts of the gallery. Positions are those of the reference picture for the look, in pixels at 96 dpi.
#pragma once

#include <string_view>

#include "platform/windows/window.h"

// Creates a child window; `place` is scaled for the screen.
HWND add(HWND parent, std::string_view windowClass, std::string_view text, DWORD style, const RECT& place, int id = 0);
void addHeading(HWND parent, std::string_view text, int x, int y);
void addRemark(HWND parent, std::string_view text, int x, int y); // a grey text below a control

void addButtons(HWND window);
void addFields(HWND window);
void addBars(HWND window);  // tabs, progress bar, tool tip
void addLists(HWND window); // rows, list boxes, long texts
void addDrags(HWND window);
void startDrag(HWND source);
void addIcons(HWND window);
void addViews(HWND window);     // the second page: trees, lists, bars
void recolorIcons(HWND window); // to be called after a change of the theme

void showSheet(HWND owner, bool search); // `search`: the tabs contain check boxes
void showCommonDialog(HWND owner, int command);

// The class "LookSample" draws states that a control can't keep by itself, with the functions of the controls.
void registerSamples();

enum GalleryCommand : int {
    ShowQuestion = 100,
    ShowError,
    ShowMenu,
    ShowSearch,
    ShowThumbnails,
    OtherTheme,
    PictureMenu, // at the position in the reference picture
    ErrorRemark,
    DragSource,
    ShowPreferences, // this and the next ones are on the second page
    ShowSearchSheet,
    ShowOpenFile,
    ShowSaveFile,
    ShowFolder,
    ShowColor,
    ShowFont,
    FirstPicture = 1000, // the IDs of toolbar pictures
    LastPicture = 3100
};
HMODULE galleryResources();
