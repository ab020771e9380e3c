// The common part of drivers for vector files: finds the handler of each operation in a table, ignores operations in
// states where they make no sense, keeps the attributes, and collects the pieces of a text until it is complete.
#pragma once

#include <span>

#include "graphic_filters/driver_support/attributes.h"
#include "graphic_filters/driver_support/device_driver.h"
#include "graphic_filters/driver_support/error_journal.h"
#include "graphic_filters/driver_support/font_table.h"

class VectorDriver : public DeviceDriver {
public:
    // The driver's state. The rows of the table combine those in which an operation is allowed.
    enum Mode : int {
        Closed = 0,
        Opened = 1,
        InMetafile = 2,
        PictureHeader = 4,
        PictureBody = 8,
        AfterPicture = 0x10,
        InFigure = 0x20,
        CollectingText = 0x40,
        InRegion = 0x100,
        Always = 0x1FF,
        Drawing = PictureBody | InFigure | InRegion
    };
    struct Row {
        Element element;
        int modes;
        void (*handler)(VectorDriver& driver, const Operation& operation);
    };
    // For the table: {Element::Polyline, Drawing, handledBy<&PdfDriver::polyline>}
    template <auto method>
    static void handledBy(VectorDriver& driver, const Operation& operation) {
        call(method, driver, operation);
    }

    // Returns the operation's error code or 0. Ignores operations that are unknown or not allowed in the current mode.
    int perform(const Operation& operation) final;
    bool supports(Element element) const;

    const ErrorJournal& errors() const { return journal; }
    const Payload& answer() const { return reply; } // the answer to the last inquiry

protected:
    virtual std::span<const Row> rows() const = 0; // the driver's own table; it takes precedence over commonRows()
    virtual void drawText(std::span<const TextRun> runs) = 0; // the first run has the position and size of the text

    int fail(int code) { return journal.add(code); }

    Mode mode = Closed;
    Attributes attributes;
    FontTable fonts;
    std::vector<TextRun> runs; // of the current text; within a figure or region, the driver has to draw them
    Payload reply;

private:
    template <typename Driver>
    static void call(void (Driver::*method)(const Operation&), VectorDriver& driver, const Operation& operation) {
        (static_cast<Driver&>(driver).*method)(operation);
    }
    static std::span<const Row> commonRows();
    const Row* find(Element element) const;

    void takeAttribute(const Operation& operation) { attributes.apply(operation); }
    void takeText(const Operation& operation);
    void takeFontList(const Operation& operation);
    void tellErrors(const Operation& operation);
    void giveErrors(const Operation& operation);
    void clearErrors(const Operation&) { journal.clear(); }

    ErrorJournal journal;
};

// "1.4;1.3" gives 4 and 3: the digits behind the first point of each part, at most three.
std::pair<int, int> versionsIn(std::string_view text);
