#include <cstdlib>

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
        const Destinations all;
        cups_dest_t* printer = all.find(name);
        cups_dinfo_t* info = printer ? cupsCopyDestInfo(CUPS_HTTP_DEFAULT, printer) : nullptr;
        cups_size_t size;
        if (info && cupsGetDestMediaDefault(CUPS_HTTP_DEFAULT, printer, info, 0, &size))
            margins = {size.left, size.top, size.right, size.bottom};
        if (info) cupsFreeDestInfo(info);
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
            add("media", paper->pwg);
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
