// The program's own window messages.
#pragma once

#include "platform/base/types.h"

enum KpxMessage : UINT {
    MSG_UPDATE_STATUS_BAR = 0x464, // a browser to itself; further ones in the queue are dropped
    MSG_SELECTION_CHANGED = 0x465, // the same
    MSG_STRIP_FILE_CHOSEN = 0x52C, // a file was chosen in a thumbnail strip
    MSG_TAB_SWITCHED = 0x52D,      // the check box in a tab
    MSG_FRAME_ACTIVE = 0x52E,      // to all windows of a frame; wParam 1 = it became active, 0 = inactive
    MSG_SKIN_CHANGED = 0x52F,      // to all windows: read colours and pictures again
    MSG_TRAY_ICON = 0x530,         // from the icon of the screen capture
    // wParam: const RECT* of a caption button in window coordinates, lParam: the HDC that gets the ground for it
    MSG_PAINT_CAPTION_BACK = 0x531,
    MSG_CAPTION_MENU_DONE = 0x532,
    MSG_CONTEXT_CHANGED = 0x533,    // preferences have changed: CAppContext::GetChanges() tells which
    MSG_QUERY_MODAL_STATE = 0x534,  // wParam: ModalState** that the receiver sets to its own record
    MSG_OPEN_PATH = 0x535,          // wParam of these three: std::string* from another start of the program
    MSG_BROWSE_PATH = 0x536,        // the receiver frees it
    MSG_BROWSE_PATH_IN_NEW = 0x537, //
    MSG_FILE_READ = 0x538,          // an editor to itself
    MSG_LATER_START = 0x539,        // wParam: std::function<void()>* that the main frame runs and frees
    MSG_IMAGE_SCANNED = 0x651,      // lParam: HGLOBAL with a packed bitmap, the receiver frees it
    MSG_PREVIEW_LIST = 0x1743,      // a check mark or a preview of a preview list
};
