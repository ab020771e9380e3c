#include <cstdlib>
#include <optional>
#include <utility>

#include <cups/cups.h>
#include <cups/pwg.h>

#include "platform/graphics/print_service/pdf_document.h"

namespace {
std::string option(const cups_dest_t& printer, const char* name) {
    const char* value = cupsGetOption(name, printer.num_options, printer.options);
    return value ? value : "";
}

std::string statusOf(const cups_dest_t& printer) {
    enum { Idle = 3, Processing, Stopped };
    switch (std::atoi(option(printer, "printer-state").c_str())) {
    case Idle: return "Ready";
    case Processing: return "Printing";
    case Stopped: return "Stopped";
    default: return "";
    }
}

struct Destinations {
    cups_dest_t* list = nullptr;
    int count = cupsGetDests(&list);
    Destinations() = default;
    Destinations(const Destinations&) = delete;
    ~Destinations() { cupsFreeDests(count, list); }
    cups_dest_t* find(const std::string& name) const { return cupsGetDest(name.c_str(), nullptr, count, list); }
};

// What the print service knows of a printer; empty if that doesn't answer.
class PrinterAbilities {
public:
    explicit PrinterAbilities(const std::string& name)
        : printer(all.find(name))
        , info(printer ? cupsCopyDestInfo(CUPS_HTTP_DEFAULT, printer) : nullptr) {}
    ~PrinterAbilities() {
        if (info) cupsFreeDestInfo(info);
    }
    PrinterAbilities(const PrinterAbilities&) = delete;

    std::optional<cups_size_t> usualPaper() const {
        cups_size_t size;
        const bool isKnown = info && cupsGetDestMediaDefault(CUPS_HTTP_DEFAULT, printer, info, 0, &size);
        return isKnown ? std::optional(size) : std::nullopt;
    }
    std::optional<cups_size_t> paper(const std::string& name, unsigned flags = CUPS_MEDIA_FLAGS_DEFAULT) const {
        cups_size_t size;
        const bool isKnown =
            info && cupsGetDestMediaByName(CUPS_HTTP_DEFAULT, printer, info, name.c_str(), flags, &size);
        return isKnown ? std::optional(size) : std::nullopt;
    }

private:
    const Destinations all;
    cups_dest_t* const printer;
    cups_dinfo_t* const info;
};

using JobOptions = std::vector<std::pair<const char*, std::string>>;

// Prints to the edges of the paper. Photo papers in inches differ from the page by up to 3 mm, so the page is scaled
// until it covers the paper.
JobOptions withoutMargins(const cups_size_t& paper) {
    std::string media = "{media-size={x-dimension=" + std::to_string(paper.width) +
                        " y-dimension=" + std::to_string(paper.length) + "}";
    for (const char* side : {"bottom", "left", "right", "top"})
        media += std::string(" media-") + side + "-margin=0";
    return {{"media-col", media + "}"}, {"print-scaling", "fill"}};
}

// Most photo printers know the usual photo papers by their sizes in inches. Asked for centimetres, the print service
// would take the printer's usual paper.
JobOptions paperOptions(const std::string& printer, const pwg_media_t& paper) {
    constexpr struct {
        int width, length; // in hundredths of a millimetre
        const char* inInches;
    } photoPapers[] = {{10000, 15000, "na_index-4x6_4x6in"}, {13000, 18000, "na_5x7_5x7in"}};
    const std::string metric = paper.pwg;
    for (const auto& [width, length, inInches] : photoPapers)
        if (width == paper.width && length == paper.length) {
            const PrinterAbilities abilities(printer);
            // Inches first: CUPS keeps all papers that it has no name for in one record, also `paper`. The first
            // question about a printer overwrites it, and would be answered for another paper.
            const std::string name = abilities.paper(inInches) && !abilities.paper(metric) ? inInches : metric;
            // If the printer needs margins, CUPS answers with these.
            const auto whole = abilities.paper(name, CUPS_MEDIA_FLAGS_BORDERLESS);
            if (whole && !whole->left && !whole->top && !whole->right && !whole->bottom) return withoutMargins(*whole);
            return {{"media", name}};
        }
    return {{"media", metric}};
}

class SystemPrinters : public PrintService {
public:
    std::vector<PrinterInfo> printers() override {
        const Destinations all;
        std::vector<PrinterInfo> list;
        for (int i = 0; i < all.count; ++i) {
            const cups_dest_t& printer = all.list[i];
            if (printer.instance) continue; // the same printer with other saved options
            list.push_back({printer.name, statusOf(printer), option(printer, "printer-make-and-model"),
                            option(printer, "printer-location"), printer.is_default != 0});
        }
        return list;
    }

    PrintMargins margins(const std::string& name) override {
        constexpr int usual = 500;
        PrintMargins margins{usual, usual, usual, usual};
        if (const auto paper = PrinterAbilities(name).usualPaper())
            margins = {paper->left, paper->top, paper->right, paper->bottom};
        return margins;
    }

    Result<void> send(const PrintJob& job) override {
        cups_option_t* options = nullptr;
        int count = 0;
        const auto add = [&](const char* name, const std::string& value) {
            count = cupsAddOption(name, value.c_str(), count, &options);
        };
        add("copies", std::to_string(job.copies));
        // The print service turns landscape pages itself.
        if (const pwg_media_t* paper = pwgMediaForSize(job.paperWidth * 10, job.paperHeight * 10))
            for (const auto& [name, value] : paperOptions(job.printer, *paper))
                add(name, value);
        const int number = cupsPrintFile(job.printer.c_str(), job.file.c_str(), job.title.c_str(), count, options);
        cupsFreeOptions(count, options);
        if (number > 0) return {};
        return Error{int(cupsLastError()), job.printer + " didn't take the pages: " + cupsLastErrorString()};
    }

    std::unique_ptr<PageDocument> createDocument(const PageShape& shape,
                                                 std::function<bool(const uint8_t*, size_t)> writer) override {
        return std::make_unique<PdfDocument>(shape, std::move(writer));
    }
};
} // namespace

extern "C" __attribute__((visibility("default"))) PrintService* printService() {
    static auto* service = new SystemPrinters;
    return service;
}
