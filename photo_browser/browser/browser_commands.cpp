#include "photo_browser/browser/browser_commands.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_command_bars_ids.h"
#include "browser_core/folders.h"
#include "photo_browser/browser/browser_wnd.h"

using namespace KPX5Res_ids;

std::vector<Shortcut> BrowserShortcuts() {
    constexpr int ctrl = ControlKey, shift = ShiftKey, alt = AltKey;
    return {
        {SelectAll, 'A', ctrl},
        {EndSearchOrSelectNone, VK_ESCAPE},
        {InvertSelection, 'I', ctrl},
        {InvertSelection, VK_MULTIPLY},
        {SelectByName, VK_DIVIDE},
        {AddByName, VK_ADD},
        {RemoveByName, VK_SUBTRACT},
        {CopyItems, VK_INSERT, ctrl},
        {CopyItems, 'C', ctrl},
        {CutItems, 'X', ctrl},
        {PasteItems, VK_INSERT, shift},
        {PasteItems, 'V', ctrl},
        {CopyPictureItself, 'C', ctrl | shift},
        {CopyToFolder, 'C', alt},
        {MoveToFolder, 'M', alt},
        {DeleteItems, VK_DELETE},
        {DeleteForGood, VK_DELETE, shift},
        {RenameItem, VK_F2},
        {ShowSlides, VK_F3},
        {MakeFolder, VK_F6},
        {MakeAlbum, VK_F7},
        {OpenItem, VK_RETURN},
        {OpenItemElsewhere, VK_RETURN, ctrl},
        {ShowProperties, VK_RETURN, alt},
        {EditDescription, VK_RETURN, alt | shift},
        {SearchFiles, 'F', ctrl},
        {ChangeFormat, 'F', ctrl | shift},
        {PlayAudioNote, 'P', ctrl | shift},
        {StopAudioNote, 'S', ctrl | shift},
        {ConvertPictures, 'Q', ctrl},
        {RenameAndMove, 'Q', ctrl | shift},
        {AssignTexts, 'K', ctrl},
        {PrintPictures, 'P', ctrl},
        {RotateLeft, 'L', ctrl},
        {RotateRight, 'R', ctrl},
        {RotateFreely, 'R', ctrl | shift},
        {EditInMode3, 'W', ctrl},
        {CropPictures, 'W', ctrl | shift},
        {ResizePictures, 'E', ctrl},
        {AddText, 'T', ctrl},
        {AddPicture, 'T', ctrl | shift},
        {AddBorder, 'B', ctrl | shift},
        {AdjustColours, '1', ctrl},
        {AdjustTemperature, '2', ctrl},
        {AdjustExposure, '3', ctrl},
        {ImprovePictures, '4', ctrl},
        {MakeGrey, '5', ctrl},
        {SharpenPictures, '6', ctrl},
        {AddVignette, '7', ctrl},
        {EditInMode4, '8', ctrl},
        {EditInMode5, '9', ctrl},
        {EditInMode6, '0', ctrl},
        {KPX5Res_ids::GoUp, VK_BACK},
    };
}

int ListModeOf(UINT command) {
    switch (command) {
    case ShowIcons: return IconMode;
    case ShowSmallIcons: return SmallIconMode;
    case ShowList: return PlainListMode;
    case ShowDetails: return ReportMode;
    default: return ThumbnailMode;
    }
}

int SortKeyOf(UINT command) {
    switch (command) {
    case SortByName: return KpxSortName;
    case SortBySize: return KpxSortSize;
    case SortByExtension: return KpxSortExtension;
    case SortByType: return KpxSortType;
    case SortByChange: return KpxSortWritten;
    case SortByHand: return KpxSortUser;
    case SortNaturally: return KpxSortNatural;
    default: return 0;
    }
}

int NextSortKeyAfter(int order) {
    if (order == 0) return 0;
    constexpr std::array cycle{KpxSortName, KpxSortNatural, KpxSortSize, KpxSortExtension,
                               KpxSortType, KpxSortWritten, KpxSortUser};
    const auto now = std::ranges::find(cycle, std::abs(order));
    const int next = now == cycle.end() || now + 1 == cycle.end() ? cycle.front() : now[1];
    return order < 0 ? -next : next;
}
