// Asks how to print, and on what paper.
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
    int firstPage = 1, lastPage = 1; // chosen
    PrinterSettings printer;
    bool toFile = false;      // the caller names the file in printer.outputFile
    bool direct = false;      // asks nothing: all pages on the usual printer
    bool bringsPaper = false; // of its own, which the next print doesn't begin with
};
bool PreparePrinting(CPrintInfo& info, HWND owner = nullptr); // false: given up
// What the next print begins with, kept while the program runs.
PrinterSettings& usualPrinter();
bool IsPaperSold(int width, int height); // in tenths of a millimetre, upright: printers may have it

class CPrinterDC : public CDC { // null when there is no such printer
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
    // With another template: of the usual controls it may leave out any.
    CPrintDialog(CPrintInfo& info, UINT templateId, HWND owner = nullptr, HMODULE module = nullptr);

protected:
    const MessageMap& GetMessageMap() const override;
    void PrepareTemplate(DialogTemplate& description) override;
    bool OnInitDialog() override;
    void OnOK() override;
    // As the controls are now. For a file its name is still missing: the text stands for it.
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
