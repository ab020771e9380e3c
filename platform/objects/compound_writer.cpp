/*
 * Turns a tree of nodes into the bytes of a compound file and passes them to a sink strictly from
 * front to back. Since the header and the tables come first but refer to everything behind them,
 * the constructor first flattens the tree into a directory, and placeStreams() then computes the
 * position of each part. The write methods follow in that fixed order and rely on these positions.
 * Streams shorter than miniLimit are packed together in small sectors; longer ones get sectors of
 * their own.
 */
#include "platform/objects/compound_writer.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "platform/objects/compound_format.h"

using namespace compound;

namespace {

constexpr size_t sectorSize = 512;
constexpr size_t numbersPerSector = sectorSize / 4;

// Rounds up: 513 bytes need 2 sectors of 512, and 0 bytes need none.
size_t sectorsFor(uint64_t bytes, size_t size = sectorSize) { return size_t((bytes + size - 1) / size); }

class Bytes {
public:
    template <typename Number>
    void put(Number value) {
        // Numbers are appended as they lie in memory, while the file needs the lowest byte first.
        static_assert(std::endian::native == std::endian::little);
        append(&value, sizeof value);
    }
    void append(const void* from, size_t count) {
        const auto* start = static_cast<const uint8_t*>(from);
        content.insert(content.end(), start, start + count);
    }
    // Never shrinks: content that is already longer than the size stays as it is.
    void fillTo(size_t size, uint8_t value = 0) { content.resize(std::max(size, content.size()), value); }
    void fillSector(uint8_t value = 0) { fillTo(sectorsFor(content.size()) * sectorSize, value); }
    size_t size() const { return content.size(); }
    std::vector<uint8_t> content;
};

// An entry of the directory. The fields left, right and child are indexes in
// CompoundWriter::entries, which are also the numbers of the entries in the file. The field start
// counts small sectors for a small stream, but normal sectors for a large stream and for the root.
struct Entry {
    const CompoundNode* node = nullptr;
    bool red = false;
    uint32_t left = noEntry, right = noEntry, child = noEntry, start = 0;
    uint64_t size = 0;
};

// Keeps pointers to the nodes and a reference to the sink, so both must outlive it, and the tree
// must not change meanwhile. Call write() only once, since placeStreams() adds to counters that
// begin at 0.
class CompoundWriter {
public:
    CompoundWriter(const CompoundNode& root, const CompoundSink& sink)
        : sink(sink) {
        entries.push_back({&root});
        addChildren(0);
    }

    // The order in the file: header, list of table sectors, table, directory, table of small sectors, small streams,
    // streams.
    HRESULT write() {
        placeStreams();
        // The size is known before any output, so a document that is too large fails without the
        // sink receiving a byte.
        if (totalSectors() * sectorSize > compoundFileLimit) return STG_E_DOCFILETOOLARGE;
        for (auto part : {&CompoundWriter::writeHeader, &CompoundWriter::writeTable, &CompoundWriter::writeDirectory,
                          &CompoundWriter::writeSmallStreams, &CompoundWriter::writeLargeStreams})
            if (HRESULT result = (this->*part)(); FAILED(result)) return result;
        return S_OK;
    }

private:
    // Appends all children of a storage before it descends into one of them, since balance() needs
    // siblings side by side. The reference to the children stays valid while entries grows,
    // because it refers to the node and not to the entry.
    void addChildren(uint32_t parent) {
        const auto& children = entries[parent].node->children;
        if (children.empty()) return;
        const uint32_t first = uint32_t(entries.size());
        for (const auto& child : children)
            entries.push_back({child.get()});
        const uint32_t count = uint32_t(children.size());
        entries[parent].child =
            balance(first, first + count, std::bit_width(count) - 1u, !std::has_single_bit(count + 1));
        for (uint32_t i = 0; i < count; ++i)
            if (children[i]->isStorage) addChildren(first + i);
    }

    // Readers expect a red-black tree. Dividing the sorted entries in halves gives full levels of black entries; if the
    // last level isn't full, its entries are red.
    uint32_t balance(uint32_t from, uint32_t to, unsigned levels, bool lastIsRed) {
        // With 5 entries, levels starts at 2: entry 2 is the top, 1 and 4 are below it, and 0 and
        // 3 form the incomplete last level and become red. With 3 entries the last level is full,
        // so all are black. Below level 0 the number wraps around, but the ranges there are empty.
        if (from == to) return noEntry;
        const uint32_t middle = from + (to - from) / 2;
        entries[middle].red = levels == 0 && lastIsRed;
        entries[middle].left = balance(from, middle, levels - 1, lastIsRed);
        entries[middle].right = balance(middle + 1, to, levels - 1, lastIsRed);
        return middle;
    }

    // Entries without content are neither small nor large. This matters for the root, which gets
    // the size of the joined small streams although it isn't a stream itself.
    static bool isSmall(const Entry& entry) { return entry.node->content && entry.size > 0 && entry.size < miniLimit; }
    static bool isLarge(const Entry& entry) { return entry.node->content && entry.size >= miniLimit; }

    void placeStreams() {
        for (Entry& entry : entries)
            if (entry.node->content) {
                entry.size = entry.node->content->size;
                if (entry.size == 0) entry.start = endOfChain;
                if (isSmall(entry)) {
                    entry.start = uint32_t(miniSectors);
                    miniSectors += sectorsFor(entry.size, miniSectorSize);
                }
                if (isLarge(entry)) largeSectors += sectorsFor(entry.size);
            }
        directorySectors = sectorsFor(entries.size() * entrySize);
        miniTableSectors = sectorsFor(miniSectors * 4);
        miniStreamSectors = sectorsFor(miniSectors * miniSectorSize);
        // Repeated, since the table also contains its own sectors.
        for (size_t before = size_t(-1); before != tableSectors;) {
            // For example, 128 other sectors fill one table sector exactly. That sector needs a
            // number too, so the second pass gives 2 table sectors, and the third confirms 2 and
            // ends the loop.
            before = tableSectors;
            // Table sectors beyond those listed in the header go to list sectors, each with 127
            // numbers and a link to the next. The division rounds up: 127 further table sectors
            // need 1 list sector, 128 need 2.
            listSectors = tableSectors <= headerTableEntries
                              ? 0
                              : (tableSectors - headerTableEntries + numbersPerSector - 2) / (numbersPerSector - 1);
            tableSectors = sectorsFor(uint64_t(totalSectors()) * 4);
        }

        uint32_t next = uint32_t(firstStreamSector());
        // The root describes the joined small streams: its size covers whole small sectors, and
        // its chain begins at their first normal sector.
        entries[0].size = miniSectors * miniSectorSize;
        entries[0].start = miniSectors > 0 ? uint32_t(firstMiniStreamSector()) : endOfChain;
        for (Entry& entry : entries)
            if (isLarge(entry)) {
                entry.start = next;
                next += uint32_t(sectorsFor(entry.size));
            }
    }

    // These sums define the layout. Their order must match the order of the write methods and of
    // the chains in writeTable(). Sector 0 is the one directly after the header.
    size_t firstDirectorySector() const { return listSectors + tableSectors; }
    size_t firstMiniTableSector() const { return firstDirectorySector() + directorySectors; }
    size_t firstMiniStreamSector() const { return firstMiniTableSector() + miniTableSectors; }
    size_t firstStreamSector() const { return firstMiniStreamSector() + miniStreamSectors; }
    size_t totalSectors() const { return firstStreamSector() + largeSectors; }

    HRESULT writeHeader() {
        Bytes header;
        header.append(signature, sizeof signature);
        header.fillTo(24);
        for (uint16_t number : {0x3E, 3, 0xFFFE, 9, 6}) // versions, byte order, and sizes of sectors as powers of two
            header.put(number);
        header.fillTo(44);
        header.put(uint32_t(tableSectors));
        header.put(uint32_t(firstDirectorySector()));
        header.put(uint32_t(0));
        header.put(uint32_t(miniLimit));
        header.put(miniTableSectors > 0 ? uint32_t(firstMiniTableSector()) : endOfChain);
        header.put(uint32_t(miniTableSectors));
        header.put(listSectors > 0 ? 0 : endOfChain);
        header.put(uint32_t(listSectors));
        // This counter runs on from the header into the list sectors, so that each table sector is
        // listed once, in order. Places left over are marked as free.
        uint32_t table = uint32_t(listSectors);
        const uint32_t tableEnd = table + uint32_t(tableSectors);
        for (size_t i = 0; i < headerTableEntries; ++i)
            header.put(table < tableEnd ? table++ : freeSector);
        for (uint32_t list = 1; list <= listSectors; ++list) {
            for (size_t i = 0; i < numbersPerSector - 1; ++i)
                header.put(table < tableEnd ? table++ : freeSector);
            // The last number links to the next list sector. With two of them, sector 0 ends with
            // 1 and sector 1 with the end mark.
            header.put(list < listSectors ? list : endOfChain);
        }
        return sink(header.content);
    }

    HRESULT writeTable() {
        Bytes table;
        for (size_t i = 0; i < listSectors; ++i)
            table.put(tableListSector);
        for (size_t i = 0; i < tableSectors; ++i)
            table.put(tableSector);
        for (size_t length : {directorySectors, miniTableSectors, miniStreamSectors})
            putChain(table, length);
        // Takes the large streams in the same order as placeStreams() and writeLargeStreams();
        // otherwise the chains would belong to other data.
        for (const Entry& entry : entries)
            if (isLarge(entry)) putChain(table, sectorsFor(entry.size));
        table.fillSector(0xFF);
        return sink(table.content);
    }

    // Writes the entries of a chain whose sectors are consecutive.
    static void putChain(Bytes& table, size_t length) {
        // The position in the table is the number of the sector, so each entry names the one after
        // it. A chain of 3 that begins at 10 becomes 11, 12 and the end mark. A length of 0 writes
        // nothing.
        for (; length > 0; --length)
            table.put(length > 1 ? uint32_t(table.size() / 4 + 1) : endOfChain);
    }

    HRESULT writeDirectory() {
        Bytes directory;
        for (const Entry& entry : entries) {
            const CompoundNode& node = *entry.node;
            const bool isRoot = &entry == &entries[0];
            const std::u16string name = isRoot ? u"Root Entry" : node.name;
            const size_t start = directory.size();
            directory.append(name.data(), name.size() * 2);
            directory.fillTo(start + nameUnits * 2);
            // The length counts bytes and includes a final zero: "Root Entry" gives 22. A name
            // must therefore be shorter than nameUnits, or the zero wouldn't fit in the field.
            directory.put(uint16_t(name.size() * 2 + 2));
            directory.put(uint8_t(isRoot ? rootEntry : node.isStorage ? storageEntry : streamEntry));
            directory.put(uint8_t(entry.red ? 0 : 1));
            directory.put(entry.left);
            directory.put(entry.right);
            directory.put(entry.child);
            directory.put(node.classId);
            directory.put(node.stateBits);
            directory.put(isRoot ? uint64_t(0) : node.created.ticks);
            directory.put(node.modified.ticks);
            directory.put(entry.start);
            directory.put(entry.size);
        }
        // Fills the last sector with unused entries, whose links must be 0xFF bytes rather than
        // zeros, because 0 is the number of the root.
        while (directory.size() % sectorSize != 0) {
            const size_t start = directory.size();
            directory.fillTo(start + 68);
            directory.fillTo(start + 80, 0xFF); // no siblings and no children yet
            directory.fillTo(start + entrySize);
        }
        return sink(directory.content);
    }

    HRESULT writeSmallStreams() {
        Bytes table;
        for (const Entry& entry : entries)
            if (isSmall(entry)) putChain(table, sectorsFor(entry.size, miniSectorSize));
        table.fillSector(0xFF);
        if (HRESULT result = sink(table.content); FAILED(result)) return result;

        Bytes stream;
        for (const Entry& entry : entries)
            if (isSmall(entry)) {
                const size_t start = stream.size();
                // Reserves whole small sectors before reading, so the gap after the data is zero.
                // A stream of 100 bytes takes 2 small sectors of 64 bytes, and the next one starts
                // at 128.
                stream.fillTo(start + sectorsFor(entry.size, miniSectorSize) * miniSectorSize);
                if (HRESULT result = readAll(entry, 0, {stream.content.data() + start, size_t(entry.size)});
                    FAILED(result))
                    return result;
            }
        stream.fillSector();
        return sink(stream.content);
    }

    HRESULT writeLargeStreams() {
        std::vector<uint8_t> piece;
        for (const Entry& entry : entries) {
            if (!isLarge(entry)) continue;
            // A multiple of the sector size, so that only the last piece of a stream can need
            // padding.
            constexpr uint64_t pieceSize = 256 * 1024;
            for (uint64_t at = 0; at < entry.size; at += pieceSize) {
                const size_t count = size_t(std::min(pieceSize, entry.size - at));
                piece.assign(sectorsFor(count) * sectorSize, 0);
                if (HRESULT result = readAll(entry, at, {piece.data(), count}); FAILED(result)) return result;
                if (HRESULT result = sink(piece); FAILED(result)) return result;
            }
        }
        return S_OK;
    }

    static HRESULT readAll(const Entry& entry, uint64_t offset, std::span<uint8_t> to) {
        size_t done = 0;
        const HRESULT result = entry.node->content->read(offset, to.data(), to.size(), done);
        // A short read is an error, since the directory with the expected size has already gone to
        // the sink.
        return SUCCEEDED(result) && done != to.size() ? STG_E_READFAULT : result;
    }

    const CompoundSink& sink;
    std::vector<Entry> entries; // the directory: the root, then the children of each storage consecutively
    size_t miniSectors = 0, largeSectors = 0, directorySectors = 0, miniTableSectors = 0, miniStreamSectors = 0;
    size_t tableSectors = 0, listSectors = 0;
};

} // namespace

// After a failure the sink may already have received the beginning of the file, so the caller must
// discard it.
HRESULT writeCompoundFile(const CompoundNode& root, const CompoundSink& sink) {
    return CompoundWriter(root, sink).write();
}
