// The search page for dates and sizes of files.
#pragma once

#include "interface/number_edit.h"
#include "photo_browser/search/search_page.h"
#include "platform/classes/basic_controls.h"

class CSearchDatePage : public CSearchPage {
public:
    explicit CSearchDatePage(SearchQuestion& question);
    int SetEnabled(bool on, bool updateTab) override;
    void Reset() override;

private:
    // These enums number the radio buttons in their order on the page. The settings store the same
    // numbers, so a new entry in between would change the meaning of stored values.
    enum DateRange { LastDays, LastMonths, Between };
    enum SizeRange { UpTo100KB, UpTo1MB, From1MB, OwnSize };
    struct Values {
        bool byDate = false, hasFrom = false, hasTo = false, bySize = false;
        int dateKind = 0, dateRange = LastDays, days = 1, months = 1;
        int sizeRange = UpTo100KB, sizeKind = 0, size = 500; // `size` is in kB
    };
    struct StoredValue;
    static const StoredValue storedValues[];

    const MessageMap& GetMessageMap() const override;
    bool PreTranslateMessage(MSG& message) override;
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;
    void OnOK() override;
    void OnChoice();
    void enableControls();
    void takeDates(); // from the filter that is changed
    void takeSize();
    void askForDate();
    void askForSize();

    // The state last loaded or saved. The chosen dates aren't in it: askForDate reads them from
    // the pickers.
    Values values;
    CNumberEdit days, months, size;
    CDateTimeCtrl from, to;
};
