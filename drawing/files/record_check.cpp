/*
 * Judges whether the sizes, counts and offsets in a record stay within its stated size. General
 * limits and reference tables come first, then the smallest size for the kind, then variable
 * tables and the end of the name. The order matters, because the body's counts and offsets are
 * read only once the smallest size is assured. Kinds without an entry in the table pass after the
 * general checks.
 */
#include "drawing/files/record_check.h"

#include <algorithm>

#include "common/drawing/colors.h"
#include "drawing/document/guideline.h"
#include "drawing/document/record_block.h"

namespace {
constexpr uint32_t body = sizeof(tagVNXTRANSPORTHEADER);
constexpr uint32_t largestRecord = 1u << 30, mostReferences = 1u << 16;

struct Need {
    uint32_t code, size;
    enum Name { noName, fixedName, offsetName } name = noName;
    uint32_t nameAt = 0; // for offsetName: position of the offset, relative to the body
    uint32_t unit = 1;   // size of a character in bytes
};
// Positions count from the start of the header: a view's name itself starts at body + 24, while a
// palette stores the offset of its name at body + 4.
constexpr Need needs[] = {
    {recordPosition, body + 8},
    {recordPreview, body + 4},
    {recordPageBegin, body + 20},
    {recordPageGuidelines, body + 8},
    {recordLayerBegin, body + 13, Need::offsetName, body + 4},
    {recordNamedView, body + 26, Need::fixedName, body + 24, 2},
    {recordSettings, body + 144},
    {recordPalette, body + 13, Need::offsetName, body + 4},
    {recordMetafile, body + 44},
    {recordApplyColor, body + 16},
};

// Steps by whole characters, so with a unit of 2 the zero halves of two neighbouring characters
// don't count as an end.
bool hasEnd(const tagVNXTRANSPORTHEADER& record, uint64_t at, uint32_t unit) {
    const char* bytes = reinterpret_cast<const char*>(&record);
    for (; at + unit <= record.size; at += unit)
        if (std::all_of(bytes + at, bytes + at + unit, [](char byte) { return byte == 0; })) return true;
    return false;
}

bool holdsItsColors(const tagVNXTRANSPORTHEADER& record) {
    PaletteHead head;
    readRecord(record, body, head);
    return uint64_t(body) + sizeof head + uint64_t(head.colors) * sizeof(tagCOLORDATALITE) <= record.size;
}
bool holdsItsGuidelines(const tagVNXTRANSPORTHEADER& record) {
    uint32_t place[2] = {};
    readRecord(record, body, place);
    return uint64_t(body) + place[1] + uint64_t(place[0]) * sizeof(tagVNXGUIDELINE) <= record.size;
}
} // namespace

bool isSoundRecord(const tagVNXTRANSPORTHEADER& record) {
    if (record.size < body || record.size > largestRecord) return false;
    if (record.references > mostReferences || !hasSoundReferences(record)) return false;
    const uint32_t code = record.type & recordCodeMask;
    const Need* need = std::ranges::find(needs, code, &Need::code);
    if (need == std::end(needs)) return true;
    if (record.size < need->size) return false;
    if (code == recordPalette && !holdsItsColors(record)) return false;
    if (code == recordPageGuidelines && !holdsItsGuidelines(record)) return false;
    // Less the body, because the last line adds it again; without a name the value isn't used.
    uint32_t name = need->nameAt - body;
    if (need->name == Need::offsetName) readRecord(record, need->nameAt, name);
    return need->name == Need::noName || hasEnd(record, uint64_t(body) + name, need->unit);
}
