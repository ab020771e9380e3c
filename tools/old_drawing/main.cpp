// Reads drawings of the earlier version, and saves them again.
//   old_drawing FILE            lists its streams and records
//   old_drawing FILE copy NEW   loads the drawing and saves it as another file
//   old_drawing FILE page 2 OUT.png, .wmf or .emf
//   old_drawing FILE print OUT.pdf
//   old_drawing FILE window
#include <cstdio>
#include <string>
#include <vector>

#include <fmt/format.h>

#include "common/components/drawing_library.h"
#include "tools/old_drawing/pages.h"
#include "tools/old_drawing/printing.h"
#include "tools/old_drawing/window.h"
#include "v3_engine/document/document.h"

namespace {
// Codes that aren't in the table of persistent classes still get a line in the listing, as
// "unknown".
const char* nameOf(const RecordNote& note) {
    const PersistentRow* row = findPersistentClass(note.code);
    return row ? row->name : "unknown";
}

// Runs as the observer of the document's context, so the lines appear in the order in which
// loading reports the records. The depth sets the indent: depth 0 gives 2 spaces, depth 3 gives 8.
void printRecord(const RecordNote& note) {
    if (note.depth == 0) fmt::print("{}\n", note.stream);
    const std::string indent(size_t(note.depth) * 2 + 2, ' ');
    if (note.kind == CV3Archive::object)
        fmt::print("{}{} {}, version {}\n", indent, note.code, nameOf(note), note.version);
    if (note.kind == CV3Archive::list) fmt::print("{}list of {}\n", indent, note.count);
    if (note.kind == CV3Archive::node)
        fmt::print("{}node{}\n", indent, note.name->empty() ? "" : " \"" + *note.name + '"');
}

// Calls itself for each inner storage that can be opened and passes the path so far, ending in a
// slash. A stream "b" in a storage "a" is thus printed as "a/b".
void printElements(IStorage& storage, const std::string& above) {
    Holder<IEnumSTATSTG> elements;
    if (FAILED(storage.EnumElements(elements.out()))) return;
    for (STATSTG element; elements->Next(1, &element, nullptr) == S_OK;) {
        const std::string path = above + element.name;
        if (element.type == STGTY_STREAM) {
            fmt::print("{:>9} {}\n", element.cbSize, path);
            continue;
        }
        Holder<IStorage> inner;
        // Structured storage requires exclusive sharing for an inner storage, unlike the file
        // itself, which main opens with another sharing mode.
        if (SUCCEEDED(storage.OpenStorage(element.name, STGM_READ | STGM_SHARE_EXCLUSIVE, inner.out())))
            printElements(*inner, path + '/');
    }
}

HRESULT save(CV3Document& document, const char* path) {
    Holder<IStorage> file;
    // In transacted mode nothing reaches the new file before Commit, so a failed save must not get
    // that far.
    const uint32_t mode = STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE | STGM_TRANSACTED;
    HRESULT result = StgCreateDocfile(path, mode, file.out());
    // False tells the document that this storage isn't the one it was loaded from, so it can't
    // count on data that is already there.
    if (SUCCEEDED(result)) result = document.Save(file.get(), false);
    return SUCCEEDED(result) ? file->Commit(0) : result;
}

struct StartedLibrary { // contains the texts of the marks around pages
    StartedLibrary() { (void)DrawingLibrary::open(); }
    ~StartedLibrary() { DrawingLibrary::close(); }
};
} // namespace

// Returns 2 for a wrong command line, 1 after a failure and 0 otherwise. Each step below runs only
// while result is still a success, so the first error is the one that is printed.
int main(int count, char** arguments) {
    // Leaves out the program's own name, so words[0] is the drawing and words[1] the command. The
    // commands get what follows these two.
    const std::vector<std::string> words(arguments + 1, arguments + count);
    const bool copies = words.size() == 3 && words[1] == "copy";
    const bool paints = words.size() >= 4 && words[1] == "page";
    const bool prints = words.size() >= 3 && words[1] == "print";
    const bool shows = words.size() >= 2 && words[1] == "window";
    const bool lists = words.size() == 1;
    if (!lists && !copies && !paints && !prints && !shows) {
        fmt::print(stderr, "old_drawing FILE\nold_drawing FILE copy NEW\n{}{}{}", pageUsage, printUsage, windowUsage);
        return 2;
    }
    // Declared before the document, and therefore destroyed after it: the library stays open as
    // long as the document lives.
    const StartedLibrary library;
    Holder<IStorage> file;
    HRESULT result = StgOpenStorage(words[0], STGM_READ | STGM_SHARE_DENY_WRITE, file.out());
    const auto document = Holder<CV3Document>::take(new CV3Document);
    if (lists && SUCCEEDED(result)) {
        printElements(*file, "");
        // Has to be set before Load, which is what reports the records.
        document->context.observe = printRecord;
    }
    if (SUCCEEDED(result)) result = document->Load(file.get());
    if (SUCCEEDED(result) && copies) result = save(*document, words[2].c_str());
    if (SUCCEEDED(result) && paints && !writePage(words[0], *document->GetData(), std::span(words).subspan(2)))
        result = E_FAIL;
    if (SUCCEEDED(result) && prints) result = printDrawing(words[0], *document->GetData(), std::span(words).subspan(2));
    if (SUCCEEDED(result) && shows && !showDrawing(words[0], *document, std::span(words).subspan(2))) result = E_FAIL;
    // Puts the listing out before an error is written to the other stream, so that the two don't
    // appear in the wrong order.
    std::fflush(stdout);
    if (FAILED(result)) fmt::print(stderr, "{}: error {:#010x}\n", words[0], uint32_t(result));
    return FAILED(result);
}
