// A page with a text, for tests of text tools.
#pragma once

#include "drawing/document/object_record.h"
#include "drawing/objects/style_transport.h"
#include "drawing/objects/text_engine.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/test_page.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/shapes/test_values.h"
#include "drawing_tools/texts/text_record.h"

// Adds a text with letters of 20 points, which are 14 pixels high.
inline void addText(const TestPage& page, std::string_view characters, const RECT& pixels = {40, 50, 200, 200}) {
    const ShapeImport import(*page.document);
    int32_t font = -1, paragraph = -1, text = -1;
    styleTransportFont(&font, import.file(), import.target(), 0, "Liberation Sans", 0, 20, 1, blackFill, -1);
    styleTransportParagraph(&paragraph, import.file(), import.target(), 0, 0, 1, font);
    styleTransportText(&text, import.file(), import.target(), 0, characters, paragraph);
    // The text stands in a frame, so there is no path to give.
    auto record = makeTextRecord(frameAround(page.at(pixels)), TextPlace::inFrame, nullptr, text);
    EXPECT_EQ(import.add(1, record.header()), S_OK);
}

// A test page that also stands in for the user interface: the two TestValues are built on the
// managers of the document and of the view, so tests can invoke commands and look up the values
// that tools show.
struct TextPage : TestPage {
    TextPage() {
        document->GetUIManager(ofDocument.out());
        view->GetViewUIManager(ofView.out(), true);
        commands = Holder<TestValues>::take(new TestValues(*ofDocument, UIStates::document));
        viewCommands = Holder<TestValues>::take(new TestValues(*ofView, UIStates::view));
    }
    // Reads what is stored in the document, not what a running tool still holds. An object without
    // a text gives "none", so a test can also see that a curve has come back.
    std::string characters() const {
        char* const read = textExtractPlainTextFromHSTYLE(document.get(), selectedObject()->GetStyle(textRole));
        const std::string copy = read ? read : "none";
        KmfFreeLoadedString(read);
        return copy;
    }
    void switchOn(int item) const { switchCommand(ofDocument.get(), UIStates::document, item, 1, true); }
    // Declared before the values that are built on them, so they are released after them.
    Holder<IVnxUIManager> ofDocument, ofView;
    Holder<TestValues> commands, viewCommands;
};

// The result is valid as long as `record`.
inline tagTEXTPLACEMENT place(const TextPage& page, std::optional<RecordBlock>& record) {
    // The styles are left out, as only the geometry and the flags are of interest here.
    EXPECT_EQ(readObject(*page.selectedObject(), recordParagraphText, IVnxDrawObject::withoutStyles, record), S_OK);
    tagTEXTPLACEMENT read;
    EXPECT_EQ(textPreparePlacement(&read, record->header()), S_OK);
    return read;
}
