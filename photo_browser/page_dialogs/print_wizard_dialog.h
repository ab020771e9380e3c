// Options for printing the pages of a drawing: printer, size, sheets and inks. Most options are kept for the next time;
// those for the marks around pages are stored in the document.
#pragma once

#include <optional>

#include "common/drawing/printing.h"
#include "interface/number_edit.h"
#include "interface/paged_dialog.h"
#include "photo_browser/page_dialogs/cut_marks_sample.h"
#include "photo_browser/page_dialogs/document_marks.h"
#include "platform/classes/print_dialog.h"

class CPrintWizardDialog : public PagedDialog<CPrintDialog> {
public:
    // info.firstPage is the current page.
    CPrintWizardDialog(CPrintInfo& info, IVnxDocument& document, HWND owner);
    // Returns nothing if the user cancels. The caller sets the title of the request.
    std::optional<PrintRequest> Ask();

    struct Choices { // as in the settings; some are indexes of list items
        enum Pages : int { all, range, selected };
        int pages = all;
        int scale = 100, fits = 0, isCentered = 0, hasCurves = 0, resolution = 1, pictureResolution = 1;
        int cutMarks = 0;
        int isSeparated = 0, cyan = 0, magenta = 0, yellow = 0, black = 0;
    };

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    void DoDataExchange(CDataExchange& data) override;
    Answer OnCommand(UINT id, int code, HWND control) override;
    void OnPageShown() override;
    void OnSeparate();
    void OnChooseSheets();

    void showState(); // enables the controls that make sense
    bool hasSelection() const;
    bool hasInk() const;
    bool measureSheets(); // false if the number of sheets has changed and the user's choice is lost
    size_t chosenCount() const;
    PrintRequest request() const;

    IVnxDocument& document;
    const int currentPage;
    DocumentMarks marks;
    Choices choices;
    int quality; // index of the list item
    bool isSpread = false;
    SheetGrid grid;
    std::vector<char> sheets; // a flag for each sheet of the grid, row by row: whether it is printed
    CNumberEdit copies, first, last, scale;
    CCutMarksSample sample;
};
