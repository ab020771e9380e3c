// Fuzz test for page templates: drawings from anywhere, whose layers have a meaning.
#include <cstring>

#include "common/components/component_calls.h"
#include "common/components/drawing_library.h"
#include "drawing/files/native_file.h"
#include "photo_browser/layouts/page_template.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // The folder, the path and the state of the library are set up in the first run and shared by
    // the later ones; each input overwrites the same file.
    static const TestFolder folder;
    static const std::string path = folder.path + "/page.kmp";
    static const bool hasLibrary = bool(DrawingLibrary::open());
    NativeHeader head;
    if (!hasLibrary || size < sizeof head) return 0;
    // The leading bytes of the input are replaced by a header made here with the real file size,
    // so the fuzzer's changes matter only in the data behind it. Inputs shorter than a header have
    // returned above, since the length of the rest would wrap around.
    head.fileSize = uint32_t(size);
    auto file = File::open(path, FileMode::create);
    if (!file || !file->write(&head, sizeof head) || !file->write(data + sizeof head, size - sizeof head) ||
        !file->close())
        return 0;
    Holder<IVnxLibraryServices> services;
    Holder<IUnknown> made;
    KceCreateInstance(CLSID_VnxLibraryServices, nullptr, 1, IVnxLibraryServices::iid, services.outVoid());
    services->CreateDocument(made.out(), nullptr, nullptr);
    const auto target = Holder<IVnxDocument>::query(made.get());
    if (const auto layout = CPageTemplate::Open(*services, path, target)) layout->texts.Paste(*target, 1);
    DrawTemplate(*services, path);
    return 0;
}
