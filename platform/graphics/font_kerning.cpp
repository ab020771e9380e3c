/*
 * Collects the kerning of a font face for a fixed set of characters and remembers it by face.
 * kerningOf() fills a PairTable from the "GPOS" table or, if that names no kerning lookups, from
 * the older "kern" table, and turns it into the list that callers get. On the first path,
 * readPositioning() picks the lookups, readLookup() goes through their subtables, and the two
 * subtable readers add their values to the PairTable. The subtables of one lookup share the `done`
 * flags, which mark the pairs already settled.
 */
#include "platform/graphics/font_kerning.h"

#include <algorithm>
#include <bit>
#include <map>
#include <optional>
#include <set>

#include "platform/base/reader.h"

namespace {
using Bytes = std::span<const uint8_t>;

ByteReader readerAt(Bytes table, size_t offset) {
    ByteReader reader(table, true);
    reader.seek(offset);
    return reader;
}

// Must stay in ascending order, since pairs() takes its order from this list and its result has to
// be sorted. The loop leaves out 0x7F to 0xA0.
std::vector<uint32_t> kernedCharacters() {
    std::vector<uint32_t> characters;
    for (uint32_t c = 0x20; c <= 0x17F; ++c)
        if (c < 0x7F || c > 0xA0) characters.push_back(c);
    for (uint32_t c : {0x2013, 0x2014, 0x2018, 0x2019, 0x201A, 0x201C, 0x201D, 0x201E, 0x2026})
        characters.push_back(c);
    return characters;
}

// The letters in question, and a table of the adjustment for each pair. Within a lookup, the first rule that contains a
// pair applies; the results of several lookups are added.
class PairTable {
public:
    explicit PairTable(const FontFace& face)
        : characters(kernedCharacters())
        , moves(characters.size() * characters.size()) {
        for (uint32_t character : characters)
            glyphs.push_back(face.glyphOf(character));
    }
    size_t size() const { return glyphs.size(); }
    uint32_t glyph(size_t letter) const { return glyphs[letter]; }
    // Each first letter has a row of size() entries: with 327 letters, the pair (3, 19) is at 3 *
    // 327 + 19 = 1000. pairs() reverses this with 1000 / 327 = 3 and 1000 % 327 = 19.
    void add(size_t first, size_t second, int units) { moves[first * size() + second] += units; }
    std::vector<KerningPair> pairs() const {
        std::vector<KerningPair> found;
        for (size_t i = 0; i < moves.size(); ++i)
            if (moves[i] != 0) found.push_back({characters[i / size()], characters[i % size()], moves[i]});
        return found;
    }

private:
    // `characters` must be declared before `moves`, whose size the constructor computes from it.
    std::vector<uint32_t> characters, glyphs;
    std::vector<int> moves;
};

// The index of a glyph in a coverage table; empty if it isn't listed.
std::optional<int> coverageIndex(Bytes table, uint32_t glyph) {
    ByteReader in(table, true);
    const int format = in.u16(), count = in.u16();
    for (int i = 0; i < count && !in.failed(); ++i) {
        const uint32_t first = in.u16();
        // Format 1 lists single glyphs, so the position is the index. Otherwise each entry is a
        // range with the index of its first glyph: in a range from 10 to 20 that starts at 5,
        // glyph 12 gets 5 + (12 - 10) = 7.
        if (format == 1) {
            if (first == glyph) return i;
            continue;
        }
        const uint32_t last = in.u16();
        const int start = in.u16();
        if (glyph >= first && glyph <= last) return start + int(glyph - first);
    }
    return std::nullopt;
}

// Glyphs that the table doesn't list belong to class 0. Format 1 stores one class for each glyph
// from `first` on; otherwise the classes are given by ranges.
int classOf(Bytes table, uint32_t glyph) {
    ByteReader in(table, true);
    if (in.u16() == 1) {
        const uint32_t first = in.u16(), count = in.u16();
        if (glyph < first || glyph - first >= count) return 0;
        in.skip(2 * size_t(glyph - first));
        return in.u16();
    }
    for (int count = in.u16(); count > 0 && !in.failed(); --count) {
        const uint32_t first = in.u16(), last = in.u16();
        const int value = in.u16();
        if (glyph >= first && glyph <= last) return value;
    }
    return 0;
}

// An adjustment is stored as several 16-bit numbers, one for each bit that is set in the format.
struct ValueFormat {
    uint16_t bits;
    size_t size() const { return 2 * size_t(std::popcount(bits)); }
    // Takes a copy of the reader, so the caller's position doesn't move and the caller must skip
    // size() bytes itself. Bits 1 and 2 stand for numbers stored before the advance: with bits =
    // 5, one number is skipped and the second one is read.
    int advance(ByteReader value) const {
        if (!(bits & 4)) return 0;
        value.skip(2 * size_t(std::popcount(uint16_t(bits & 3))));
        return value.i16();
    }
};

Bytes from(Bytes table, size_t offset) { return offset < table.size() ? table.subspan(offset) : Bytes(); }

void readSinglePairs(Bytes table, PairTable& pairs, std::vector<bool>& done) {
    ByteReader in(table, true);
    in.skip(2);
    const Bytes coverage = from(table, in.u16());
    const ValueFormat one{in.u16()}, two{in.u16()};
    const int sets = in.u16();
    for (size_t first = 0; first < pairs.size(); ++first) {
        const auto index = coverageIndex(coverage, pairs.glyph(first));
        if (!index || *index >= sets) continue;
        // The offsets of the sets follow a header of 10 bytes, so that of set 3 is at 10 + 2 * 3 =
        // 16.
        ByteReader set = readerAt(table, readerAt(table, 10 + 2 * size_t(*index)).u16());
        std::map<uint32_t, int> seconds;
        for (int count = set.u16(); count > 0 && !set.failed(); --count) {
            const uint32_t glyph = set.u16();
            seconds.emplace(glyph, one.advance(set));
            set.skip(one.size() + two.size());
        }
        // Goes through the letters instead of the records because several characters may share a
        // glyph. A pair missing from the set stays open for later subtables; a listed one is
        // settled even if its adjustment is 0.
        for (size_t second = 0; second < pairs.size(); ++second)
            if (auto found = seconds.find(pairs.glyph(second)); found != seconds.end())
                if (const size_t at = first * pairs.size() + second; !done[at]) {
                    pairs.add(first, second, found->second);
                    done[at] = true;
                }
    }
}

void readClassPairs(Bytes table, PairTable& pairs, std::vector<bool>& done) {
    ByteReader in(table, true);
    in.skip(2);
    const Bytes coverage = from(table, in.u16());
    const ValueFormat one{in.u16()}, two{in.u16()};
    const Bytes firstClasses = from(table, in.u16()), secondClasses = from(table, in.u16());
    const int rows = in.u16(), columns = in.u16();
    std::vector<int> columnOf;
    for (size_t second = 0; second < pairs.size(); ++second)
        columnOf.push_back(classOf(secondClasses, pairs.glyph(second)));
    for (size_t first = 0; first < pairs.size(); ++first) {
        if (!coverageIndex(coverage, pairs.glyph(first))) continue;
        const int row = classOf(firstClasses, pairs.glyph(first));
        for (size_t second = 0; second < pairs.size(); ++second) {
            const size_t at = first * pairs.size() + second;
            if (done[at] || row >= rows || columnOf[second] >= columns) continue;
            // The values form a matrix after a header of 16 bytes, row by row. With 4 columns, row
            // 2 and column 1 give value 9; at 2 bytes for each value, it is at 16 + 9 * 2 = 34.
            const size_t value = size_t(row) * size_t(columns) + size_t(columnOf[second]);
            pairs.add(first, second, one.advance(readerAt(table, 16 + value * (one.size() + two.size()))));
            done[at] = true;
        }
    }
}

void readLookup(Bytes lookup, PairTable& pairs) {
    enum { PairAdjustment = 2, Extension = 9 };
    // New for each lookup, so that a pair settled in one lookup can still get a further adjustment
    // from the next.
    std::vector<bool> done(pairs.size() * pairs.size());
    ByteReader in(lookup, true);
    const int lookupType = in.u16();
    in.skip(2);
    for (int count = in.u16(); count > 0 && !in.failed(); --count) {
        Bytes table = from(lookup, in.u16());
        int type = lookupType;
        // An extension only holds the real type and a 32-bit offset, which counts from the start
        // of the extension itself.
        if (type == Extension) {
            ByteReader extension(table, true);
            extension.skip(2);
            type = extension.u16();
            table = from(table, extension.u32());
        }
        if (type != PairAdjustment) continue;
        const int format = readerAt(table, 0).u16();
        if (format == 1) readSinglePairs(table, pairs, done);
        if (format == 2) readClassPairs(table, pairs, done);
    }
}

bool readPositioning(Bytes table, PairTable& pairs) {
    ByteReader in(table, true);
    in.skip(6);
    const Bytes features = from(table, in.u16()), lookups = from(table, in.u16());
    // Several features may name the same lookup. The set keeps its adjustments from being added
    // twice.
    std::set<int> used;
    ByteReader feature(features, true);
    for (int count = feature.u16(); count > 0 && !feature.failed(); --count) {
        // Tag and offset are read for other features too, so that the reader arrives at the next
        // record.
        const bool kerning = feature.text(4) == "kern";
        ByteReader list = readerAt(features, feature.u16());
        list.skip(2);
        for (int indices = list.u16(); kerning && indices > 0 && !list.failed(); --indices)
            used.insert(list.u16());
    }
    const int lookupCount = readerAt(lookups, 0).u16();
    for (int index : used)
        if (index < lookupCount) readLookup(from(lookups, readerAt(lookups, 2 + 2 * size_t(index)).u16()), pairs);
    // True even if the lookups gave no pairs; the old table is then ignored.
    return !used.empty();
}

// The older "kern" table: a sorted list of pairs.
void readOldTable(Bytes table, PairTable& pairs) {
    ByteReader in(table, true);
    in.skip(2);
    std::map<std::pair<uint32_t, uint32_t>, int> moves;
    for (int tables = in.u16(); tables > 0 && !in.failed(); --tables) {
        in.skip(4);
        constexpr int horizontalPairs = 1;
        // The mask ignores bits 3 to 7: 0x0009 is accepted, 0x0003 ends the loop. The subtable's
        // length was skipped above, so the start of the next one isn't known here.
        if ((in.u16() & 0xFF07) != horizontalPairs) break;
        const int count = in.u16();
        in.skip(6);
        for (int i = 0; i < count && !in.failed(); ++i) {
            const uint32_t first = in.u16(), second = in.u16();
            moves.try_emplace({first, second}, in.i16());
        }
    }
    for (size_t first = 0; first < pairs.size(); ++first)
        for (size_t second = 0; second < pairs.size(); ++second)
            if (auto found = moves.find({pairs.glyph(first), pairs.glyph(second)}); found != moves.end())
                pairs.add(first, second, found->second);
}
} // namespace

const std::vector<KerningPair>& kerningOf(const FontFace& face) {
    static std::mutex lock;
    static auto* known = new std::map<const FontFace*, std::vector<KerningPair>>;
    // Held while the tables are read, so a second thread waits for the finished list instead of
    // seeing an empty entry.
    std::lock_guard guard(lock);
    auto [entry, isNew] = known->try_emplace(&face);
    if (isNew) {
        PairTable pairs(face);
        const auto positioning = face.table("GPOS"), old = face.table("kern");
        if (positioning.empty() || !readPositioning(positioning, pairs)) readOldTable(old, pairs);
        entry->second = pairs.pairs();
    }
    // References into a std::map survive later insertions, and the map is never destroyed, so the
    // caller may keep this one.
    return entry->second;
}
