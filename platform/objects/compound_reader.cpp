/*
 * Turns the sectors of a compound file into a tree of nodes, checking the numbers found in the
 * file before they are used as indexes. The header leads to the allocation table, the table to the
 * directory, and the root entry of the directory to the stream that contains the small sectors;
 * each step needs the results of the one before. Errors in these structures mostly fail the whole
 * read, while a bad chain of a single stream only marks that stream as damaged. A CompoundReader
 * collects its state in its fields and serves for one read.
 */
#include "platform/objects/compound_reader.h"

#include <algorithm>
#include <cstring>

#include "platform/base/reader.h"
#include "platform/objects/compound_format.h"

using namespace compound;

namespace {

class CompoundReader {
public:
    explicit CompoundReader(std::shared_ptr<ByteStore> source)
        : source(std::move(source))
        , fileSize(this->source->size()) {}

    HRESULT read(std::shared_ptr<CompoundNode>& root) {
        if (HRESULT result = readHeader(); FAILED(result)) return result;
        if (!readTable() || !readDirectory()) return STG_E_DOCFILECORRUPT;
        // Has no result to check: if the table of small sectors can't be read, it stays empty, and
        // small streams that aren't empty become damaged while the rest of the file remains
        // readable.
        readMiniStream();
        // The root is set before its descendants are read, so after a failure it may hold an
        // incomplete tree. Callers must check the result first.
        root = node(0);
        return addChildren(*root, entries[0].child, 0) ? S_OK : STG_E_DOCFILECORRUPT;
    }

private:
    struct Entry {
        std::u16string name;
        uint8_t kind = unusedEntry;
        uint32_t left = noEntry, right = noEntry, child = noEntry, start = endOfChain, stateBits = 0;
        CLSID classId;
        FILETIME created, modified;
        uint64_t size = 0;
    };

    HRESULT readHeader() {
        uint8_t bytes[headerSize];
        size_t done = 0;
        if (FAILED(source->read(0, bytes, sizeof bytes, done))) return STG_E_READFAULT;
        if (done < sizeof bytes || std::memcmp(bytes, signature, sizeof signature) != 0) return STG_E_INVALIDHEADER;
        ByteReader header(bytes);
        header.seek(26);
        // Decides in readEntry() whether all 64 bits of a stream's size count.
        longSizes = header.u16() >= 4;
        if (header.u16() != 0xFFFE) return STG_E_INVALIDHEADER;
        const unsigned shift = header.u16();
        // A shift of 9 gives sectors of 512 bytes, 12 gives 4096. The second value is the shift of
        // the small sectors: 1 << 6 is 64, which miniSectorSize takes for granted.
        if ((shift != 9 && shift != 12) || header.u16() != 6) return STG_E_INVALIDHEADER;
        sectorSize = size_t(1) << shift;
        // Rounds up, so that an incomplete last sector counts. With 1300 bytes and sectors of 512,
        // 1299 / 512 gives 2: sector 0 at 512 and sector 1 at 1024, of which 276 bytes exist.
        sectorCount = fileSize <= sectorSize ? 0 : (fileSize - 1) / sectorSize; // the header occupies one sector
        if (sectorCount > lastSector) return STG_E_DOCFILETOOLARGE;
        header.seek(48);
        directoryStart = header.u32();
        header.skip(8);
        miniTableStart = header.u32();
        header.skip(4);
        tableListStart = header.u32();
        header.skip(4);
        for (size_t i = 0; i < headerTableEntries; ++i)
            tableSectors.push_back(header.u32());
        return S_OK;
    }

    uint64_t placeOf(uint32_t sector) const { return (uint64_t(sector) + 1) * sectorSize; }

    // The last sector of a file may be incomplete.
    bool readSector(uint32_t sector, std::vector<uint8_t>& to) {
        // The number of bytes read is ignored on purpose: what an incomplete sector lacks stays
        // zero from the resize. The sector number is checked before its place is read.
        const size_t before = to.size();
        to.resize(before + sectorSize);
        size_t done = 0;
        return sector < sectorCount && SUCCEEDED(source->read(placeOf(sector), to.data() + before, sectorSize, done));
    }

    bool readTable() {
        std::vector<uint8_t> sector;
        // The last entry of each list sector is the number of the next one. If the chain is longer than the file, it is
        // circular.
        uint64_t listSectors = 0;
        for (uint32_t next = tableListStart; next < lastSector; ++listSectors) {
            sector.clear();
            if (listSectors > sectorCount || !readSector(next, sector)) return false;
            ByteReader numbers(sector);
            // Stops with one number left. A sector of 512 bytes holds 128 numbers: 127 table
            // sectors and the link to the next list sector.
            while (numbers.left() > 4)
                tableSectors.push_back(numbers.u32());
            next = numbers.u32();
        }
        // Unused places in the header and the list sectors hold special values, which must not be
        // read as sectors.
        std::erase_if(tableSectors, [](uint32_t number) { return number >= lastSector; });
        // One table sector describes sectorSize / 4 sectors, so 300 sectors of 512 bytes need (300
        // + 127) / 128 = 3 of them. Cutting the list there keeps the table in proportion to the
        // file, even if the list repeats numbers.
        const size_t needed = size_t((sectorCount + sectorSize / 4 - 1) / (sectorSize / 4));
        if (tableSectors.size() > needed) tableSectors.resize(needed);
        for (uint32_t number : tableSectors) {
            sector.clear();
            if (!readSector(number, sector)) return false;
            appendNumbers(sector, table);
        }
        return !table.empty();
    }

    static void appendNumbers(const std::vector<uint8_t>& bytes, std::vector<uint32_t>& to) {
        for (ByteReader numbers(bytes); numbers.left() >= 4;)
            to.push_back(numbers.u32());
    }

    // Reads a whole chain, for internal structures such as the directory.
    bool readChain(uint32_t start, std::vector<uint8_t>& to) {
        // A chain with more sectors than the file must contain a loop. A start value that isn't a
        // sector number gives success with no bytes, so readDirectory() checks the size itself.
        uint64_t length = 0;
        for (uint32_t sector = start; sector < lastSector; sector = table[sector])
            if (sector >= table.size() || ++length > sectorCount || !readSector(sector, to)) return false;
        return true;
    }

    bool readDirectory() {
        std::vector<uint8_t> bytes;
        if (!readChain(directoryStart, bytes) || bytes.size() < entrySize) return false;
        for (size_t at = 0; at + entrySize <= bytes.size(); at += entrySize)
            entries.push_back(readEntry(std::span(bytes).subspan(at, entrySize)));
        visited.resize(entries.size());
        return entries[0].kind == rootEntry;
    }

    Entry readEntry(std::span<const uint8_t> bytes) const {
        ByteReader reader(bytes);
        Entry entry;
        char16_t units[nameUnits];
        for (char16_t& unit : units)
            unit = reader.u16();
        // The stored length is in bytes and includes the final zero: 10 bytes are 5 units, of
        // which 4 belong to the name. The clamp keeps an invalid length within the 32 units that
        // were read.
        entry.name.assign(units, std::clamp<size_t>(reader.u16() / 2, 1, nameUnits) - 1);
        entry.name.resize(std::min(entry.name.find(u'\0'), entry.name.size()));
        entry.kind = reader.u8();
        reader.skip(1); // skips the colour in the red-black tree
        entry.left = reader.u32();
        entry.right = reader.u32();
        entry.child = reader.u32();
        std::memcpy(&entry.classId, reader.bytes(sizeof(CLSID)).data(), sizeof(CLSID));
        entry.stateBits = reader.u32();
        entry.created.ticks = reader.u64();
        entry.modified.ticks = reader.u64();
        entry.start = reader.u32();
        entry.size = reader.u64();
        if (!longSizes) entry.size &= 0xFFFFFFFF; // old writers leave random values in the upper half
        return entry;
    }

    void readMiniStream() {
        // The stream of small sectors lies in ordinary sectors and is entered in usedSectors
        // first, so an ordinary stream that claims the same sectors becomes damaged.
        miniStream = content(entries[0], table, usedSectors, false);
        std::vector<uint8_t> bytes;
        if (readChain(miniTableStart, bytes)) appendNumbers(bytes, miniTable);
    }

    // Each sector may belong to one stream only. This limits the size of all streams together to that of the file, and
    // excludes circular chains.
    std::shared_ptr<StreamContent> content(const Entry& entry, const std::vector<uint32_t>& chain,
                                           std::vector<bool>& used, bool mini) {
        auto result = std::make_shared<StreamContent>();
        result->source = source;
        result->size = entry.size;
        const size_t length = mini ? miniSectorSize : sectorSize;
        uint64_t left = entry.size;
        // Keeps the marks of earlier streams; only the first call for a table enlarges the vector.
        used.resize(chain.size());
        // The size ends the loop, not the end mark of the chain: 1000 bytes in sectors of 512 take
        // 512 and then 488. If the chain ends too early, the end mark is used as a sector number
        // and fails the range check.
        for (uint32_t sector = entry.start; left > 0; sector = chain[sector]) {
            const uint64_t wanted = std::min<uint64_t>(left, length);
            if (sector >= chain.size() || used[sector] || !addSector(*result, sector, wanted, mini)) {
                result->damaged = true;
                result->parts.clear();
                break;
            }
            used[sector] = true;
            left -= wanted;
        }
        return result;
    }

    bool addSector(StreamContent& to, uint32_t sector, uint64_t length, bool mini) {
        uint64_t offset = placeOf(sector);
        if (mini) {
            const uint64_t within = uint64_t(sector) * miniSectorSize;
            // Also ensures that a part is found below, as an undamaged stream with bytes has a
            // first part starting at 0.
            if (within + length > miniStream->size || miniStream->damaged) return false;
            const auto& parts = miniStream->parts;
            auto part = std::upper_bound(parts.begin(), parts.end(), within,
                                         [](uint64_t wanted, const auto& each) { return wanted < each.start; });
            // Small sector 9 begins at 576. If the part starting at 512 lies at 4096 in the file,
            // the result is 4096 + 576 - 512 = 4160. A small sector can't span two parts, because
            // larger sectors are multiples of 64 bytes.
            offset = std::prev(part)->offset + within - std::prev(part)->start;
        }
        // Only the bytes that the stream uses must exist, so its last sector may be cut off behind
        // them.
        if (offset + length > fileSize) return false;
        to.addPart(offset, length);
        return true;
    }

    std::shared_ptr<CompoundNode> node(uint32_t number) {
        const Entry& entry = entries[number];
        auto result = std::make_shared<CompoundNode>();
        result->name = entry.name;
        result->isStorage = entry.kind != streamEntry;
        result->classId = entry.classId;
        result->stateBits = entry.stateBits;
        result->created = entry.created;
        result->modified = entry.modified;
        if (entry.kind == streamEntry) {
            // A stream of 4095 bytes is in small sectors, one of 4096 in ordinary ones. The table
            // and the marks must be chosen to match.
            const bool mini = entry.size < miniLimit;
            result->content = content(entry, mini ? miniTable : table, mini ? usedMiniSectors : usedSectors, mini);
        }
        return result;
    }

    // The elements of a storage are stored as a binary tree.
    bool addChildren(CompoundNode& parent, uint32_t top, int depth) {
        if (depth > compoundDepthLimit) return false;
        // Siblings wait in a list instead of using recursion, so a tree that degenerated into a
        // long chain doesn't use up the stack. Only nested storages recurse, up to the depth
        // limit.
        std::vector<uint32_t> waiting = {top};
        while (!waiting.empty()) {
            const uint32_t number = waiting.back();
            waiting.pop_back();
            if (number == noEntry) continue;
            // The marks are shared by all storages, so an entry that is reached twice, through a
            // loop or from two parents, fails the read.
            if (number >= entries.size() || visited[number]) return false;
            visited[number] = true;
            const Entry& entry = entries[number];
            waiting.push_back(entry.left);
            waiting.push_back(entry.right);
            // Comes after both links are queued, so the siblings behind a skipped entry are still
            // found.
            if ((entry.kind != storageEntry && entry.kind != streamEntry) || entry.name.empty()) continue;
            parent.children.push_back(node(number));
            if (entry.kind == storageEntry && !addChildren(*parent.children.back(), entry.child, depth + 1))
                return false;
        }
        // Sorted again, since other writers may order non-Latin names differently.
        std::stable_sort(parent.children.begin(), parent.children.end(),
                         [](const auto& a, const auto& b) { return compareElementNames(a->name, b->name) < 0; });
        // Of several elements with equal names the one met first stays, since the binary search in
        // CompoundNode expects unique names.
        auto twice = std::unique(parent.children.begin(), parent.children.end(), [](const auto& a, const auto& b) {
            return compareElementNames(a->name, b->name) == 0;
        });
        parent.children.erase(twice, parent.children.end());
        return true;
    }

    std::shared_ptr<ByteStore> source;
    const uint64_t fileSize;
    bool longSizes = false;
    size_t sectorSize = 0;
    uint64_t sectorCount = 0;
    uint32_t directoryStart = 0, miniTableStart = 0, tableListStart = 0;
    std::vector<uint32_t> tableSectors, table, miniTable;
    std::vector<Entry> entries;
    std::vector<bool> visited, usedSectors, usedMiniSectors;
    std::shared_ptr<StreamContent> miniStream;
};

} // namespace

HRESULT readCompoundFile(std::shared_ptr<ByteStore> source, std::shared_ptr<CompoundNode>& root) {
    return CompoundReader(std::move(source)).read(root);
}

// Compares the signature only, so readCompoundFile() may still reject the file.
bool isCompoundFile(ByteStore& source) {
    uint8_t start[sizeof signature];
    size_t done = 0;
    return SUCCEEDED(source.read(0, start, sizeof start, done)) && done == sizeof start &&
           std::memcmp(start, signature, sizeof signature) == 0;
}
