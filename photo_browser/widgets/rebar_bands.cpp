/*
 * Carries the order, widths and line breaks of a rebar's bands to the settings and back. To store
 * them, Capture() is followed by Save(); to restore them, Load() by Apply(). Bands are recognized
 * by their ids, so the order in which the program inserted them doesn't matter.
 */
#include "photo_browser/widgets/rebar_bands.h"

#include "photo_browser/base/settings.h"
#include "platform/base/numbers.h"
#include "platform/graphics/scale.h"

namespace {
constexpr int mostBands = 50, largestWord = 65535;
// Apply() writes back just these parts, so a band keeps its child window and least size.
constexpr UINT keptParts = RBBIM_STYLE | RBBIM_SIZE | RBBIM_ID;

// For example, "cx" and 2 give "cx_2".
std::string numbered(const char* word, size_t index) { return word + ("_" + std::to_string(index)); }
} // namespace

bool CReBarBands::Load(const std::string& section) {
    bands.assign(size_t(SettingsReadInt(section, "BandCount", 0, 0, mostBands)), {});
    for (size_t i = 0; i < bands.size(); ++i)
        bands[i] = {UINT(SettingsReadInt(section, numbered("ID", i), 0, 0, largestWord)),
                    px(SettingsReadInt(section, numbered("cx", i), 0, 0, largestWord)),
                    SettingsReadDword(section, numbered("BreakLine", i), 0) != 0};
    return !bands.empty();
}

// At a scale of 1.5, a band of 300 pixels is stored with a width of 200.
void CReBarBands::Save(const std::string& section) const {
    SettingsWriteInt(section, "BandCount", int(bands.size()));
    for (size_t i = 0; i < bands.size(); ++i) {
        SettingsWriteInt(section, numbered("ID", i), int(bands[i].id));
        // Stored for 96 dpi, since the scale may be different at the next start.
        SettingsWriteInt(section, numbered("cx", i), roundHalfAway(bands[i].cx / screenScale()));
        SettingsWriteDword(section, numbered("BreakLine", i), bands[i].beginsLine);
    }
}

void CReBarBands::Capture(const CReBarCtrl& rebar) {
    bands.clear();
    for (int i = 0; i < rebar.GetBandCount(); ++i) {
        REBARBANDINFO band{.fMask = keptParts};
        rebar.GetBandInfo(i, band);
        bands.push_back({band.wID, band.cx, (band.fStyle & RBBS_BREAK) != 0});
    }
}

void CReBarBands::Apply(CReBarCtrl& rebar) const {
    for (int i = 0; i < int(bands.size()); ++i) {
        const Band& stored = bands[size_t(i)];
        // Goes from the front, so the places before i are final. If the bar has the ids 1, 2, 3
        // and 3, 1, 2 is stored, the first step already gives the stored order. Bands that aren't
        // stored end up behind the others.
        rebar.MoveBand(rebar.IDToIndex(stored.id), i);
        REBARBANDINFO band{.fMask = keptParts};
        // The rebar has fewer bands than were stored.
        if (!rebar.GetBandInfo(i, band)) return;
        band.cx = stored.cx;
        // Changes only the line break; the band's other style bits must survive.
        band.fStyle = (band.fStyle & ~UINT(RBBS_BREAK)) | (stored.beginsLine ? UINT(RBBS_BREAK) : 0);
        rebar.SetBandInfo(i, band);
    }
}
