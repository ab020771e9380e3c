// Reads and writes the records of a drawing of the earlier version: one function of an object does both. Writing
// changes no object, since views paint them on their threads meanwhile. The archive keeps its first error; after it
// everything read is 0, nothing is written, and whoever asked for the whole looks once.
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
    noObject = 0xC0000003,     // a node without one
    unknownClass = 0xC0000004, // or one that doesn't belong in this place
    wrongKind = 0xC0010005,    // of record; also one that is cut off or longer than the one around it
    notReserved = 0xC0010006,  // a word of the header that has to be 0
    damaged = 0xC0010007,      // the fields of an object
};

// Of a record that was just entered.
struct RecordNote {
    const char* stream;
    uint32_t kind;           // 3 object, 4 list, 5 node
    int depth;               // 0 = outermost
    uint32_t code, version;  // of an object
    uint32_t count;          // of a list's nodes
    const std::string* name; // of a node
    size_t length;           // in the file, packed or not
};

// What concerns all objects that are read or written together.
struct ArchiveContext {
    CV3DocData* document = nullptr; // belongs to what is read
    bool selectedOnly = false;      // writes the selected objects alone
    bool isCopying = false;         // reads copies of objects that stay: what they share gets new uses
    bool neutralNames = false; // writes names that old versions gave in their language as today's, and old fonts too
    bool keepsPreview = false; // the small picture stays that of the last save
    // Called for each graphic object with the part that is done, 0 to 1. False: the user has had enough.
    std::function<bool(double)> progress;
    size_t objects = 0, objectsDone = 0;
    std::function<void(const RecordNote&)> observe;
    const char* stream = ""; // its name
};

class CV3Archive {
public:
    // Only outermost records are packed.
    enum class Packing { plain, packed };
    enum Kind : uint32_t { object = 3, list = 4, node = 5, endMarker = 0xFFFFFFFF };

    CV3Archive() = default;                                                 // writes
    explicit CV3Archive(std::span<const uint8_t> from, size_t position = 0) // reads; the bytes must outlive it
        : loading(true)
        , source(from)
        , at(position)
        , limit(from.size()) {}

    ArchiveContext context;
    bool IsLoading() const { return loading; }
    bool Failed() const { return failure != ArchiveCode::done; }
    ArchiveCode GetError() const { return failure; }
    ArchiveCode TakeError() { return std::exchange(failure, ArchiveCode::done); } // and goes on where the record began
    void Fail(ArchiveCode code) {
        if (!Failed()) failure = code;
    }
    void Step(); // an object is done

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
    // Lengths and places in document units. Those of a damaged file come within reach.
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
    void Text(std::string& text);     // one byte a letter in the file, by the code page of old texts
    void Counted(std::string& bytes); // behind their length
    // A block whose length is known. One of another length is passed over, and false the answer.
    bool Block(void* data, size_t size);
    // How many things follow, each of at least so many bytes: more than there can be are an error, and the answer is 0.
    size_t Count(size_t own, size_t bytesEach);
    size_t Fitting(size_t count, size_t bytesEach); // the same for a count that was read otherwise
    size_t GetPosition() const { return at; }
    size_t GetLeft() const { return limit - at; } // within the record that is read

    // An object whose class is known.
    void Record(CV3Persistent& object, Packing packing = Packing::plain);
    // One of any class below the given one, made by its type code. Writing needs an object.
    template <typename Class>
    void Record(std::unique_ptr<Class>& object, Packing packing = Packing::plain) {
        exchange(object, packing);
    }
    template <typename Class>
    void Record(std::shared_ptr<Class>& object, Packing packing = Packing::plain) {
        exchange(object, packing);
    }
    // With tags only nodes that have one of them are written.
    template <typename Class>
    void List(CV3List<Class>& nodes, uint16_t tags = 0, Packing packing = Packing::plain);
    // A whole list that nobody here understands, to be written back.
    void KeptList(std::string& record);

    struct Header {
        uint32_t length = 0, format = 0, kind = 0, reserved = 0;
    };
    // Looks at the next record; without one that is whole there is an error.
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
    // Runs the body within a record, whose end bounds it. After a failure a reader stands where the record began.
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
