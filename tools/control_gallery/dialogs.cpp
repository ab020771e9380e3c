// Property sheets and common dialogs.
#include <string>

#include "Gallery_dialogs_ids.h"
#include "platform/classes/color_dialog.h"
#include "platform/classes/file_dialog.h"
#include "platform/classes/font_dialog.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/tab_control.h"
#include "platform/windows/dialogs/property_sheet.h"
#include "platform/windows/image_list.h"
#include "platform/windows/style.h"
#include "tools/control_gallery/specimens.h"

namespace {
// Shows two property sheets and the common dialogs. A sheet is assembled as a list of pages, some
// made from dialog templates and some with only a title, which all share this procedure. It is
// created first, so that the tabs can be given pictures, then run until the user closes it, and
// destroyed at the end. The common dialogs are picked by command, and what the user chooses in
// them is dropped.
intptr_t page(HWND, UINT message, WPARAM, LPARAM) { return message == WM_INITDIALOG; }

// Converts a dialog template to a page of a property sheet, without its buttons.
PROPSHEETPAGE pageFrom(UINT id, std::string title) {
    PROPSHEETPAGE made;
    // If the template can't be loaded, the page stays empty but still gets its title, so the page
    // numbers in the sheet don't shift.
    if (auto description = LoadDialogTemplate(galleryResources(), id)) made.description = std::move(*description);
    std::erase_if(made.description.children,
                  [](const DialogElement& element) { return element.kind == DialogElement::Buttons; });
    // The size of the template included the buttons just removed, so it isn't carried over.
    made.description.width = made.description.height = 0;
    made.description.title = std::move(title);
    made.hInstance = galleryResources();
    made.pfnDlgProc = page;
    return made;
}

PROPSHEETPAGE emptyPage(std::string title) {
    PROPSHEETPAGE made;
    made.description.title = std::move(title);
    made.pfnDlgProc = page;
    return made;
}

// Made at the first call and kept for every later sheet, so closing a sheet must not destroy it.
// Image 0 is the empty box and image 1 the checked one. The size follows the screen scale at that
// first call.
HIMAGELIST checkImages() {
    static HIMAGELIST images = [] {
        int size = px(13);
        HIMAGELIST made = ImageList_Create(size, size, ILC_COLOR24 | ILC_MASK, 3, 0);
        for (MarkState mark : {MarkState::Off, MarkState::On}) {
            HBITMAP picture = bitmapFromPixels(createPixels({size, size, 32, true}));
            HDC dc = CreateCompatibleDC(nullptr);
            HBITMAP old = SelectObject(dc, picture);
            // The list stores 24-bit colours without transparency, so the mark is drawn on the
            // face colour to give its edges the right background.
            FillSolidRect(dc, {0, 0, size, size}, themeColor(Color::Face));
            Style::checkMark(dc, 0, 0, mark, {});
            // The picture has to leave the context before the image list reads it and before it is
            // deleted.
            SelectObject(dc, old);
            DeleteDC(dc);
            ImageList_AddMasked(made, picture, CLR_INVALID);
            // The image list has made its own copy.
            DeleteObject(picture);
        }
        return made;
    }();
    return images;
}
} // namespace

void showSheet(HWND owner, bool search) {
    PROPSHEETHEADER header;
    header.hwndParent = owner;
    header.pszCaption = search ? "Search" : "Preferences";
    if (search) {
        // Leaves out the Apply button.
        header.dwFlags = PSH_NOAPPLYNOW;
        header.pages = {emptyPage("Name and folder"), pageFrom(Gallery_ids::SearchDialog, "Date and size"),
                        emptyPage("Picture texts")};
        // Pages count from 0, so this opens "Date and size", the page with real content. In the
        // other sheet, 2 opens "Thumbnails".
        header.nStartPage = 1;
    } else {
        header.pages = {
            emptyPage("General"), emptyPage("Formats"), pageFrom(Gallery_ids::ThumbnailsDialog, "Thumbnails"),
            emptyPage("Editor"),  emptyPage("Folders"), emptyPage("File types")};
        header.nStartPage = 2;
    }
    HWND sheet = CreatePropertySheet(header);
    HWND tabs = HWND(SendMessage(sheet, PSM_GETTABCONTROL));
    if (search) {
        SendMessage(tabs, TCM_SETIMAGELIST, 0, LPARAM(checkImages()));
        SendMessage(tabs, TCM_SETPADDING, 0, MAKELPARAM(px(6), px(4)));
        for (int i = 0; i < 3; ++i) {
            TCITEM item;
            // Only the image is set, so the tabs keep their titles.
            item.mask = TCIF_IMAGE;
            // The comparison serves as the image number: tabs 0 and 1 get 1, the checked box, and
            // tab 2 gets 0.
            item.iImage = i < 2;
            SendMessage(tabs, TCM_SETITEM, WPARAM(i), LPARAM(&item));
        }
    }
    RunPropertySheet(sheet);
    DestroyWindow(sheet);
}

void showCommonDialog(HWND owner, int command) {
    using Purpose = CFileDialog::Purpose;
    if (command == ShowColor) {
        CColorDialog(RGB(47, 116, 170), owner).DoModal();
    } else if (command == ShowFont) {
        // The font dialog starts with the font and text colour of the interface itself.
        LOGFONT font;
        GetFontInfo(GetInterfaceFont(), &font);
        CFontDialog(font, themeColor(Color::WindowText), owner).DoModal();
    } else {
        // Whatever is neither opening nor saving chooses a folder, so callers must pass only the
        // commands handled here.
        CFileDialog dialog(command == ShowOpenFile   ? Purpose::Open
                           : command == ShowSaveFile ? Purpose::Save
                                                     : Purpose::Folder,
                           owner);
        // Names and patterns alternate between bars, a semicolon separates patterns, and two bars
        // end the list.
        dialog.filter = "Pictures|*.jpg;*.png|All files|*.*||";
        dialog.DoModal();
    }
}
