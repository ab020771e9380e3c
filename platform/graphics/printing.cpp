/*
 * Takes a printer context through its states: CreatePrinterDC() makes it, StartDoc() opens a
 * document, StartPage() and EndPage() enclose the drawing of a page, and EndDoc() or AbortDoc()
 * closes the document. From StartDoc() to EndDoc(), a call out of turn is answered with EINVAL.
 * The recorded operations go through the plug-in's PageDocument to Document::write() and into a
 * file, which is committed only at the end of a successful EndDoc().
 */
#include "platform/graphics/printing.h"

#include <cmath>

#include "platform/base/file.h"
#include "platform/base/module.h"
#include "platform/base/replace_file.h"
#include "platform/graphics/page_writer.h"
#include "platform/graphics/print_sink.h"

namespace {
// The plug-in is looked up once, at the first call, and a failure is remembered too. Without it,
// the list of printers is empty and CreatePrinterDC() returns null.
PrintService* service() {
    static PrintService* const found = []() -> PrintService* {
        const auto module = loadModule("PrintService");
        auto* get = module ? procAddress<GetPrintService>(*module, "printService") : nullptr;
        return get ? get() : nullptr;
    }();
    return found;
}

// A document between StartDoc() and EndDoc(). For a printer, the file is temporary.
struct Document {
    std::optional<ReplaceFile> file;
    std::string temporary;
    std::unique_ptr<PageDocument> pages;
    std::string title;
    Result<void> failure;
    std::function<bool()> goesOn;

    // The order matters: completing the pages can still call write(), which needs `file` and
    // `goesOn`. Left to the destruction of the members, `goesOn` would be gone first because it is
    // declared last.
    ~Document() {
        pages.reset(); // completes the file
        file.reset();
        if (!temporary.empty()) (void)deleteFile(temporary);
    }
    // An empty `goesOn` counts as consent. It stays empty until EndDoc() sets it, so only the
    // completion can be cancelled, not the writing of pages.
    bool write(const uint8_t* bytes, size_t count) { return (!goesOn || goesOn()) && file->write(bytes, count); }
};

class PrinterContext : public PrintSink {
public:
    PrinterContext(DeviceInfo info, PrinterSettings settings)
        : PrintSink(info)
        , settings(std::move(settings)) {}
    const PrinterSettings settings;
    std::unique_ptr<Document> document;
};

// `printer` points into the sink of `context`, so it may be used only while `context` is held.
struct Found {
    ContextPointer context;
    PrinterContext* printer = nullptr;
};

Found printerOf(HDC dc) {
    Found found{contexts().find(dc)};
    if (found.context) found.printer = dynamic_cast<PrinterContext*>(&found.context->sink());
    return found;
}

Error wrongOrder(const char* text) { return {EINVAL, text}; }

// Paper sizes are in tenths and margins in hundredths of a millimetre. At 300 dots per inch, a
// sheet of 2100 x 2970 gives 2480 x 3508 pixels.
DeviceInfo deviceFor(const PrinterSettings& settings, const PrintMargins& margins) {
    const auto pixels = [&](double millimeters) { return int(std::lround(millimeters * settings.resolution / 25.4)); };
    DeviceInfo info;
    info.technology = DT_RASPRINTER;
    info.dotsPerInch = {settings.resolution, settings.resolution};
    info.bitsPerPixel = 24;
    info.physical = {pixels(settings.paperWidth / 10.0), pixels(settings.paperHeight / 10.0)};
    int left = pixels(margins.left / 100.0), top = pixels(margins.top / 100.0), right = pixels(margins.right / 100.0),
        bottom = pixels(margins.bottom / 100.0);
    if (settings.landscape) {
        std::swap(info.physical.cx, info.physical.cy);
        // In landscape, the left margin of the sheet is at the bottom.
        const int formerLeft = left;
        // The margins move on by one side: 1, 2, 3, 4 for left, top, right, bottom become 2, 3, 4,
        // 1.
        left = top;
        top = right;
        right = bottom;
        bottom = formerLeft;
    }
    info.offset = {left, top};
    // Margins that use up the sheet still leave an area of one pixel, never an empty or negative
    // one.
    info.pixels = {std::max(info.physical.cx - left - right, 1), std::max(info.physical.cy - top - bottom, 1)};
    return info;
}
} // namespace

std::vector<PrinterInfo> ListPrinters() { return service() ? service()->printers() : std::vector<PrinterInfo>(); }

HDC CreatePrinterDC(const PrinterSettings& settings) {
    const bool sound = settings.resolution >= 36 && settings.resolution <= 2400 && settings.paperWidth > 0 &&
                       settings.paperHeight > 0 && settings.paperWidth <= longestPaper &&
                       settings.paperHeight <= longestPaper;
    if (!service() || !sound) return nullptr;
    PrinterSettings chosen = settings;
    PrintMargins margins;
    // A PDF file needs no printer, so `margins` keeps its defaults then. Otherwise the name is
    // resolved here, and EndDoc() sends to this printer even if the default changes meanwhile.
    if (chosen.outputFile.empty()) {
        const auto printers = service()->printers();
        const auto found = std::ranges::find_if(printers, [&](const PrinterInfo& one) {
            return chosen.printer.empty() ? one.isDefault : one.name == chosen.printer;
        });
        if (found == printers.end()) return nullptr;
        chosen.printer = found->name;
        margins = service()->margins(chosen.printer);
    }
    const DeviceInfo info = deviceFor(chosen, margins);
    return contexts().add(std::make_shared<Context>(std::make_unique<PrinterContext>(info, chosen)));
}

Result<void> StartDoc(HDC dc, const std::string& title) {
    const auto [context, printer] = printerOf(dc);
    if (!printer) return wrongOrder("This is no printer");
    if (printer->document) return wrongOrder("The last document isn't finished");
    auto document = std::make_unique<Document>();
    document->title = textForPdf(title);
    std::string target = printer->settings.outputFile;
    if (target.empty()) {
        auto temporary = createTempFile("", "prn", ".pdf");
        if (!temporary) return temporary.error();
        // Noted before the file is opened, so that the destructor deletes it if one of the next
        // steps returns early.
        document->temporary = target = *temporary;
    }
    auto file = ReplaceFile::openInPlaceOf(target);
    if (!file) return file.error();
    document->file = std::move(*file);
    const DeviceInfo info = printer->device();
    PdfOptions pdf = printer->settings.pdf;
    for (std::string* text : {&pdf.author, &pdf.subject, &pdf.keywords})
        *text = textForPdf(*text);
    // The callback keeps this reference. It stays valid when the pointer moves to the printer
    // below, as the Document itself doesn't move.
    Document& open = *document;
    document->pages =
        service()->createDocument({info.physical, info.offset, info.dotsPerInch.cx, document->title, pdf},
                                  [&open](const uint8_t* bytes, size_t count) { return open.write(bytes, count); });
    printer->document = std::move(document);
    return {};
}

bool PrintPicture(HDC dc, const PrintedPicture& picture) {
    const auto [context, printer] = printerOf(dc);
    return printer && printer->lay(context->state, picture);
}

Result<void> StartPage(HDC dc) {
    const auto [context, printer] = printerOf(dc);
    if (!printer || !printer->document) return wrongOrder("A page needs a document");
    if (printer->pageIsOpen()) return wrongOrder("The last page isn't finished");
    printer->startPage();
    return {};
}

Result<void> EndPage(HDC dc) {
    const auto [context, printer] = printerOf(dc);
    if (!printer || !printer->document || !printer->pageIsOpen()) return wrongOrder("No page was started");
    Document& document = *printer->document;
    // Printers make copies of whole documents themselves.
    const int copies = printer->settings.outputFile.empty() ? 1 : printer->settings.copies;
    const auto written = printer->writePage(*document.pages, copies);
    // `failure` is true as long as nothing failed, so the first error is kept and later ones don't
    // replace it.
    if (!written && document.failure) document.failure = written;
    return written;
}

Result<void> EndDoc(HDC dc, const std::function<bool()>& goesOn) {
    const auto [context, printer] = printerOf(dc);
    if (!printer || !printer->document) return wrongOrder("No document was started");
    if (printer->pageIsOpen())
        if (auto ended = EndPage(dc); !ended) return ended;
    // From here on the context has no document, whatever the result. The local owner deletes the
    // temporary file on return, which is after send() has come back.
    const auto document = std::move(printer->document);
    if (!document->failure) return document->failure;
    document->goesOn = goesOn;
    if (auto finished = document->pages->finish(); !finished) return finished;
    if (auto committed = document->file->commit(); !committed) return committed;
    if (document->temporary.empty()) return {};
    const PrinterSettings& settings = printer->settings;
    return service()->send({settings.printer, document->title, document->temporary, settings.copies,
                            settings.paperWidth, settings.paperHeight});
}

void AbortDoc(HDC dc) {
    const auto [context, printer] = printerOf(dc);
    if (!printer) return;
    printer->dropPage();
    printer->document.reset();
}
