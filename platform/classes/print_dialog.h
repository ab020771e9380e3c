// The dialogs for printing and for the paper.
//
//     CPrintInfo info;
//     info.maxPage = pages;
//     if (!PreparePrinting(info, *this)) return;
//     const CPrinterDC dc(info.printer);
#pragma once

#include "platform/classes/choice_controls.h"
#include "platform/classes/device_contexts.h"
#include "platform/classes/dialog.h"
#include "platform/graphics/printing.h"

#pragma GCC visibility push(default)

struct CPrintInfo {
    int minPage = 1, maxPage = 1;
    int firstPage = 1, lastPage = 1; // the chosen range
    PrinterSettings printer;
    bool toFile = false;      // the caller then sets the file in printer.outputFile
    bool direct = false;      // without a dialog: prints all pages on the default printer
    bool bringsPaper = false; // the document has its own paper, which isn't kept for the next print
};
bool PreparePrinting(CPrintInfo& info, HWND owner = nullptr); // false: cancelled
// The settings that the next print begins with. They are kept as long as the program runs.
PrinterSettings& usualPrinter();
// Whether this is a common paper size; in tenths of a millimetre, in portrait orientation.
bool IsPaperSold(int width, int height);

class CPrinterDC : public CDC { // null if there is no such printer
public:
    explicit CPrinterDC(const PrinterSettings& settings)
        : CDC(CreatePrinterDC(settings)) {}
    ~CPrinterDC() {
        if (dc) DeleteDC(dc);
    }
};

class CPrintDialog : public CDialog {
public:
    explicit CPrintDialog(CPrintInfo& info, HWND owner = nullptr);
    // With a custom template, which may omit any of the standard controls.
    CPrintDialog(CPrintInfo& info, UINT templateId, HWND owner = nullptr, HMODULE module = nullptr);

protected:
    const MessageMap& GetMessageMap() const override;
    void PrepareTemplate(DialogTemplate& description) override;
    bool OnInitDialog() override;
    void OnOK() override;
    // The current settings of the controls. When printing to a file, outputFile contains a placeholder instead of the
    // name.
    PrinterSettings GetChosenPrinter() const;

    CPrintInfo& info;

private:
    void OnPrinter();
    void OnSetup();
    void OnPageField();

    std::vector<PrinterInfo> printers;
};

class CPaperDialog : public CDialog {
public:
    explicit CPaperDialog(PrinterSettings& printer, HWND owner = nullptr);

private:
    bool OnInitDialog() override;
    void OnOK() override;

    PrinterSettings& printer;
    CComboBox sizes;
};

#pragma GCC visibility pop
