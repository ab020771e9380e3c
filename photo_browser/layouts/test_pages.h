// For tests and benchmarks: pages made from the program's own templates.
#pragma once

#include <gtest/gtest.h>

#include "browser_core/thumbnails/test_pictures.h"
#include "common/components/drawing_library.h"
#include "common/drawing/printing.h"
#include "photo_browser/layouts/publish_sheet.h"
#include "photo_browser/widgets/test_widgets.h"

struct TestPages {
    TestPages() {
        loadSkinAndTexts(); // the layers are found by their translated names
        EXPECT_TRUE(DrawingLibrary::open());
        composer.emplace(core.cache);
        EXPECT_TRUE(composer->Initialize());
    }
    // The composer has to go before the library is closed. Left to the members' own destruction,
    // it would go only after this body, with the library already closed.
    ~TestPages() {
        composer.reset();
        DrawingLibrary::close();
    }
    static std::string templateFile(const std::string& name) {
        return CPublishSheet::GetTemplateFolder() + "/" + name + ".KPT/page.kmp";
    }
    // A failed export is recorded as a test failure, but the path is returned all the same. Each
    // call writes to the same file name.
    std::string exportPdf() const {
        const std::string path = folder.path + "/pages.pdf";
        EXPECT_EQ(Holder<IVnxDocumentFile>::query(composer->GetDocument())->ExportPdf(path.c_str(), {}), S_OK);
        return path;
    }

    // Declared before the composer, which works with core.cache and so must be destroyed first.
    const TestFolder folder;
    const CoreWithCache core;
    std::optional<CPublishComposer> composer;
};
