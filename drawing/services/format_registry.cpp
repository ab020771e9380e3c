/*
 * Keeps the list of file formats and finds the one that fits a file, a stream or an extension.
 * ieRegisterFormat() inserts formats by rank, and the searches walk a filtered copy of the list in
 * this order, so the first match is the preferred one. Formats are asked to recognise data only
 * after the lock is released. Searches return S_FALSE if nothing fits, which passes SUCCEEDED(),
 * so callers must compare with S_OK.
 */
#include "drawing/services/format_registry.h"

#include <algorithm>
#include <cstring>
#include <mutex>
#include <vector>

#include "drawing/services/format_enumerator.h"
#include "drawing/services/library.h"
#include "platform/base/exported.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace {
// The flags and the native mark are read once, when the format is registered; later changes in the
// format have no effect here.
struct Entry {
    Holder<IVnxFormat> format;
    uint32_t flags;
    bool isNative;
};
using Entries = std::vector<Entry>;

struct Registry {
    std::mutex lock;
    Entries entries;
};
Registry& registry() {
    // Made on first use and never deleted, so no destructor of a format runs from here when the
    // process ends. ieReleaseAllFormats() empties the list.
    static auto* formats = new Registry;
    return *formats;
}
// Returns a copy, since formats may be added or removed while callers use the list.
Entries registered(uint32_t flag = 0) {
    std::lock_guard guard(registry().lock);
    Entries found = registry().entries;
    // All bits of `flag` must be set; 0 keeps every entry.
    std::erase_if(found, [&](const Entry& entry) { return (entry.flags & flag) != flag; });
    return found;
}

int scoreOf(const Entry& entry) {
    const uint32_t category = entry.format->GetCategory();
    // Each weight is larger than the sum of those after it, so the native mark decides first, then
    // the category bits 2, 1, 4 and 8 in this order. A native format with bits 1 and 2 gets 11100,
    // one that isn't native at most 1111.
    return (entry.isNative ? 10000 : 0) + (category & 2 ? 1000 : 0) + (category & 1 ? 100 : 0) +
           (category & 4 ? 10 : 0) + (category & 8 ? 1 : 0);
}

// Compares the extension with the end of each entry in the list.
bool matchesExtension(const std::string& path, const char* list) {
    if (!list) return false;
    const std::string extension = path::extension(path);
    const std::string_view all = list;
    // The sum is compared instead of a difference, which would wrap around for an extension longer
    // than the list.
    for (size_t at = 0; at + extension.size() <= all.size(); ++at) {
        const size_t end = at + extension.size();
        if ((end == all.size() || all[end] == ';') && equalAsciiNoCase(all.substr(at, extension.size()), extension))
            return true;
    }
    // A path without an extension matches every list except null. findForFile() then leaves the
    // decision to the probe; ieFindFilterByExtension() takes the first format with a list.
    return extension.empty();
}

HRESULT collect(const char* (IVnxFormat::*textOf)(uint32_t), char separator, uint32_t subIndex, uint32_t categories,
                uint32_t flags, char* text, uint32_t* size) {
    if (!size) return E_INVALIDARG;
    // Leaves a valid empty text if nothing is found.
    if (text && *size > 0) *text = 0;
    if (registered().empty()) return S_FALSE;
    std::string all;
    for (const Entry& entry : registered(flags)) {
        // One common bit in `categories` is enough. `textOf` is the method that supplies the list,
        // for extensions or for filter texts.
        const char* own = entry.format->GetCategory() & categories ? (entry.format.get()->*textOf)(subIndex) : nullptr;
        if (!own) continue;
        const std::string next = all + own + separator;
        // The final zero needs a byte too: 5 characters need a size of 6. On failure `text` keeps
        // the entries that did fit.
        if (text && next.size() >= *size) return E_INVALIDARG;
        all = next;
        if (text) std::memcpy(text, all.c_str(), all.size() + 1);
    }
    // Without a buffer, only the needed size is returned, and the result is S_FALSE even if there
    // are entries. The separator also follows the last entry: "a" and "b" become "a;b;", so the
    // size is 5.
    if (!text) *size = uint32_t(all.size() + 1);
    return text && !all.empty() ? S_OK : S_FALSE;
}

enum class Found { no, byStream, byPath };

// Fails if the file can't be opened. `found` tells how the format has recognised it.
HRESULT probeFile(const Entry& entry, const char* path, Found& found) {
    found = Found::no;
    CSourceRef source;
    if (entry.flags & IVnxFormat::usesStreams) {
        // Only formats that use streams open the file here; the others get just the path.
        if (const HRESULT result = source.OpenReadStream(path); FAILED(result)) return result;
        if (entry.format->Probe(&source) == 0) found = Found::byStream;
        // The path is a second attempt, only for formats that ask for it and haven't recognised
        // the stream.
        if (found != Found::no || !(entry.flags & IVnxFormat::probesPathToo)) return S_OK;
    }
    source.SetPath(path);
    if (entry.format->Probe(&source) == 0) found = Found::byPath;
    return S_OK;
}

HRESULT findForFile(uint32_t flag, const char* path, CLSID* id, CSourceRef* source) {
    if (!path || !id) return E_INVALIDARG;
    *id = {};
    if (source) source->Free();
    return exported(
        [&] {
            for (const Entry& entry : registered(flag)) {
                // Compared first, so that files aren't opened for formats that can't match.
                if (!matchesExtension(path, entry.format->GetExtensions(0))) continue;
                Found found = Found::no;
                // A file that can't be opened ends the whole search, not just the attempt with
                // this format.
                if (const HRESULT result = probeFile(entry, path, found); FAILED(result)) return result;
                if (found == Found::no) continue;
                const HRESULT result = entry.format->GetFilterClsid(id);
                if (!source || FAILED(result)) return result;
                // The caller gets the source in the form in which the format has recognised it.
                // The stream is opened anew, since the probed one belonged to probeFile().
                if (found == Found::byStream) return source->OpenReadStream(path);
                source->SetPath(path);
                return S_OK;
            }
            return S_FALSE;
        },
        E_OUTOFMEMORY);
}

// Made on first use, so LibraryFormats objects can add to it in any order of static
// initialisation.
std::vector<MakeFormat>& ownFormats() {
    static auto* all = new std::vector<MakeFormat>;
    return *all;
}
} // namespace

std::string typeInDialogs(const std::string& name, const std::string& extensions) {
    // "Picture" and ".jpg;.jpeg" become "Picture|*.jpg;*.jpeg": the first star is added here, the
    // others after each semicolon.
    std::string type = name + "|*";
    for (const char character : extensions)
        type += character == ';' ? ";*" : std::string(1, character);
    return type;
}

LibraryFormats::LibraryFormats(std::initializer_list<MakeFormat> formats) {
    ownFormats().insert(ownFormats().end(), formats);
}
HRESULT LibraryFormats::registerAll() {
    for (const MakeFormat make : ownFormats())
        if (const auto format = make())
            if (const HRESULT result = ieRegisterFormat(format.get(), nullptr); FAILED(result)) return result;
    return S_OK;
}

HRESULT ieRegisterFormat(IVnxFormat* format, void** handle) {
    if (!isLibraryThread()) return E_UNEXPECTED;
    if (!format) return E_INVALIDARG;
    return exported(
        [&] {
            const char* tag = format->GetVersionTag();
            Entry added{format, format->GetFlags(), tag && !std::strcmp(tag, "KMF40")};
            // Calculated before the lock is taken and before `added` is moved away.
            const int score = scoreOf(added);
            std::lock_guard guard(registry().lock);
            Entries& all = registry().entries;
            // Keeps the list sorted from the highest to the lowest score. A new format goes before
            // those with the same score, so the latest one is preferred. GetCategory() of the
            // other formats runs under the lock here and mustn't call back into this registry,
            // since the mutex isn't recursive.
            all.insert(std::ranges::find_if(all, [&](const Entry& entry) { return scoreOf(entry) <= score; }),
                       std::move(added));
            // The handle is the format pointer itself, without a reference of its own.
            if (handle) *handle = format;
            return S_OK;
        },
        E_OUTOFMEMORY);
}

void ieReleaseAllFormats() {
    Entries released; // destroyed after unlocking, since destructors of formats may call any function
    // Must be declared after `released`: locals are destroyed in reverse order, so this unlocks
    // first.
    std::lock_guard guard(registry().lock);
    std::swap(released, registry().entries);
}

HRESULT ieGetExtensionList(uint32_t subIndex, uint32_t categories, uint32_t flags, char* text, uint32_t* size) {
    return exported([&] { return collect(&IVnxFormat::GetExtensions, ';', subIndex, categories, flags, text, size); },
                    E_OUTOFMEMORY);
}
HRESULT ieGetFilterList(uint32_t subIndex, uint32_t categories, uint32_t flags, char* text, uint32_t* size) {
    return exported([&] { return collect(&IVnxFormat::GetFilterText, '|', subIndex, categories, flags, text, size); },
                    E_OUTOFMEMORY);
}

HRESULT ieGetNativeFormatClsid(CLSID* id) {
    if (!id) return E_INVALIDARG;
    for (const Entry& entry : registered())
        if (entry.isNative) return entry.format->GetFilterClsid(id);
    return E_FAIL;
}

HRESULT ieEnumFormats(int type, const CSourceRef* source, IVnxEnumFilterClsid** ids, IVnxEnumFormat** formats) {
    // Indexed by `type`, so the order must follow its values. Types with 0 take all entries;
    // native formats are picked in the loop instead.
    constexpr uint32_t flags[] = {0,
                                  0,
                                  IVnxFormat::imports,
                                  IVnxFormat::listed,
                                  IVnxFormat::readsData,
                                  IVnxFormat::writesData,
                                  IVnxFormat::opens,
                                  IVnxFormat::saves,
                                  0};
    if (ids) *ids = nullptr;
    if (formats) *formats = nullptr;
    // Must come before `flags` is indexed.
    if (type < allFormats || type > nativeFormats) return E_INVALIDARG;
    return exported(
        [&] {
            std::vector<CLSID> foundIds;
            std::vector<Holder<IVnxFormat>> found;
            for (const Entry& entry : registered(flags[type])) {
                if ((type == nativeFormats && !entry.isNative) || (source && entry.format->Probe(source) != 0))
                    continue;
                // Both lists get an item for each format, so the same position means the same
                // format in both enumerators.
                entry.format->GetFilterClsid(&foundIds.emplace_back());
                found.push_back(entry.format);
            }
            if (ids) *ids = new FormatEnumerator<IVnxEnumFilterClsid, CLSID>(std::move(foundIds));
            if (formats)
                *formats = new FormatEnumerator<IVnxEnumFormat, Holder<IVnxFormat>, IVnxFormat*>(std::move(found));
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT ieFindOpenFilterForFile(const char* path, CLSID* id, CSourceRef* source) {
    return findForFile(IVnxFormat::opens, path, id, source);
}
HRESULT ieFindImportFilterForFile(const char* path, CLSID* id, CSourceRef* source) {
    return findForFile(IVnxFormat::imports, path, id, source);
}

HRESULT ieFindFilterForStream(IUnknown* from, CLSID* id, CSourceRef* source, intptr_t option) {
    if (!from || !id) return E_INVALIDARG;
    *id = {};
    return exported(
        [&] {
            CSourceRef given;
            given.SetStream(from);
            for (const Entry& entry : registered(IVnxFormat::readsData)) {
                if (entry.format->Probe(&given) != 0) continue;
                // An option of 0 means that there is none to check; otherwise the format must
                // accept it too.
                if (option != 0 && entry.format->CheckOption(option) != 0) continue;
                const HRESULT result = entry.format->GetFilterClsid(id);
                // `source` is only written on success and keeps its old content otherwise, unlike
                // in the searches by path, which empty it first.
                if (source && SUCCEEDED(result)) *source = given;
                // Other success codes become S_OK, so S_FALSE can only mean that no format was
                // found.
                return FAILED(result) ? result : S_OK;
            }
            return S_FALSE;
        },
        E_OUTOFMEMORY);
}

HRESULT ieFindFilterByExtension(const char* path, CLSID* id, CSourceRef* source) {
    if (!path || !id) return E_INVALIDARG;
    *id = {};
    if (source) source->Free();
    return exported(
        [&] {
            for (const Entry& entry : registered(IVnxFormat::saves)) {
                // Only the extension counts and nothing is probed, since the file is about to be
                // written.
                if (!matchesExtension(path, entry.format->GetExtensions(0))) continue;
                const HRESULT result = entry.format->GetFilterClsid(id);
                if (!source || FAILED(result)) return result;
                // The file is created here, in the way that the format will write it.
                return entry.flags & IVnxFormat::usesStreams ? source->CreateFileStream(path)
                                                             : source->CreateFile(path);
            }
            return S_FALSE;
        },
        E_OUTOFMEMORY);
}

uint32_t ieGetImportDataObjectFormatArray(tagVnxFormatDescriptor* formats, uint32_t room) {
    return exported([&] {
        uint32_t total = 0;
        for (const Entry& entry : registered()) {
            if (formats && total == room) break;
            // `total` is both the count and the next free place. A format may report more than
            // fits, so its number is limited to the remaining room: with room for 5 and formats of
            // 3 and 4, the total is 3 + 2 = 5, and `room - total` can't wrap around. Without an
            // array, the full numbers are added up.
            total += formats ? std::min(entry.format->GetImportDataObjectFormats(formats + total, room - total),
                                        room - total)
                             : entry.format->GetImportDataObjectFormats(nullptr, 0);
        }
        return total;
    });
}
