/*
 * Takes operations by one route: perform() looks up the row, tests its modes against the current
 * mode and calls the handler, which changes the attributes, fonts, text runs, journal or reply.
 * The mode is state shared with the derived driver, and takeText() changes it as well while a text
 * is incomplete. Error codes go through the journal, which perform() opens before the handler runs
 * and asks for the result afterwards. versionsIn() stands apart and only parses text.
 */
#include "graphic_filters/driver_support/vector_driver.h"

#include <algorithm>

// The modes are sets of bits. While a text is being collected, only AppendText and the rows marked
// Always get through from this table, so the height or colour of a text can't change between two
// of its pieces.
std::span<const VectorDriver::Row> VectorDriver::commonRows() {
    constexpr auto attribute = handledBy<&VectorDriver::takeAttribute>;
    constexpr auto text = handledBy<&VectorDriver::takeText>;
    constexpr int inPicture = PictureHeader | Drawing;
    static constexpr Row rows[] = {
        {Element::FontList, InMetafile, handledBy<&VectorDriver::takeFontList>},
        {Element::ColorSelectionMode, PictureHeader, attribute},
        {Element::Text, PictureBody | InRegion, text},
        {Element::RestrictedText, PictureBody | InRegion, text},
        {Element::AppendText, PictureBody | CollectingText | InRegion, text},
        {Element::LineType, inPicture, attribute},
        {Element::LineWidth, inPicture, attribute},
        {Element::LineColor, inPicture, attribute},
        {Element::MarkerType, inPicture, attribute},
        {Element::MarkerSize, inPicture, attribute},
        {Element::MarkerColor, inPicture, attribute},
        {Element::TextFontIndex, inPicture, attribute},
        {Element::TextPrecision, inPicture, attribute},
        {Element::CharacterExpansion, inPicture, attribute},
        {Element::CharacterSpacing, inPicture, attribute},
        {Element::TextColor, inPicture, attribute},
        {Element::CharacterHeight, inPicture, attribute},
        {Element::CharacterOrientation, PictureBody, attribute},
        {Element::TextPath, inPicture, attribute},
        {Element::TextAlignment, inPicture, attribute},
        {Element::CharacterSetIndex, inPicture, attribute},
        {Element::InteriorStyle, inPicture, attribute},
        {Element::FillColor, inPicture, attribute},
        {Element::HatchIndex, inPicture, attribute},
        {Element::PatternIndex, inPicture, attribute},
        {Element::EdgeType, inPicture, attribute},
        {Element::EdgeWidth, inPicture, attribute},
        {Element::EdgeColor, inPicture, attribute},
        {Element::EdgeVisibility, inPicture, attribute},
        {Element::FillReferencePoint, inPicture, attribute},
        {Element::InterpolatedInterior, PictureBody | InRegion, attribute},
        {Element::GradientCenter, PictureBody | InRegion, attribute},
        {Element::GradientPad, PictureBody | InRegion, attribute},
        {Element::GradientAngle, PictureBody | InRegion, attribute},
        {Element::GradientStops, PictureBody | InRegion, attribute},
        {Element::GradientKind, PictureBody | InRegion, attribute},
        {Element::TextDecoration, Always, attribute},
        {Element::TextScript, Always, attribute},
        {Element::TextShadow, Always, attribute},
        {Element::TextOutline, Always, attribute},
        {Element::TextReserve, Always, attribute},
        {Element::LineCap, Always, attribute},
        {Element::MiterLimit, Always, attribute},
        {Element::LineJoin, Always, attribute},
        {Element::EdgeJoin, Always, attribute},
        {Element::LineEndCap, Always, attribute},
        {Element::LineArrow, Always, attribute},
        {Element::FillMode, Always, attribute},
        {Element::ErrorSummary, Always, handledBy<&VectorDriver::tellErrors>},
        {Element::TakeErrors, Always, handledBy<&VectorDriver::giveErrors>},
        {Element::ClearErrors, Always, handledBy<&VectorDriver::clearErrors>},
    };
    return rows;
}

// The first match ends the search, so a row of the driver's own table replaces the common one
// together with its modes, and one without a handler switches a common operation off. The result
// points into the table, so rows() has to return storage that outlives the call, such as a static
// array.
const VectorDriver::Row* VectorDriver::find(Element element) const {
    for (const std::span<const Row> table : {rows(), commonRows()})
        if (const auto found = std::ranges::find(table, element, &Row::element); found != table.end()) return &*found;
    return nullptr;
}

bool VectorDriver::supports(Element element) const {
    const Row* row = find(element);
    return row && row->handler;
}

int VectorDriver::perform(const Operation& operation) {
    if (mode == Closed) return 0;
    // This has to come before the handler, because fail() passes on a code without the operation
    // it belongs to.
    journal.begin(operation.element);
    const Row* row = find(operation.element);
    // For example, PictureBody | InRegion is 0x108 and InFigure is 0x20: they share no bit, so the
    // common handler for Text isn't called within a figure.
    if (row && row->handler && row->modes & mode) row->handler(*this, operation);
    return journal.result();
}

void VectorDriver::takeFontList(const Operation& operation) {
    if (const auto* names = std::get_if<Names>(&operation.payload)) fonts.setList(*names);
}

// Text and RestrictedText begin a new list of runs, while AppendText adds to the current one. Each
// piece is stored with the text attributes of that moment, since operations marked Always still
// reach the attributes between two pieces.
void VectorDriver::takeText(const Operation& operation) {
    const auto* piece = std::get_if<TextPiece>(&operation.payload);
    if (!piece) return;
    const bool isMore = operation.element == Element::AppendText;
    if (!isMore) runs.clear();
    runs.push_back({*piece, attributes.text});
    if (!piece->isFinal) {
        if (!isMore) mode = CollectingText;
        return;
    }
    if (mode != InFigure && mode != InRegion) {
        drawText(runs);
        runs.clear();
    }
    if (isMore) mode = PictureBody;
}

void VectorDriver::tellErrors(const Operation&) {
    const ErrorJournal::Entry& first = journal.first();
    reply = Numbers{int(journal.count()), int(first.element), first.code, journal.overflow()};
}

// Answers with the number of errors, then the operation and code of each, beginning with the latest.
void VectorDriver::giveErrors(const Operation& operation) {
    const int* wanted = std::get_if<int>(&operation.payload);
    // A missing or negative number gives the answer {0}, and one above the journal's count is cut
    // to it. The reply has 1 + 2 * count numbers.
    const int count = wanted ? std::clamp(*wanted, 0, int(journal.count())) : 0;
    Numbers taken{count};
    for (int i = 0; i < count; ++i) {
        const ErrorJournal::Entry entry = journal.take();
        taken.insert(taken.end(), {int(entry.element), entry.code});
    }
    reply = std::move(taken);
}

std::pair<int, int> versionsIn(std::string_view text) {
    const auto version = [](std::string_view part) {
        constexpr int mostDigits = 3;
        const size_t point = part.find('.');
        int number = 0;
        // Stops after three digits, so "1.12345" gives 123 and the number can't overflow. Without
        // a point the loop doesn't run and the version is 0.
        for (size_t i = 1; point != part.npos && i <= mostDigits && point + i < part.size(); ++i) {
            const char digit = part[point + i];
            if (digit < '0' || digit > '9') break;
            number = number * 10 + digit - '0';
        }
        return number;
    };
    // Without a semicolon find() gives npos, for which the second substr() would throw; the size
    // gives an empty part instead, and so 0. Otherwise the second part still begins with the
    // semicolon, which doesn't matter as only digits behind a point count.
    const size_t end = std::min(text.find(';'), text.size());
    return {version(text.substr(0, end)), version(text.substr(end))};
}
