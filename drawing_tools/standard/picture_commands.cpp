/*
 * Gives the selected picture a new bitmap style made from a changed copy of its image. Both
 * commands differ only in the function that they pass to changePicture(), which fetches the image,
 * calls the function and applies its result. Whatever can be cancelled or fail early comes before
 * the undo step is opened, so leaving early records none.
 */
#include "drawing_tools/standard/picture_commands.h"

#include "KVect5Res_standard_ids.h"
#include "common/drawing/objects.h"
#include "common/drawing/selection.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/style.h"
#include "drawing/document/undo.h"
#include "drawing/objects/style_transport.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/dialog_settings.h"
#include "drawing_tools/base/selection_change.h"
#include "drawing_tools/base/shape_import.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/standard/command_set.h"
#include "imaging/effects/dialogs/interactive_effect.h"
#include "imaging/effects/picture_tools.h"

namespace {
namespace ids = KVect5Res_ids;

// Requires a single entry that is a bitmap. A picture inside a selected group doesn't count,
// because the group adds entries of its own.
Holder<IVnxDrawObject> selectedPicture(IVnxDocument& document) {
    Holder<IVnxSelection> selection;
    Holder<IUnknown> object;
    const tagSELECTIONINFO* info = nullptr;
    if (FAILED(document.GetSelection(selection.out())) || selection->GetInfo(&info) != S_OK || info->entries != 1 ||
        info->ofKind[ObjectKind::bitmap] != 1)
        return {};
    selection->GetObjectAt(selection->GetFirstPosition(), object.out());
    return Holder<IVnxDrawObject>::query(object.get());
}

// The image belongs to the returned object. It is empty if the picture has no bitmap style or the
// style gives no image.
OwnedImage imageOf(IVnxDocument& document, IVnxDrawObject& picture) {
    Holder<IVnxStyleList> styles;
    HIMAGE image = 0;
    document.GetStyleTable(styles.out());
    const auto style = styleOf(styles.get(), picture.GetStyle(bitmapRole));
    return OwnedImage(style && style->GetImage(&image) == S_OK ? image : HIMAGE(0));
}
} // namespace

void changePicture(IVnxDocument& document, uint32_t stepName, const ImageChange& change) {
    const auto picture = selectedPicture(document);
    const OwnedImage image = picture ? imageOf(document, *picture) : OwnedImage();
    if (!image) return;
    const OwnedImage changed = change(image.get());
    // A result with the same content counts as no change, so agreeing to a dialog without changing
    // anything leaves no undo step.
    if (!changed || KBLCompareImages(image.get(), changed.get())) return;
    // The selection may have changed while a dialog was open.
    if (selectedPicture(document).get() != picture.get()) return;

    const ShapeImport import(document);
    // Stays noStyle if the image couldn't be turned into a style, and then the picture is left as
    // it is.
    int32_t style = IVnxStyleList::noStyle;
    styleTransportBitmap(&style, import.file(), import.target(), 0, changed.get());
    if (style == IVnxStyleList::noStyle) return;
    const UndoStep step(&document, stepName);
    changeSelected(document, Redraw::selected, [&] { return picture->SetStyle(bitmapRole, style); });
}

void applyEffect(IVnxDocument& document, int command) {
    constexpr int effects[] = {10, 12, 13, 20, 21, 22, 23, 24, 1, 0, 2}; // the effect numbers of KBLBitmapEffect()
    // The table is indexed by the distance from firstEffect: firstEffect + 3 gives effect 20. The
    // index isn't checked here. carryOut() tests the range before it calls.
    const int effect = effects[command - ObjectCommands::firstEffect];
    changePicture(document, ids::ApplyEffect, [effect](HIMAGE image) {
        return OwnedImage(KBLBitmapEffect(KmfGetMainframeHwndExt(), image, effect, 0, nullptr));
    });
}

void adjustPicture(IVnxDocument& document) {
    const CommandSet dialogs(Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(false)), UIStates::dialogs);
    constexpr int accepted = 1;
    changePicture(document, ids::AdjustPicture, [&](HIMAGE image) {
        // The order matters: the picture has to be there before the next line runs the dialog, and
        // only then is the answer read. Unless it is 1, no adjusted picture is fetched, and the
        // empty image makes changePicture() stop.
        dialogs.putSilently(pictureToAdjust, image);
        dialogs.putSilently(runAdjustPicture, 0);
        return OwnedImage(HIMAGE(dialogs.data(runAdjustPicture) == accepted ? dialogs.data(adjustedPicture) : 0));
    });
}
