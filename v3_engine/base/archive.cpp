/*
 * Moves values between objects and the bytes of nested records, with the same calls for both
 * directions. Fields end up in Bytes(), which appends to target when writing and copies from
 * source when reading. inRecord() puts a header around a body that is passed as a function; when
 * reading, limit is narrowed to that record, so Bytes() and Fitting() stop at its end. After a
 * failure, later fields write nothing or read as 0, so bodies can run on without checks.
 */
#include "v3_engine/base/archive.h"

#include <algorithm>
#include <cstring>

#include "imaging/effects/picture_tools.h"
#include "platform/base/text.h"

namespace {
constexpr uint32_t packedBit = 0x40000000;
constexpr uint32_t rawBody = 0xFFFFFFFF; // stands in place of the first piece's length if the body isn't packed
constexpr size_t pieceSize = 32768;
constexpr int deepest = 60; // nested records; groups of tables need far fewer
// Limits for the unpacked size of a record. Real drawings need less than either, and a small damaged file can't fill
// the memory.
constexpr size_t freelyUnpacked = 64 << 20, timesUnpacked = 100;
} // namespace

// With 4 objects expected, the third call reports 0.75. An expected number of 0 counts as 1 to
// avoid a division by zero. A refusal becomes an ordinary failure.
void CV3Archive::Step() {
    ++context.objectsDone;
    const double part = std::min(1.0, double(context.objectsDone) / double(std::max<size_t>(context.objects, 1)));
    if (context.progress && !Failed() && !context.progress(part)) Fail(ArchiveCode::cancelled);
}

void CV3Archive::Bytes(void* data, size_t size) {
    if (size == 0) return;
    if (!loading && !Failed()) {
        const auto* bytes = static_cast<const uint8_t*>(data);
        target.insert(target.end(), bytes, bytes + size);
    }
    if (!loading) return;
    // Nothing is read in part: a value that doesn't fit in the record becomes 0, and the position
    // stays.
    if (size > GetLeft()) Fail(ArchiveCode::damaged);
    if (Failed()) {
        std::memset(data, 0, size);
        return;
    }
    std::memcpy(data, source.data() + at, size);
    at += size;
}

void CV3Archive::Flag(bool& value) {
    uint32_t word = value;
    Value(word);
    if (loading) value = word != 0;
}

void CV3Archive::Unused(uint32_t written) { Value(written); }

size_t CV3Archive::Count(size_t own, size_t bytesEach) {
    uint32_t count = uint32_t(own);
    Value(count);
    return Fitting(count, bytesEach);
}

size_t CV3Archive::Fitting(size_t count, size_t bytesEach) {
    if (!loading) return count; // also after a failure, since writing must not change the objects
    // Dividing keeps a huge count from overflowing. With 40 bytes left and 16 for each item, 2
    // pass and 3 fail. bytesEach must not be 0.
    if (count > GetLeft() / bytesEach) Fail(ArchiveCode::damaged);
    return Failed() ? 0 : count;
}

void CV3Archive::Counted(std::string& bytes) {
    const size_t size = Count(bytes.size(), 1);
    if (loading) bytes.assign(size, '\0');
    Bytes(bytes.data(), size);
}

// The stored length includes the final zero, so "abc" is written as 4 and four bytes. Reading ends
// at the first zero, or takes all bytes if there is none.
void CV3Archive::Text(std::string& text) {
    std::string bytes = loading ? std::string() : fromUtf8(text) + '\0';
    Counted(bytes);
    if (loading) text = toUtf8(bytes.substr(0, bytes.find('\0')));
}

bool CV3Archive::Block(void* data, size_t size) {
    const size_t stored = Count(size, 1);
    if (Failed()) return false;
    if (stored == size)
        Bytes(data, size);
    else
        at += stored;
    return stored == size;
}

// Only for reading. The length includes the 16 bytes of the header itself, so a smaller one is an
// error. After a failure the result is all 0, and SkipRecord() stays where it is.
CV3Archive::Header CV3Archive::PeekHeader() {
    const size_t start = at;
    Header header;
    Values(header.length, header.format, header.kind, header.reserved);
    at = start;
    if (!Failed() && (header.length < sizeof header || header.length > GetLeft())) Fail(ArchiveCode::wrongKind);
    return Failed() ? Header() : header;
}

void CV3Archive::SkipRecord() { at += PeekHeader().length; }

void CV3Archive::EndMarker() {
    inRecord(endMarker, Packing::plain, [] {});
}

void CV3Archive::KeptList(std::string& record) {
    if (loading) {
        const Header header = PeekHeader();
        if (header.kind != list) Fail(ArchiveCode::wrongKind);
        record.assign(header.length, '\0');
    }
    Bytes(record.data(), record.size());
}

// Has to be called before nested records are read, since they overwrite current. readRecord() has
// already raised depth, hence the 1 taken off.
void CV3Archive::observe(uint32_t code, uint32_t version, size_t count, const std::string* name) {
    if (context.observe && !Failed())
        context.observe(
            {context.stream, current.kind, depth - 1, code, version, uint32_t(count), name, current.length});
}

void CV3Archive::enterObject(CV3Persistent& object) {
    uint32_t code = object.GetTypeCode(), version = object.GetVersion();
    Values(code, version);
    if (uint16_t(code) != object.GetTypeCode()) Fail(ArchiveCode::unknownClass);
    observe(code, version, 0, nullptr);
    if (!Failed()) object.Exchange(*this, version);
}

void CV3Archive::Record(CV3Persistent& known, Packing packing) {
    inRecord(object, packing, [&] { enterObject(known); });
}

std::unique_ptr<CV3Persistent> CV3Archive::readObject(Fits fits) {
    std::unique_ptr<CV3Persistent> made;
    inRecord(object, Packing::plain, [&] {
        const size_t start = at;
        uint32_t code = 0;
        Value(code);
        if (!Failed()) made = CreatePersistentObject(code);
        // The class is checked before the object reads its fields, because exchange() casts the
        // result without a check of its own.
        if (!made || !fits(*made)) return Fail(ArchiveCode::unknownClass);
        at = start;
        enterObject(*made);
    });
    return Failed() ? nullptr : std::move(made);
}

void CV3Archive::inNode(std::string& name, const std::function<void()>& body) {
    inRecord(node, Packing::plain, [&] {
        // The size of the block around the name includes its own field. Later versions may store more in the block.
        constexpr uint32_t hasObject = 1;
        const size_t start = at;
        // Block size, flags and length of the name take 12 bytes. A name adds its characters and a
        // final zero, so "abc" gives 16.
        uint32_t flags = hasObject, block = name.empty() ? 12 : uint32_t(fromUtf8(name).size() + 13);
        Values(block, flags);
        if (loading || !name.empty())
            Text(name);
        else
            Unused();
        if (loading && (block < at - start || block > limit - start)) Fail(ArchiveCode::damaged);
        if (!(flags & hasObject)) Fail(ArchiveCode::noObject);
        if (loading && !Failed()) at = start + block;
        observe(0, 0, 0, &name);
        if (!Failed()) body();
    });
}

void CV3Archive::inRecord(Kind kind, Packing packing, const std::function<void()>& body) {
    if (Failed()) return;
    if (loading) return readRecord(kind, body);
    // An offset, since target may move in memory as the body grows it. The length is written as 0
    // first and filled in when the body, packed or not, is complete.
    const size_t start = target.size();
    Header header{0, kind == node || kind == endMarker ? 8u : 4u, kind, 0};
    if (packing == Packing::packed) header.format |= packedBit;
    Values(header.length, header.format, header.kind, header.reserved);
    body();
    if (packing == Packing::packed && !Failed()) pack(start + sizeof header);
    const size_t length = target.size() - start;
    if (length > UINT32_MAX) Fail(ArchiveCode::damaged);
    header.length = uint32_t(length);
    std::memcpy(target.data() + start, &header, sizeof header.length);
}

// Restores the position and limit of the outer record, also after readPacked() has set them for
// other bytes. If a nested record fails, each level goes back to its own start, so reading ends up
// at the start of the outermost one. On success, bytes that the body left unread are skipped.
void CV3Archive::readRecord(Kind kind, const std::function<void()>& body) {
    const size_t start = at, outerLimit = limit;
    const Header header = PeekHeader();
    if (!Failed() && header.kind != kind) Fail(ArchiveCode::wrongKind);
    if (header.reserved != 0) Fail(ArchiveCode::notReserved);
    if (++depth > deepest) Fail(ArchiveCode::damaged);
    if (!Failed()) {
        current = header;
        limit = start + header.length;
        at += sizeof header;
        if (header.format & packedBit)
            readPacked(body);
        else
            body();
        limit = outerLimit;
    }
    --depth;
    at = Failed() ? start : start + header.length;
}

void CV3Archive::readPacked(const std::function<void()>& body) {
    // Nested packed records could make a small file grow without limit.
    if (isUnpacked) return Fail(ArchiveCode::damaged);
    // 1 MB of packed bytes may grow to 100 MB, while 100 KB may still grow to 64 MB.
    const size_t most = std::max(freelyUnpacked, GetLeft() * timesUnpacked);
    std::vector<uint8_t> unpacked;
    for (uint32_t length = 0; !Failed();) {
        Value(length);
        if (length == rawBody && unpacked.empty()) return body();
        if (length == 0) break;
        if (length > std::min(GetLeft(), pieceSize) || unpacked.size() > most) return Fail(ArchiveCode::damaged);
        const size_t before = unpacked.size();
        unsigned long size = pieceSize;
        unpacked.resize(before + pieceSize);
        if (KBLdecompress(unpacked.data() + before, &size, source.data() + at, length) != 0)
            return Fail(ArchiveCode::damaged);
        unpacked.resize(before + size);
        at += length;
    }
    if (Failed()) return;
    // source now refers to the local vector, so it has to be put back before this function
    // returns.
    const auto packed = std::exchange(source, unpacked);
    at = 0;
    limit = unpacked.size();
    isUnpacked = true;
    body();
    isUnpacked = false;
    source = packed; // reading continues behind the packed record
}

// Each piece follows its packed length, and a 0 ends the body. 70000 bytes make pieces of 32768,
// 32768 and 4464. If packing one of them fails, those already written are dropped and the whole
// body is stored raw.
void CV3Archive::pack(size_t start) {
    const std::vector<uint8_t> body(target.begin() + ptrdiff_t(start), target.end());
    target.resize(start);
    for (size_t done = 0; done < body.size(); done += pieceSize) {
        uint8_t piece[pieceSize];
        unsigned long size = sizeof piece;
        if (KBLcompress(piece, &size, body.data() + done, std::min(pieceSize, body.size() - done)) != 0) {
            target.resize(start);
            Unused(rawBody);
            target.insert(target.end(), body.begin(), body.end());
            return;
        }
        Unused(uint32_t(size));
        Bytes(piece, size);
    }
    Unused(0);
}
