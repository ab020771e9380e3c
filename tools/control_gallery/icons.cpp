// The toolbar pictures and icons in the resources.
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/control_styles.h"
#include "platform/windows/controls/static_control.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/icon.h"
#include "platform/windows/resources.h"
#include "tools/control_gallery/specimens.h"

// Lays out one small static control for each icon found in a range of resource numbers, and uses
// the number as the control's ID. When the colours change, the same numbers lead back to the
// controls.
void addIcons(HWND window) {
    addHeading(window, "Icons", 24, 716);
    int count = 0;
    for (int number = FirstPicture; number < LastPicture; ++number) {
        HICON icon = LoadIcon(galleryResources(), UINT(number));
        if (!icon) continue;
        // Counts the icons placed, not the numbers tried, so gaps leave no holes. With 45 placed,
        // the next goes to column 1 of row 1: x = 52, y = 766.
        int x = 24 + count % 44 * 28, y = 740 + count / 44 * 26;
        SendMessage(add(window, "Static", "", SS_ICON, {x, y, x + 16, y + 16}, number), STM_SETICON, WPARAM(icon));
        ++count;
    }
}

// Setting an icon returns the one shown before, which is destroyed at once so that repeated theme
// changes don't pile up icons.
void recolorIcons(HWND window) {
    for (int number = FirstPicture; number < LastPicture; ++number)
        if (HWND picture = GetDlgItem(window, number))
            DestroyIcon(HICON(SendMessage(picture, STM_SETICON, WPARAM(LoadIcon(galleryResources(), UINT(number))))));
}
