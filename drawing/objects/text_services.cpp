#include "drawing/objects/text_services.h"

#include <algorithm>
#include <mutex>
#include <set>

#include "KVect5Res_objects_ids.h"
#include "KVect5Res_services_ids.h"
#include "common/drawing/document.h"
#include "drawing/objects/style_data.h"
#include "drawing/services/global_ui.h"
#include "drawing/services/host.h"
#include "drawing/services/open_documents.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/base/thread.h"
#include "platform/graphics/gdi.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/host.h"

namespace {
struct Substitution {
    std::mutex lock;
    int nesting = 0;
    std::set<std::string> missing;
};
Substitution& substitution() {
    static auto* state = new Substitution;
    return *state;
}

// Of what the active document shows as its texts' character set; 0 without one.
uint32_t documentCodePage() {
    constexpr int characterSet = 52;
    Holder<IVnxDocument> document;
    Holder<IVnxUIManager> ui;
    if (KmfGetActiveDocument2(document.outVoid(), IVnxDocument::iid) != S_OK || !document) return 0;
    int state = -1, value = 0;
    if (FAILED(document->GetUIManager(ui.out())) || !ui || FAILED(ui->FindState(&UIStates::document, &state)) ||
        FAILED(ui->GetItemValue(state, characterSet, &value)))
        return 0;
    return codePageOfCharset(BYTE(value));
}
} // namespace

void KmfBeginFontSubstitution() {
    const std::lock_guard guard(substitution().lock);
    ++substitution().nesting;
}

void KmfEndFontSubstitution() {
    exported([] {
        std::set<std::string> missing;
        {
            const std::lock_guard guard(substitution().lock);
            if (substitution().nesting == 0 || --substitution().nesting > 0) return;
            missing.swap(substitution().missing);
        }
        if (missing.empty() || !hasHost() || !isMainThread()) return;
        std::string text = libraryText(KVect5Res_ids::FontsAreMissing);
        for (const std::string& name : missing)
            text += "\n" + name;
        MessageBox(KmfGetMainframeHwndExt(), text, libraryText(KVect5Res_ids::DrawingCaption), MB_ICONINFORMATION);
    });
}

bool isInstalledFont(const std::string& name) {
    bool found = false;
    const HDC dc = CreateCompatibleDC(nullptr);
    EnumFontFamilies(dc, name, [&](const FontFamily&) {
        found = true;
        return false;
    });
    DeleteDC(dc);
    return found;
}

LOGFONT logFontOf(const std::string& face, uint32_t flags, uint32_t charSet, double em) {
    LOGFONT font;
    font.lfHeight = -std::max(roundHalfAway(em), 1);
    font.lfWeight = flags & tagVNXFONTSTYLEDATA::bold ? 700 : 400;
    font.lfItalic = flags & tagVNXFONTSTYLEDATA::italic;
    font.lfUnderline = flags & tagVNXFONTSTYLEDATA::underline;
    font.lfStrikeOut = flags & tagVNXFONTSTYLEDATA::strikeOut;
    font.lfCharSet = BYTE(charSet);
    font.lfFaceName = face;
    return font;
}

void noteMissingFont(const std::string& name) {
    const std::lock_guard guard(substitution().lock);
    if (substitution().nesting > 0) substitution().missing.insert(name);
}

uint32_t KmfGetCurrentUnicodeMappingACP() {
    constexpr int mapping = 49, byDocument = 1;
    const uint32_t codePage = KmfGetDialogData(mapping) == byDocument ? exported(documentCodePage) : 0;
    return codePage ? codePage : oldTextCodePage(); // a keyboard has none of its own here
}
