// Reads and writes the records of a drawing of the earlier version; one function of each class does both. Writing
// changes no object, since views may be painting them on their threads. The archive keeps its first error. After it,
// reads return 0 and nothing is written, so callers check for errors only once, at the end.
#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "v3_engine/base/bounds.h"
#include "v3_engine/base/list.h"
#include "v3_engine/base/persistent.h"

class CV3DocData;

enum class ArchiveCode : uint32_t {
    done = 0,
    cancelled = 0x10009,
    noObject = 0xC0000003,     // a node without an object
    unknownClass = 0xC0000004, // no class has the type code, or not one that is allowed here
    wrongKind = 0xC0010005,    // another kind of record, or one that is longer than the record around it or the file
    notReserved = 0xC0010006,  // a word of the header that has to be 0
    damaged = 0xC0010007,      // invalid fields of an object
};

// Describes a record that was just entered.
struct RecordNote {
    const char* stream;
    uint32_t kind;           // 3 object, 4 list, 5 node
    int depth;               // 0 = outermost
    uint32_t code, version;  // of an object
    uint32_t count;          // of a list's nodes
    const std::string* name; // of a node
    size_t length;           // bytes in the file, packed or not
};

// Options and state shared by all objects that are read or written together.
struct ArchiveContext {
    CV3DocData* document = nullptr; // the document that the objects belong to
    bool selectedOnly = false;      // writes only the selected objects
    bool isCopying = false;         // reads copies while the originals stay: adds uses of the values that they share
    bool neutralNames = false;      // writes standard names of layers, styles and fonts in place of localised ones
    bool keepsPreview = false;      // writes the preview of the last save again
    // Called after each graphic object with the completed part, 0 to 1. False: the user has cancelled.
    std::function<bool(double)> progress;
    size_t objects = 0, objectsDone = 0;
    std::function<void(const RecordNote&)> observe;
    const char* stream = ""; // name of the stream
};

class CV3Archive {
public:
    // Only outermost records are packed.
    enum class Packing { plain, packed };
    enum Kind : uint32_t { object = 3, list = 4, node = 5, endMarker = 0xFFFFFFFF };

    CV3Archive() = default; // for writing
    // For reading; the bytes must outlive the archive.
    explicit CV3Archive(std::span<const uint8_t> from, size_t position = 0)
        : loading(true)
        , source(from)
        , at(position)
        , limit(from.size()) {}

    ArchiveContext context;
    bool IsLoading() const { return loading; }
    bool Failed() const { return failure != ArchiveCode::done; }
    ArchiveCode GetError() const { return failure; }
    // Clears it, and reading continues where the failed record began.
    ArchiveCode TakeError() { return std::exchange(failure, ArchiveCode::done); }
    void Fail(ArchiveCode code) {
        if (!Failed()) failure = code;
    }
    void Step(); // called after each graphic object; reports the progress

    // Fields as wide as their type: 8 to 64 bits, numbers and enums.
    template <typename Type>
    void Value(Type& value) {
        static_assert(std::is_arithmetic_v<Type> || std::is_enum_v<Type>);
        static_assert(!std::is_same_v<Type, bool>, "Flag() knows how wide it is");
        Bytes(&value, sizeof value);
    }
    template <typename... Types>
    void Values(Types&... values) {
        (Value(values), ...);
    }
    void Flag(bool& value); // 32 bits
    // Lengths and positions in document units. Values of damaged files are limited to the valid range.
    template <typename... Units>
    void Lengths(Units&... units) {
        Values(units...);
        if (loading) ((units = withinReach(units)), ...);
    }
    template <typename... Points>
    void Places(Points&... points) {
        (Lengths(points.x, points.y), ...);
    }
    void Unused(uint32_t written = 0);
    void Bytes(void* data, size_t size);
    void Text(std::string& text);     // one byte per character in the file, in the code page of old texts
    void Counted(std::string& bytes); // preceded by their length
    // A block preceded by its size. If it has another size than this, it is skipped, and the result is false.
    bool Block(void* data, size_t size);
    // The number of items that follow, each of at least `bytesEach` bytes. If the record has no room for so many, that
    // is an error, and the result is 0.
    size_t Count(size_t own, size_t bytesEach);
    size_t Fitting(size_t count, size_t bytesEach); // the same check for a count that was read in another way
    size_t GetPosition() const { return at; }
    size_t GetLeft() const { return limit - at; } // in the record that is being read

    // An object whose class is known.
    void Record(CV3Persistent& object, Packing packing = Packing::plain);
    // An object of the given class or a derived one, created by its type code. It must not be null when written.
    template <typename Class>
    void Record(std::unique_ptr<Class>& object, Packing packing = Packing::plain) {
        exchange(object, packing);
    }
    template <typename Class>
    void Record(std::shared_ptr<Class>& object, Packing packing = Packing::plain) {
        exchange(object, packing);
    }
    // With tags, only nodes that have at least one of them are written.
    template <typename Class>
    void List(CV3List<Class>& nodes, uint16_t tags = 0, Packing packing = Packing::plain);
    // A whole list whose contents this engine doesn't know, kept to be written back.
    void KeptList(std::string& record);

    struct Header {
        uint32_t length = 0, format = 0, kind = 0, reserved = 0;
    };
    // Reads the header of the next record and stays before it. An incomplete record is an error.
    Header PeekHeader();
    void SkipRecord();
    void EndMarker();

    std::vector<uint8_t> TakeBytes() { return std::move(target); } // what was written

private:
    using Fits = bool (*)(const CV3Persistent&);
    template <typename Class>
    static bool isA(const CV3Persistent& object) {
        return dynamic_cast<const Class*>(&object);
    }
    template <typename Pointer>
    void exchange(Pointer& object, Packing packing) {
        using Class = typename Pointer::element_type;
        if (!loading) return object ? Record(*object, packing) : Fail(ArchiveCode::noObject);
        object = std::unique_ptr<Class>(static_cast<Class*>(readObject(isA<Class>).release()));
    }
    std::unique_ptr<CV3Persistent> readObject(Fits fits);
    void enterObject(CV3Persistent& object);
    void inNode(std::string& name, const std::function<void()>& body);
    // Runs the body within a record, whose end limits what can be read. After a failure, reading stays at the start of
    // the record.
    void inRecord(Kind kind, Packing packing, const std::function<void()>& body);
    void readRecord(Kind kind, const std::function<void()>& body);
    void readPacked(const std::function<void()>& body);
    void pack(size_t start);
    void observe(uint32_t code, uint32_t version, size_t count, const std::string* name);

    ArchiveCode failure = ArchiveCode::done;
    bool loading = false, isUnpacked = false;
    std::span<const uint8_t> source;
    std::vector<uint8_t> target;
    size_t at = 0, limit = 0;
    int depth = 0;
    Header current; // of the record that is being entered
};

template <typename Class>
void CV3Archive::List(CV3List<Class>& nodes, uint16_t tags, Packing packing) {
    inRecord(list, packing, [&] {
        std::vector<std::shared_ptr<CV3Node<Class>>> written;
        if (!loading)
            std::ranges::copy_if(nodes, std::back_inserter(written),
                                 [&](const auto& node) { return !tags || node->tags & tags; });
        const size_t count = Count(written.size(), sizeof(Header));
        observe(0, 0, count, nullptr);
        for (size_t i = 0; i < count && !Failed(); ++i) {
            std::string name = loading ? std::string() : written[i]->name;
            std::shared_ptr<Class> object = loading ? nullptr : written[i]->object;
            inNode(name, [&] { Record(object); });
            if (loading && object) nodes.Append(std::move(object)).name = std::move(name);
        }
    });
}
