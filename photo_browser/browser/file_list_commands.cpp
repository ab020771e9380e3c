// Exports the list of files as a text, with aligned columns or separated by tabs.
#include <algorithm>
#include <array>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_hand_over_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/metadata/photograph.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/files/list_files.h"
#include "platform/base/locale.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/associations.h"
#include "platform/shell/size_text.h"

namespace ids = KPX5Res_ids;

namespace {
// `Columns` stands last, so it is the number of cells in a Row; the others are indexes into it.
enum Column { Name, Size, Date, Time, Dimensions, Columns };
using Row = std::array<std::string, Columns>;

// Returns an empty text for types other than the two listed and for files whose size can't be
// read. A picture of 60 x 40 pixels with 24 bits gives "60 x 40 x 24".
std::string dimensionsOf(const std::string& path, int type) {
    tagKblFileInfo info{};
    if ((type != KpxBitmap && type != KpxAnimatedGif) || !KblGetShownInfo(path.c_str(), &info)) return {};
    return std::to_string(info.width) + " x " + std::to_string(info.height) + " x " + std::to_string(info.bpp);
}

// File names can contain tabs and line breaks, which would look like further columns or rows.
std::string inOneCell(std::string name) {
    // The cast matters where char is signed: the bytes of an accented letter in UTF-8 would be
    // negative there, thus less than a space, and be replaced. A replaced character gives one
    // space, so "a\tb\nc.jpg" becomes "a b c.jpg".
    std::ranges::replace_if(
        name, [](char c) { return uint8_t(c) < ' ' || c == 127; }, ' ');
    return name;
}

// Cells without a value stay empty texts, so a row keeps its five cells and later columns don't
// move to the left.
Row describe(KpxFolder folder, KpxItem item, const KpxItemInfo& info) {
    Row row{inOneCell(info.displayName), FormatFileSize(int64_t(info.size))};
    if (info.written.ticks) {
        const SYSTEMTIME written = FileTimeToSystemTime(FileTimeToLocalFileTime(info.written));
        row[Date] = dateText(written);
        row[Time] = timeText(written, TimeStyle::withoutSeconds);
    }
    row[Dimensions] = dimensionsOf(info.targetPath, KpxFolderGetImageType(folder, item));
    return row;
}

// Returns the selected files if the first selected item is a file, otherwise all files.
std::vector<Row> listedFiles(const CBrowserWnd& browser) {
    const KpxFolder folder = browser.GetFolder();
    // isFile() fills this as a side effect, and describe() reads it. So isFile() has to be the
    // last test before describe(), or the row would show the data of another item.
    KpxItemInfo info;
    const auto isFile = [&](KpxItem item) {
        // A null item is refused first, since the browser core would take it for the folder
        // itself. This is also how an empty selection leads to all files.
        return item && KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) && info.kind == KpxItemInfo::file;
    };
    const bool takesSelected = isFile(browser.GetNextSelected(nullptr));
    std::vector<Row> rows;
    for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));)
        if ((!takesSelected || browser.IsSelected(item)) && isFile(item)) rows.push_back(describe(folder, item, info));
    return rows;
}

// ---- the text -------------------------------------------------------------------------------------------------------

size_t lengthOf(const std::string& text) { return codePointCount(text); }

// Leaves at least one column free as a separator.
std::string gap(const std::string& text, size_t width) {
    // Pads to width - 1: with a width of 10, a text of 4 gets 5 spaces, and one of 12 gets none
    // and isn't cut. The width must be at least 1, or the subtraction would wrap round to a huge
    // number; columnWidths() ensures this by adding 2.
    return std::string(width - 1 - std::min(width - 1, lengthOf(text)), ' ');
}
std::string toLeft(const std::string& text, size_t width) { return text + gap(text, width); }
std::string toRight(const std::string& text, size_t width) { return gap(text, width) + text; }

std::string withTabs(const std::vector<Row>& rows) {
    std::string text = GetAppText(ids::FileListName) + "\t" + GetAppText(ids::FileListSize) + "\t" +
                       GetAppText(ids::FileListDate) + "\t" + GetAppText(ids::FileListDimensions) + "\n";
    for (const Row& row : rows)
        for (int column = 0; column < Columns; ++column)
            text += row[size_t(column)] + (column + 1 < Columns ? "\t" : "\n");
    return text;
}

std::array<size_t, Columns> columnWidths(const std::vector<Row>& rows) {
    constexpr size_t between = 2;
    // Date and Time start at 0 because their heading lies across both and is compared with their
    // sum below.
    std::array<size_t, Columns> widths{lengthOf(GetAppText(ids::FileListName)), lengthOf(GetAppText(ids::FileListSize)),
                                       0, 0, lengthOf(GetAppText(ids::FileListDimensions))};
    for (const Row& row : rows)
        for (size_t column = 0; column < Columns; ++column)
            widths[column] = std::max(widths[column], lengthOf(row[column]));
    for (size_t& width : widths)
        width += between;
    // Date and time have a common heading.
    const size_t heading = lengthOf(GetAppText(ids::FileListDate)), both = widths[Date] + widths[Time];
    if (heading >= both) {
        widths[Date] = heading + (heading - both + between) / 2;
        widths[Time] = widths[Date] + 1;
    }
    return widths;
}

// The heading and the rows place their spaces differently but reach the dimensions at the same
// position. With widths of 12, 8, 12 and 7, the heading takes 11 + 1 + 7 + 1 + 18 = 38 characters
// and a row 11 + 7 + 1 + 11 + 6 + 2 = 38. Change one only together with the other.
std::string inColumns(const std::vector<Row>& rows) {
    const auto widths = columnWidths(rows);
    std::string text = toLeft(GetAppText(ids::FileListName), widths[Name]) + " " +
                       toLeft(GetAppText(ids::FileListSize), widths[Size]) + " " +
                       toLeft(GetAppText(ids::FileListDate), widths[Date] + widths[Time]) +
                       GetAppText(ids::FileListDimensions) + "\n";
    for (const Row& row : rows)
        text += toLeft(row[Name], widths[Name]) + toRight(row[Size], widths[Size]) + " " +
                toRight(row[Date], widths[Date]) + toRight(row[Time], widths[Time]) + "  " +
                toLeft(row[Dimensions], widths[Dimensions]) + "\n";
    return text;
}

void exportFileList(CBrowserWnd& browser) {
    // Read before the files are gone through, so that releasing the key during that work doesn't
    // change the format.
    const bool usesTabs = GetKeyState(VK_SHIFT) < 0;
    const CWaitCursor busy;
    const std::vector<Row> rows = listedFiles(browser);
    const std::string text = (usesTabs ? withTabs(rows) : inColumns(rows)) + "\n" + GetAppText(ids::FileListCount) +
                             " " + std::to_string(rows.size());
    const auto file = WriteNamedList("KPX-FileList.txt", text);
    if (!file) {
        AppMessageBoxId(browser, ids::FileListNotWritten);
        return;
    }
    if (const auto opened = openFiles({*file}); !opened) AppMessageBox(browser, opened.error().text);
}

// Stops at the first file and ignores the selection, which suits listedFiles(), since that falls
// back to all files.
bool hasFiles(CBrowserWnd& browser) {
    KpxItemInfo info;
    for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(browser.GetFolder(), item));)
        if (KpxFolderGetItemInfo(browser.GetFolder(), item, &info, KpxSkipIcons) && info.kind == KpxItemInfo::file)
            return true;
    return false;
}

const CommandFamily<CBrowserWnd> fileListCommands{
    {.id = ids::ExportFileList, .run = exportFileList, .canRun = hasFiles}};
} // namespace
