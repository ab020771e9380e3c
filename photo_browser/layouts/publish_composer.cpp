/*
 * Keeps a drawing document in step with `placed`, a list with one slot for each place of each
 * page. Initialize() attaches the drawing library, and OpenTemplate() makes the document and its
 * first page; pages added later are prepared in the same way, by pasting the template's texts and
 * inserting empty slots. Texts are expanded from the patterns given to SetTexts(), written to the
 * objects of a layer and shortened until they fit. Finally, OpenInEditor() hands the document over
 * and empties the composer.
 */
#include "photo_browser/layouts/publish_composer.h"

#include <algorithm>
#include <tuple>

#include "KPX5Res_page_wizard_ids.h"
#include "common/components/component_calls.h"
#include "common/drawing/selection.h"
#include "drawing/document/guidelines.h"
#include "drawing/document/object_record.h"
#include "drawing/document/object_records.h"
#include "drawing/document/record_block.h"
#include "drawing/objects/text_engine.h"
#include "drawing/services/tool_events.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/info_template.h"
#include "platform/base/locale.h"
#include "platform/base/text.h"
#include "platform/base/time.h"

namespace ids = KPX5Res_ids;

// The pages are released while the library is still attached. The listener holds a pointer to this
// composer, so it has to be removed before the composer is gone.
CPublishComposer::~CPublishComposer() {
    Reset();
    if (!services) return;
    if (listener) services->RemoveListener(listener);
    services->ThreadDetach();
}

Result<void> CPublishComposer::Initialize() {
    constexpr uint32_t insideProcess = 1;
    const Error failure{E_FAIL, GetAppText(ids::PagesNotStarted)};
    KceCreateInstance(CLSID_VnxLibraryServices, nullptr, insideProcess, IVnxLibraryServices::iid, services.outVoid());
    if (!services) return failure;
    if (FAILED(services->ThreadAttach())) {
        // Without services the destructor returns early and doesn't detach a thread that was never
        // attached.
        services.reset();
        return failure;
    }
    const auto hear = [](void* self, IUnknown* source, uint32_t code, void* data) {
        if (code == ToolEvent::drawMarks)
            static_cast<const CPublishComposer*>(self)->drawMarks(source, *static_cast<const MarksEvent*>(data));
    };
    const HRESULT result = services->AddListenerEx(hear, this, IVnxLibraryServices::hearsFeedback, &listener);
    return FAILED(result) ? failure : Result<void>();
}

void CPublishComposer::Reset() {
    // The reader is stopped first, since ExpectPictures() gave it the style table of the document
    // released below. The texts and their time are kept for the next template.
    reader.Stop();
    placed.clear();
    layout = {};
    undo.reset();
    document.reset();
    savedAs.clear();
    current = -1;
}

bool CPublishComposer::ReplacePages(const std::function<bool()>& make) {
    // Everything is moved out, so `make` starts without pages or texts and has to set the texts
    // itself. If it fails, its remains are removed before the old state returns. The marked place
    // isn't restored and stays -1.
    auto before = std::tuple(std::move(document), std::move(savedAs), std::move(undo), std::move(layout),
                             std::move(placed), std::move(texts), time);
    Reset();
    if (make()) return true;
    Reset();
    std::tie(document, savedAs, undo, layout, placed, texts, time) = std::move(before);
    return false;
}

void CPublishComposer::SetTexts(Texts newTexts) {
    texts = std::move(newTexts);
    // The time is taken once, so that all pages show the same one, however long the work takes.
    time = GetLocalTime();
}

Result<void> CPublishComposer::OpenTemplate(const std::string& path) {
    Reset();
    Holder<IUnknown> created;
    services->CreateDocument(created.out(), nullptr, nullptr);
    document = Holder<IVnxDocument>::query(created.get());
    if (!document || FAILED(document->GetUndoManager(undo.out()))) {
        Reset();
        return Error{E_OUTOFMEMORY, GetAppText(ids::PagesNotStarted)};
    }
    undo->DisableTracking(); // changes can be undone only in an editor
    auto opened = CPageTemplate::Open(*services, path, document);
    if (!opened) {
        Reset();
        return opened.error();
    }
    // The layout has to be there before preparePage(), which pastes its texts and counts its
    // places.
    layout = std::move(*opened);
    if (preparePage(1)) return {};
    Reset();
    return Error{E_OUTOFMEMORY, GetAppText(ids::PageNotMade)};
}

// ---- pages ----------------------------------------------------------------------------------------------------------

int CPublishComposer::GetPageCount() const { return document ? document->GetPageCount() : 0; }

bool CPublishComposer::preparePage(int page) {
    if (!layout.texts.Paste(*document, page)) return false;
    // The template's texts are only examples. Places without a picture have no texts.
    for (const int layer : {LayoutLayer::titles, LayoutLayer::descriptions})
        writeText(ObjectsOn(*document, page, layer), "");
    const auto count = size_t(GetPlacesPerPage());
    // The slots go where the page's places begin: for page 3 with 4 places per page, before index
    // 8. Slots of later pages move up. This comes after Paste(), so a failure leaves the list as
    // it was.
    placed.insert(placed.begin() + ptrdiff_t(size_t(page - 1) * count), count, {});
    return true;
}

bool CPublishComposer::InsertPageAfter(int page) {
    if (!document || page < 1 || page > GetPageCount() || FAILED(document->AddPage(page))) return false;
    if (!preparePage(page + 1)) {
        // Takes the new page back, so that the document has no page without slots.
        document->DeletePage(page + 1);
        return false;
    }
    // The new page is empty, so the moved pictures begin behind it. With 4 places per page and a
    // page inserted after page 1, the new places are 4 to 7 and the numbers change from 8 on.
    renumberPictures((page + 1) * GetPlacesPerPage());
    return true;
}

bool CPublishComposer::DeletePage(int page) {
    if (!document || page < 1 || page > GetPageCount() || document->DeletePage(page) != S_OK) return false;
    const auto first = placed.begin() + ptrdiff_t(page - 1) * GetPlacesPerPage();
    placed.erase(first, first + GetPlacesPerPage());
    // The old index might now belong to another picture or to none.
    current = -1;
    // The following page has moved into the places of the deleted one, so numbering starts at the
    // first of these.
    renumberPictures((page - 1) * GetPlacesPerPage());
    return true;
}

void CPublishComposer::HoldPage(int page) {
    Holder<IVnxPageActivation> activation;
    if (document && SUCCEEDED(document->GetPageActivation(activation.out()))) activation->ActivatePage(page);
}
void CPublishComposer::ReleasePage(int page) {
    Holder<IVnxPageActivation> activation;
    if (document && SUCCEEDED(document->GetPageActivation(activation.out()))) activation->DeactivatePage(page);
}

void CPublishComposer::NoteSaved(const std::string& file) {
    savedAs = file;
    savedStamp = FileStamp::of(file);
    // Once the document is modified, the saved file no longer matches the pages. Its name is
    // cleared, and OpenInEditor() then passes an empty one.
    const auto forget = [](int isModified, intptr_t self) {
        if (isModified) reinterpret_cast<CPublishComposer*>(self)->savedAs.clear();
    };
    document->UpdateDocument(forget, intptr_t(this));
}

bool CPublishComposer::OpenInEditor(CAppContext& context) {
    if (!document) return false;
    Holder<IVnxSelection> selection;
    if (SUCCEEDED(document->GetSelection(selection.out()))) selection->DeselectAll();
    // Changes are tracked from here on, as the document is about to be edited; if the editor can't
    // be opened, tracking is turned off again.
    undo->EnableTracking();
    // The name is passed on only if the file still has the stamp noted when it was saved. If
    // another program has replaced it, the editor gets the pages without a file name.
    const std::string file = savedStamp && FileStamp::of(savedAs) == savedStamp ? savedAs : "";
    if (!context.OpenDocumentInEditor(document.get(), file, true, 0)) {
        undo->DisableTracking();
        NoteSaved(file); // the editor may have taken the callback away
        return false;
    }
    Reset();
    return true;
}

// ---- texts ----------------------------------------------------------------------------------------------------------

namespace {
// An unknown name gives an empty text, so the placeholder disappears from the page.
std::string textOfTime(std::string_view name, const SYSTEMTIME& time) {
    const std::string known = upperText(name);
    if (known == "DATE") return dateText(time);
    return known == "TIME" ? timeText(time, TimeStyle::withoutSeconds) : "";
}
} // namespace

void CPublishComposer::writeText(const std::vector<tagOBJECTDATA>& objects, const std::string& text) {
    Holder<IVnxSelection> selection;
    if (objects.empty() || FAILED(document->GetSelection(selection.out()))) return;
    // The record goes to whatever is selected, so other objects have to be deselected first or
    // they would get the text too.
    selection->DeselectAll();
    for (const tagOBJECTDATA& object : objects)
        selection->SelectObject(&object);
    const std::u16string characters = toUtf16(text);
    // Two bytes for each UTF-16 unit and room for one more: a text of 4 units needs 10 bytes
    // behind the header.
    const auto size = uint32_t(sizeof(tagVNXTRANSPORTHEADER) + 2 * (characters.size() + 1));
    RecordBlock record(size);
    RecordWriter(record.data(), recordPageTexts, size)
        .putBytes(sizeof(tagVNXTRANSPORTHEADER), characters.data(), characters.size() * 2);
    const auto file = Holder<IVnxDocumentFile>::query(document.get());
    CRecordTarget* target = nullptr;
    if (file && SUCCEEDED(file->CreateImportTarget(&target))) {
        file->PutRecord(record.header(), IVnxRecordSink::toSelection, target);
        file->FreeTarget(target);
    }
    selection->DeselectAll();
}

bool CPublishComposer::hasRoom(const tagOBJECTDATA& object) const {
    Holder<IUnknown> implementation;
    Holder<IVnxTextEngine> engine;
    std::optional<RecordBlock> record;
    tagTEXTPLACEMENT place;
    uint32_t status = 0;
    document->GetObjectImplementation(&object, implementation.out());
    const auto text = Holder<IVnxDrawObject>::query(implementation.get());
    // Each step needs the result of the one before, so the chain stops at the first failure.
    const bool isMeasured =
        text && readObject(*text, recordParagraphText, IVnxDrawObject::withoutStyles, record) == S_OK &&
        textPreparePlacement(&place, record->header()) == S_OK && SUCCEEDED(KmfCreateTextEngine(engine.out())) &&
        SUCCEEDED(engine->SetDocument(document.get())) && SUCCEEDED(engine->Load(&place, text->GetStyle(textRole))) &&
        SUCCEEDED(engine->GetStatus(&status));
    // A text that can't be measured counts as fitting. Otherwise writeShortened() would cut it
    // down to nothing.
    return !isMeasured || status == 0;
}

// Shortens the text if it doesn't fit, so that it doesn't cover the next picture.
void CPublishComposer::writeShortened(const std::vector<tagOBJECTDATA>& objects, const std::string& text,
                                      LeftOut leftOut) {
    // Measures by really writing the text to the page, so each attempt replaces the one before.
    // All objects must have room.
    const auto write = [&](const std::string& all) {
        writeText(objects, all);
        return std::ranges::all_of(objects, [this](const tagOBJECTDATA& object) { return hasRoom(object); });
    };
    const auto shortened = [&](size_t bytes) {
        // `bytes` is how much of the text is kept. With 30 bytes of text, 10 kept and the middle
        // left out, 5 go to the end, looked for from index 24, and 5 to the beginning. If the
        // end's share is 0, it is left empty.
        const size_t behind = leftOut == LeftOut::Middle ? bytes / 2 : 0;
        const std::string end = behind > 0 ? text.substr(nextBorder(text, text.size() - behind - 1)) : "";
        return std::string(trimText(cutText(text, bytes - behind))) + "…" + std::string(trimText(end));
    };
    if (write(text)) return;
    // Halves the range between a length taken to fit and one known to be too long. For 30 bytes
    // the first attempt keeps 15; if that fits, the next keeps 22. Length 0 isn't tried, so in the
    // worst case only the ellipsis remains.
    size_t fits = 0, tooLong = text.size();
    while (tooLong - fits > 1) {
        const size_t middle = (fits + tooLong) / 2;
        (write(shortened(middle)) ? fits : tooLong) = middle;
    }
    // The last attempt may have been one that was too long, so the best one is written again.
    writeText(objects, shortened(fits));
}

void CPublishComposer::UpdatePageTexts() {
    if (!layout.hasHeader && !layout.hasFooter) return;
    // The number of pages may appear on each page, so a single added or deleted page means writing
    // all of them again.
    const int pages = GetPageCount();
    for (int page = 1; page <= pages; ++page) {
        const auto written = ExpandInfoTemplate("", {texts.header, texts.footer}, InfoTokens::anyCase, [&](auto name) {
            const std::string known = upperText(name);
            return known == "PAGE"    ? std::to_string(page)
                   : known == "PAGES" ? std::to_string(pages)
                                      : textOfTime(name, time);
        });
        if (layout.hasHeader) writeShortened(ObjectsOn(*document, page, LayoutLayer::header), written[0], LeftOut::End);
        if (layout.hasFooter) writeShortened(ObjectsOn(*document, page, LayoutLayer::footer), written[1], LeftOut::End);
    }
}

void CPublishComposer::writePictureTexts(int place) {
    if (!layout.hasTitles && !layout.hasDescriptions) return;
    const std::string& path = placed[size_t(place)].path;
    std::vector<std::string> written(2);
    if (!path.empty())
        written = ExpandInfoTemplate(path, {texts.title, texts.description}, InfoTokens::anyCase, [&](auto name) {
            // The number is that of the place, not of the picture: place 0 gives 1, and empty
            // places are counted as well.
            return upperText(name) == "IMGNR" ? std::to_string(place + 1) : textOfTime(name, time);
        });
    const auto write = [&](int layer, const std::string& text, LeftOut leftOut) {
        const auto objects = ObjectsOn(*document, pageOf(place), layer);
        // The objects of a layer are taken in the order of the page's places. With 4 places per
        // page, place 9 is on page 3 and has the object with index 1. A layer with fewer objects
        // than places leaves the rest without text.
        const auto index = size_t(place % GetPlacesPerPage());
        if (index < objects.size()) writeShortened({objects[index]}, text, leftOut);
    };
    if (layout.hasTitles) write(LayoutLayer::titles, written[0], LeftOut::Middle);
    if (layout.hasDescriptions) write(LayoutLayer::descriptions, written[1], LeftOut::End);
}

void CPublishComposer::UpdatePictureTexts() {
    for (int place = 0; place < GetPlaceCount(); ++place)
        if (GetSlot(place)) writePictureTexts(place);
}

void CPublishComposer::renumberPictures(int first) {
    // Writing texts means measuring them again and again, so nothing is done unless a pattern
    // contains the number. Upper case is compared because placeholders may be written in any case.
    if (upperText(texts.title + texts.description).find("{IMGNR}") == std::string::npos) return;
    for (int place = first; place < GetPlaceCount(); ++place)
        if (GetSlot(place)) writePictureTexts(place);
}
