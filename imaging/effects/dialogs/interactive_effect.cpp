/*
 * Lets the user choose the values of an effect, if it has a dialog, and applies them to the full
 * picture.
 */
#include "imaging/effects/dialogs/interactive_effect.h"

#include "imaging/core/errors.h"
#include "imaging/effects/dialogs/effect_dialog.h"
#include "platform/classes/wait_cursor.h"

HIMAGE KBLBitmapEffect(HWND parent, HIMAGE image, int effect, int value, KblYield progress) {
    return kxlExported([&]() -> HIMAGE {
        // The lock ends with this condition, so it isn't held while the dialog is open.
        if (!ReadLock(image)) return 0;
        const auto chosen = BitmapEffect(effect);
        EffectValues values = defaultsOf(chosen);
        values.keepColors = value != 0;
        if (const EffectForm* form = formOf(chosen)) {
            EffectDialog dialog(*form, image, values, parent);
            if (dialog.DoModal() != IDOK) return 0;
            values = dialog.values;
        }
        const CWaitCursor wait;
        return applyBitmapEffect(image, chosen, values, progress).release();
    });
}
