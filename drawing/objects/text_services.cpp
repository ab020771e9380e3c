/*
 * Chooses installed fonts for the names in drawings, gathers names of missing ones and finds the
 * code page for typed characters. Between the begin and end calls noteMissingFont() fills a set of
 * the current thread, which the outermost end call empties and may show. logFontOf() replaces a
 * missing name by the most similar installed one, which is searched once per name and then shared
 * by all threads. Documents can also be asked directly through missingFontsText(), which doesn't
 * need the set.
 */
#include "drawing/objects/text_services.h"

#include <algorithm>
#include <fmt/ranges.h>
#include <map>
#include <mutex>
#include <set>
#include <utility>
#include <vector>

#include "KVect5Res_objects_ids.h"
#include "KVect5Res_services_ids.h"
#include "common/drawing/document.h"
#include "drawing/document/style.h"
#include "drawing/objects/pen_pack.h"
#include "drawing/objects/style_data.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/global_ui.h"
#include "drawing/services/host.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/text_similarity.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/base/thread.h"
#include "platform/graphics/gdi.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/host.h"

namespace {
// One for each thread, since several drawings may be read at the same time.
struct Substitution {
    // Depth of begin calls that haven't been ended; names are noted just while it is above 0.
    int nesting = 0;
    std::set<std::string> missing;
};
thread_local Substitution substitution;

const std::vector<std::string>& installedFaces() {
    // Made at the first call and not freed, so references to the names stay valid. Fonts that are
    // installed later aren't in it.
    static const auto* names = [] {
        auto* found = new std::vector<std::string>;
        const HDC dc = CreateCompatibleDC(nullptr);
        EnumFontFamilies(dc, {}, [&](const FontFamily& family) {
            found->push_back(family.font.lfFaceName);
            return true;
        });
        DeleteDC(dc);
        return found;
    }();
    return *names;
}

// Less similar names have only a few letters in common. In this case the system's own replacement is better.
constexpr double leastSimilar = 0.5;
constexpr size_t longestName = 200; // damaged files may contain very long names, which are slow to compare

// A face must exceed 0.5 to be taken, and of equally similar ones the first wins. If none does,
// the name comes back unchanged, and the system chooses.
std::string mostSimilarFace(const std::string& name) {
    double best = leastSimilar;
    const std::string* found = &name;
    for (const std::string& face : installedFaces()) {
        const double similarity = StringSimilarity(lowerText(name), lowerText(face));
        if (similarity <= best) continue;
        best = similarity;
        found = &face;
    }
    return *found;
}

// The lock is held during the search, too, so that two threads don't compare the same name with
// all faces. Names without a similar face are remembered as well.
std::string replacementFor(const std::string& name) {
    static std::mutex lock;
    static auto* known = new std::map<std::string, std::string>;
    const std::lock_guard guard(lock);
    const auto [entry, isNew] = known->try_emplace(name);
    if (isNew) entry->second = mostSimilarFace(name);
    return entry->second;
}

// The code page of the character set that the active document uses for texts; 0 if there is none.
uint32_t documentCodePage() {
    constexpr int characterSet = 52;
    Holder<IVnxDocument> document;
    Holder<IVnxUIManager> ui;
    if (KmfGetActiveDocument2(document.outVoid(), IVnxDocument::iid) != S_OK || !document) return 0;
    int state = -1, value = 0;
    // State and value come from the user interface of the active document. If a step fails, the
    // result is 0, and the caller takes another code page.
    if (FAILED(document->GetUIManager(ui.out())) || !ui || FAILED(ui->FindState(&UIStates::document, &state)) ||
        FAILED(ui->GetItemValue(state, characterSet, &value)))
        return 0;
    return codePageOfCharset(BYTE(value));
}

std::string textAbout(const std::set<std::string>& missing) {
    if (missing.empty()) return "";
    return fmt::format("{} {}", libraryText(KVect5Res_ids::FontsAreMissing), fmt::join(missing, ", "));
}
} // namespace

void KmfBeginFontSubstitution() { ++substitution.nesting; }

void KmfEndFontSubstitution() {
    exported([] {
        // From depth 2 to 1 nothing happens; from 1 to 0 the names are reported. An end without a
        // begin is ignored.
        if (substitution.nesting == 0 || --substitution.nesting > 0) return;
        // Emptied before the conditions below, so that names of this import don't turn up in the
        // next message, even if none is shown now.
        const std::set<std::string> missing = std::exchange(substitution.missing, {});
        if (missing.empty() || !hasHost() || !isMainThread()) return;
        MessageBox(windowInFront(), textAbout(missing), libraryText(KVect5Res_ids::DrawingCaption), MB_ICONINFORMATION);
    });
}

std::string missingFontsText(IVnxDocument& document) {
    Holder<IVnxStyleList> styles;
    if (FAILED(document.GetStyleTable(styles.out()))) return "";
    std::set<std::string> missing;
    int32_t position = 0, id = 0;
    // Locked for the whole loop, since `position` is a place in the table that NextStyle() moves
    // on.
    styles->Lock();
    while (styles->NextStyle(CLSID_VnxFontStyle, &position, &id) == S_OK) {
        if (id < IVnxStyleList::builtInCount) continue; // every document has it, also if no text uses it
        const auto style = styleOf(styles.get(), id);
        const auto* font = dataOf<tagVNXFONTSTYLEDATA>(style);
        if (font && font->face[0] && !isInstalledFont(font->face)) missing.insert(font->face);
    }
    styles->Unlock();
    return textAbout(missing);
}

// Case doesn't count: "ARIAL" is installed if "Arial" is.
bool isInstalledFont(const std::string& name) {
    return std::ranges::any_of(installedFaces(), [&](const std::string& face) { return equalNoCase(face, name); });
}

LOGFONT logFontOf(const std::string& face, uint32_t flags, uint32_t charSet, double em) {
    LOGFONT font;
    // A negative height means the em, not the whole cell. It is at least 1, because 0 would select
    // a default height: 12.4 gives -12, and 0.3 gives -1.
    font.lfHeight = -std::max(roundHalfAway(em), 1);
    font.lfWeight = flags & tagVNXFONTSTYLEDATA::bold ? 700 : 400;
    font.lfItalic = flags & tagVNXFONTSTYLEDATA::italic;
    font.lfUnderline = flags & tagVNXFONTSTYLEDATA::underline;
    font.lfStrikeOut = flags & tagVNXFONTSTYLEDATA::strikeOut;
    font.lfCharSet = BYTE(charSet);
    // Empty and very long names skip the search and go to the system as they are.
    const bool isName = !face.empty() && face.size() <= longestName;
    font.lfFaceName = isName && !isInstalledFont(face) ? replacementFor(face) : face;
    return font;
}

void noteMissingFont(const std::string& name) {
    // Outside an import the name is dropped. A set holds each name once, however many texts use
    // it.
    if (substitution.nesting > 0) substitution.missing.insert(name);
}

uint32_t KmfGetCurrentUnicodeMappingACP() {
    constexpr int mapping = 49, byDocument = 1;
    // The document is asked only if the user chose this; 0 then leads to the old code page.
    const uint32_t codePage = KmfGetDialogData(mapping) == byDocument ? exported(documentCodePage) : 0;
    return codePage ? codePage : oldTextCodePage(); // keyboards don't have their own code page on this system
}
