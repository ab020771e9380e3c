// The palettes of a document, and the one that every new document starts with.
#include <fmt/format.h>

#include "drawing/document/document_data.h"
#include "drawing/services/node_calls.h"

namespace {
// Passes null through, so that GetPalette() can hand over the result of a node lookup without a
// check of its own.
CKWPalette* paletteOf(const CStdNode* node) { return node ? static_cast<CKWPalette*>(node->data()) : nullptr; }

// Ten basic colours, eleven greys, then twelve hues from light to dark.
constexpr uint32_t standardColors[] = {
    0x000000, 0xFFFFFF, 0xC0C0C0, 0x808080, 0x0000FF, 0x00FFFF, 0x00FF00, 0xFFFF00, 0xFF0000, 0xFF00FF, 0xEFEFEF,
    0xE1E1E1, 0xCFCFCF, 0xBEBEBE, 0xAFAFAF, 0x9D9D9D, 0x8A8A8A, 0x777777, 0x656565, 0x505050, 0x3C3C3C, 0xCECEFC,
    0xB1B1FA, 0x9494F9, 0x6D6DF7, 0x4B4BF5, 0x2929F3, 0x0C0CE8, 0x0A0AD0, 0x0909B3, 0x070791, 0x060679, 0xCEE0FC,
    0xB1CEFA, 0x94BCF9, 0x6DA4F7, 0x4B8FF5, 0x297AF3, 0x0C64E8, 0x0A59D0, 0x094DB3, 0x073E91, 0x063479, 0xCEF3FC,
    0xB1ECFA, 0x94E5F9, 0x6DDBF7, 0x4BD3F5, 0x29CBF3, 0x0CBCE8, 0x0AA8D0, 0x0991B3, 0x077591, 0x066279, 0xCEFCF3,
    0xB1FAEC, 0x94F9E5, 0x6DF7DB, 0x4BF5D3, 0x29F3CB, 0x0CE8BC, 0x0AD0A8, 0x09B391, 0x079175, 0x067962, 0xCEFCCE,
    0xB1FAB1, 0x94F994, 0x6DF76D, 0x4BF54B, 0x29F329, 0x0CE80C, 0x0AD00A, 0x09B309, 0x079107, 0x067906, 0xF3FCCE,
    0xECFAB1, 0xE5F994, 0xDBF76D, 0xD3F54B, 0xCBF329, 0xBCE80C, 0xA8D00A, 0x91B309, 0x759107, 0x627906, 0xFCF3CE,
    0xFAECB1, 0xF9E594, 0xF7DB6D, 0xF5D34B, 0xF3CB29, 0xE8BC0C, 0xD0A80A, 0xB39109, 0x917507, 0x796206, 0xFCE0CE,
    0xFACEB1, 0xF9BC94, 0xF7A46D, 0xF58F4B, 0xF37A29, 0xE8640C, 0xD0590A, 0xB34D09, 0x913E07, 0x793406, 0xFCCEE0,
    0xFAB1CE, 0xF994BC, 0xF76DA4, 0xF54B8F, 0xF3297A, 0xE80C64, 0xD00A59, 0xB3094D, 0x91073E, 0x790634, 0xFCCEF3,
    0xFAB1EC, 0xF994E5, 0xF76DDB, 0xF54BD3, 0xF329CB, 0xE80CBC, 0xD00AA8, 0xB30991, 0x910775, 0x790662, 0xF3CEFC,
    0xECB1FA, 0xE594F9, 0xDB6DF7, 0xD34BF5, 0xCB29F3, 0xBC0CE8, 0xA80AD0, 0x9109B3, 0x750791, 0x620679, 0xE0CEFC,
    0xCEB1FA, 0xBC94F9, 0xA46DF7, 0x8F4BF5, 0x7A29F3, 0x640CE8, 0x590AD0, 0x4D09B3, 0x3E0791, 0x340679,
};
} // namespace

void CKWDoc::InitDefaults() {
    // A document that already has a palette keeps what it has, so a second call adds nothing.
    if (palettes->GetCount() > 0) return;
    auto palette = Holder<CKWPalette>::take(new CKWPalette);
    palette->Create("Standard", ColorModel::rgb, true);
    for (const uint32_t rgb : standardColors) {
        const CColor color(rgb);
        palette->AddColor(&color);
    }
    // The holder gives up its reference here, and the palette belongs to the list from now on.
    InsertPalette(palette.release(), 0);
}

// A palette whose name is taken is renamed, not refused. If the list has "Standard" and
// "Standard1", another "Standard" becomes "Standard2".
int CKWDoc::InsertPalette(CKWPalette* palette, int position) {
    // Compares with the palettes in the list, so it has to run before the new one is inserted.
    // Otherwise the palette would find its own name there.
    auto isTaken = [&](const std::string& name) {
        for (CStdNode* node = palettes->GetFirst(); node; node = node->next())
            if (paletteOf(node)->GetName() == name) return true;
        return false;
    };
    std::string name = palette->GetName();
    // Each attempt appends the number to the palette's own name, which stays unchanged until
    // SetName(). So the numbers don't pile up as in "Standard12".
    for (int number = 1; isTaken(name); ++number)
        name = fmt::format("{}{}", palette->GetName(), number);
    if (name != palette->GetName()) { // SetName() rejects changes of palettes that aren't editable
        // The flag is lifted just for the renaming and then put back, so a read-only palette stays
        // read-only.
        const bool editable = palette->GetEditable();
        palette->SetEditable(true);
        palette->SetName(name);
        palette->SetEditable(editable);
    }
    // A negative position means that there is no node to insert before. Testing it first also
    // keeps it out of the unsigned cast.
    CStdNode* before = position < 0 ? nullptr : palettes->GetNode(uint32_t(position));
    KDBEAddBefore(palettes.get(), before, new CStdNode(palette));
    return 1;
}

int CKWDoc::DeletePalette(int index) {
    CKWPalette* palette = GetPalette(index);
    if (!palette) return 0;
    palette->SetColorsToDeleted();
    KDBEDelete(palettes.get(), palette);
    // The count is taken after the deletion, so it equals the active index if the last palette was
    // active. With three palettes and index 2 active, deleting any of them makes 1 active. If 1 is
    // active and is deleted, 1 stays and now means the palette that followed.
    const bool wasLast = activePalette == GetNumPalettes();
    if (activePalette > 0 && (index < activePalette || wasLast)) --activePalette;
    return 1;
}

// Takes over the colour in every case: if the palette or position is refused, the holder releases
// it on return. `after` = -1 inserts at the front, since the new index is `after` + 1.
int CKWDoc::AddColorToPalette(int index, int after, CColor* color) {
    auto owned = Holder<CColor>::take(color);
    CKWPalette* palette = GetPalette(index);
    if (!palette || after < -1) return 0;
    const uint32_t before = palette->GetCount();
    palette->InsertColor(uint32_t(after + 1), color);
    // A grown count is the sign that the palette has accepted the colour and now owns the
    // reference.
    if (palette->GetCount() > before) owned.release(); // else the palette has rejected the colour
    return palette->GetCount() > before;
}

int CKWDoc::DeleteColorFromPalette(int index, int color) {
    CKWPalette* palette = GetPalette(index);
    if (!palette || color < 0) return 0;
    // Has to come before the deletion, after which the same index would mean another colour.
    palette->SetColorToDelete(uint32_t(color));
    palette->DeleteColor(uint32_t(color));
    return 1;
}

CKWPalette* CKWDoc::GetPalette(int index) const {
    // The test comes before the cast, which would turn -1 into 4294967295.
    return index < 0 ? nullptr : paletteOf(palettes->GetNode(uint32_t(index)));
}
int CKWDoc::SetActivePalette(int index) {
    activePalette = index;
    return 1;
}
// A palette that isn't in this document gives 0 and leaves the active one as it was.
int CKWDoc::SetActivePalette(const CKWPalette* palette) {
    const CStdNode* node = palettes->FindNode(palette);
    return node ? SetActivePalette(int(palettes->GetAbsIndex(node))) : 0;
}
