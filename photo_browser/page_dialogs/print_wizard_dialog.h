// How the pages of a drawing are printed: on which printer, how large, on how many sheets and in which inks. Most
// choices are kept for the next time; the document itself keeps which marks stand around its pages.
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
    // The first page of the info is the current one.
    CPrintWizardDialog(CPrintInfo& info, IVnxDocument& document, HWND owner);
    std::optional<PrintRequest> Ask(); // its title is the caller's. Nothing: the user gave up

    struct Choices { // as they are stored: some are the number of an item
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

    void showState(); // which controls can be used
    bool hasSelection() const;
    bool hasInk() const;
    bool measureSheets(); // false: some had been chosen, and now there are others
    size_t chosenCount() const;
    PrintRequest request() const;

    IVnxDocument& document;
    const int currentPage;
    DocumentMarks marks;
    Choices choices;
    int quality; // an item
    bool isSpread = false;
    SheetGrid grid;
    std::vector<char> sheets; // which of the grid are printed, row by row
    CNumberEdit copies, first, last, scale;
    CCutMarksSample sample;
};
