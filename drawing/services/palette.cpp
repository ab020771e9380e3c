/*
 * Holds the colours of a palette in an indexed node list, and loads and saves them. A table maps
 * the id of each living palette to its address: the constructor adds it, the destructor removes
 * it, and withId turns an id into a held reference. The editing functions ask refuses() first;
 * loading uses Create and append, which don't, so it also works on a locked palette and adds to
 * the colours already there. The selected palette and the list of palettes come from the active
 * document.
 */
#include "drawing/services/palette.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <mutex>
#include <unordered_map>

#include "KVect5Res_services_ids.h"
#include "drawing/services/host.h"
#include "drawing/services/node_calls.h"
#include "drawing/services/open_documents.h"
#include "platform/base/file.h"
#include "platform/base/ini_file.h"
#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/text.h"

using namespace KVect5Res_ids;

namespace {
// Limits loading from files; adding colours one at a time isn't limited.
constexpr int mostColors = 65536;

struct LivingPalettes {
    std::mutex lock;
    std::unordered_map<uint32_t, CKWPalette*> byId;
};
LivingPalettes& living() {
    static auto* palettes = new LivingPalettes;
    return *palettes;
}

uint32_t newId() {
    // Atomic, as an id is drawn before the lock on the table is taken; the first is 1.
    static std::atomic<uint32_t> last = 0;
    return ++last;
}

// Formats a value for a line of the file. Quotes are added if there are blanks or quotes at its ends, as these would be
// removed by reading.
std::string valueOf(std::string text) {
    std::ranges::replace_if(
        text, [](char c) { return c == '\n' || c == '\r'; }, ' ');
    // Line breaks have become blanks by now, so one at the end counts too: a name "Sky" with a
    // line break behind it is written with a blank and in quotes.
    const bool plain = trimText(text, " \t\"'").size() == text.size();
    return plain ? text : '"' + text + '"';
}
// Converts to UTF-8. Files of other programs may have an old code page or a byte order mark.
std::string textOf(const std::string& bytes) {
    constexpr std::string_view utf8Mark = "\xEF\xBB\xBF", utf16Mark = "\xFF\xFE";
    if (bytes.starts_with(utf8Mark)) return bytes.substr(utf8Mark.size());
    if (!bytes.starts_with(utf16Mark)) return isUtf8(bytes) ? bytes : toUtf8(bytes);
    // The mark takes two bytes: 10 bytes give 10 / 2 - 1 = 4 units, and an odd last byte is
    // dropped.
    std::u16string text(bytes.size() / 2 - 1, 0);
    std::memcpy(text.data(), bytes.data() + utf16Mark.size(), text.size() * 2);
    return fromUtf16(text);
}
} // namespace

CKWPalette::CKWPalette()
    : number(newId())
    , entries(Holder<CStdServer>::take(KDBECreateServer(true))) {
    std::lock_guard guard(living().lock);
    living().byId[number] = this;
}

CKWPalette::~CKWPalette() {
    // withId may be using this palette on another thread; waiting here for the lock keeps the
    // object whole until it is done.
    std::lock_guard guard(living().lock);
    living().byId.erase(number);
}

Holder<CKWPalette> CKWPalette::withId(uint32_t number) {
    std::lock_guard guard(living().lock);
    const auto found = living().byId.find(number);
    // A palette whose last reference has gone stays in the table until its destructor gets the
    // lock. tryAddRef refuses it, so it can't be revived.
    if (found == living().byId.end() || !found->second->tryAddRef()) return {};
    return Holder<CKWPalette>::take(found->second);
}

bool CKWPalette::refuses() const {
    if (!editable) KmfMessageBox(PaletteIsLocked, 0, 0);
    return !editable;
}

void CKWPalette::Create(const std::string& newName, uint8_t newModel, bool isEditable) {
    name = newName;
    model = newModel;
    editable = isEditable;
}
void CKWPalette::SetName(const std::string& newName) {
    if (!refuses()) name = newName;
}

CColor* CKWPalette::GetColor(uint32_t index) { return static_cast<CColor*>(KDBEGetData(entries->GetNode(index))); }
void CKWPalette::SetColor(uint32_t index, const CColor* color) {
    if (refuses()) return;
    CColor* entry = GetColor(index);
    if (!entry || !color) return;
    *entry = *color;
    // Comes after the assignment, so that the entry ends up in the palette's model whatever model
    // `color` has.
    entry->SetType(model);
}
void CKWPalette::AddColor(const CColor* color) {
    if (refuses() || !color) return;
    auto* copy = new CColor(*color);
    copy->SetType(model);
    append(copy);
}
void CKWPalette::InsertColor(uint32_t index, CColor* color) {
    if (refuses() || !color) return;
    // The node takes `color` itself, not a copy as in AddColor, so the caller's object is
    // converted.
    color->SetType(model);
    KDBEAddBefore(entries.get(), entries->GetNode(index), KDBECreateNode(color));
}
void CKWPalette::DeleteColor(uint32_t index) {
    if (!refuses()) KDBEDelete(entries->GetNode(index));
}
void CKWPalette::append(CColor* color) { KDBEAddToEnd(entries.get(), KDBECreateNode(color)); }

void CKWPalette::SetColorsToDeleted() {
    // Unlike the edits above, this and SetColorToDelete also change palettes that aren't editable.
    for (uint32_t i = 0; i < GetCount(); ++i)
        SetColorToDelete(i);
}
void CKWPalette::SetColorToDelete(uint32_t index) {
    if (CColor* entry = GetColor(index)) entry->SetType(ColorModel::deleted);
}

Result<void> CKWPalette::SaveToFile(const std::string& path) {
    // The count is padded to seven places: 12 gives five blanks and the number, and 0 gives seven
    // blanks.
    std::string text = fmt::format("[Palette]\r\nName={}\r\nType={}\r\nItems={:>7}\r\n", valueOf(name), GetTypeString(),
                                   GetCount() ? std::to_string(GetCount()) : "");
    if (GetCount() > 0) text += "[Colors]\r\n";
    for (uint32_t i = 0; i < GetCount(); ++i)
        text += fmt::format("{}={}\r\n", i, valueOf(GetColor(i)->GetColorString()));
    return replaceFile(path, text);
}

Result<void> CKWPalette::LoadFromFile(const std::string& path) {
    auto content = readTextFile(path);
    if (!content) return content.error();
    const std::string text = textOf(*content);
    // Plain values are passed on as read, since conversion to UTF-8 could change their bytes.
    return text.starts_with("[Palette]") ? loadText(text) : loadValues(path, *content);
}

Result<void> CKWPalette::loadValues(const std::string& path, std::string_view bytes) {
    // Up to 262147 bytes pass: 65536 * 4 and at most three more, which the loop ignores.
    if (bytes.size() / sizeof(uint32_t) > mostColors) return Error{-1, path + " is no palette."};
    Create(path::baseName(path), ColorModel::rgb, true);
    for (; bytes.size() >= sizeof(uint32_t); bytes.remove_prefix(sizeof(uint32_t)))
        append(new CColor(RGB(uint8_t(bytes[0]), uint8_t(bytes[1]), uint8_t(bytes[2]))));
    return {};
}

Result<void> CKWPalette::loadText(const std::string& text) {
    const IniText file(text);
    // Sets the model before the colours are built, as each of them is read with it.
    Create(file.value("Palette", "Name").value_or(libraryText(PaletteWithoutName)),
           GetColorTypeFromString(file.value("Palette", "Type").value_or("RGB")), true);
    const int count = std::clamp(parseInteger(file.value("Palette", "Items").value_or("")), 0, mostColors);
    // Missing entries stay black and keys outside the count are ignored: with 3 items and the keys
    // 0, 2 and 7, the second colour is black and 7 is dropped.
    std::vector<std::string> colors(size_t(count), "R: 0,G: 0,B: 0,Black");
    for (auto& [key, value] : file.entries("Colors"))
        if (const int place = parseInteger(key); place >= 0 && place < count) colors[size_t(place)] = std::move(value);
    for (const std::string& color : colors)
        append(new CColor(color, model));
    return {};
}

static Holder<IDocumentData> activeDocument() {
    Holder<IDocumentData> document;
    KmfGetActiveDocument2(document.outVoid(), IDocumentData::iid);
    return document;
}
CKWPalette* GetSelectedPalette() {
    const auto document = activeDocument();
    return document ? document->GetActivePalette() : nullptr;
}
CServer* GetPaletteServer() {
    const auto document = activeDocument();
    return document ? document->GetPaletteServer() : nullptr;
}
uint32_t CKWPalette::GetPaletteNumber() {
    CServer* all = GetPaletteServer();
    const uint64_t place = KDBEGetAbsIndex(all, KDBEFindNode(all, this));
    // 0 is also the place of the first palette, so it doesn't tell whether this one is in the
    // list.
    return place == CServer::noIndex ? 0 : uint32_t(place);
}

void UninstallPalettes() {}
