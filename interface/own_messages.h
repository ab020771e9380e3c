// The window messages of the photo browser.
#pragma once

#include "platform/base/types.h"

enum KpxMessage : UINT {
    MSG_UPDATE_STATUS_BAR = 0x464, // from a browser window to itself; posted only if none is waiting
    MSG_SELECTION_CHANGED = 0x465, // the same
    MSG_ASK_NAME_AGAIN = 0x466,    // from a browser window to itself; wParam: the KpxItem whose new name was refused
    MSG_FOLDER_READ = 0x467,       // the same, when a requested reading has ended; wParam: the KpxFolder
    MSG_STRIP_FILE_CHOSEN = 0x52C, // a file was selected in a strip of thumbnails
    MSG_TAB_SWITCHED = 0x52D,      // to a page: the check box in its tab was switched on (wParam 1) or off (0)
    MSG_FRAME_ACTIVE = 0x52E,      // to all windows of a frame; wParam: 1 = the frame became active, 0 = inactive
    MSG_SKIN_CHANGED = 0x52F,      // to all windows: load colours and pictures again
    MSG_TRAY_ICON = 0x530,         // from the tray icon of the screen capture
    // wParam: const RECT* of a caption button in window coordinates, lParam: the HDC into which its background is to be
    // drawn
    MSG_PAINT_CAPTION_BACK = 0x531,
    MSG_CAPTION_MENU_DONE = 0x532,
    MSG_CONTEXT_CHANGED = 0x533,   // preferences have changed; CAppContext::GetChanges() returns which
    MSG_QUERY_MODAL_STATE = 0x534, // wParam: ModalState**, which the receiver sets to its own state
    // wParam of the three messages from here on: std::string* from another instance of the program. The receiver must
    // free it.
    MSG_OPEN_PATH = 0x535,
    MSG_BROWSE_PATH = 0x536,
    MSG_BROWSE_PATH_IN_NEW = 0x537,
    MSG_FILE_READ = 0x538,     // an editor to itself
    MSG_LATER_START = 0x539,   // wParam: std::function<void()>* that the main frame runs and frees
    MSG_IMAGE_SCANNED = 0x651, // lParam: HGLOBAL with a packed bitmap, the receiver frees it
    MSG_PREVIEW_LIST = 0x1743, // a check mark or a preview of a preview list
};
