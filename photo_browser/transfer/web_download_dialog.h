// Downloads the pictures of a web site to a folder. The dialog is modeless.
#pragma once

#include <optional>

#include "interface/image_button.h"
#include "interface/number_edit.h"
#include "photo_browser/transfer/remembered_passwords.h"
#include "photo_browser/transfer/web_crawl.h"
#include "photo_browser/widgets/history_combo.h"
#include "platform/base/latest_request.h"
#include "platform/classes/dialog.h"
#include "platform/classes/list_ctrl.h"

class CWebDownloadDialog : public CDialog {
public:
    explicit CWebDownloadDialog(std::string folder);

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override {} // Enter doesn't close the dialog
    void OnCancel() override;
    void OnDestroy();
    void OnAddressLeft();
    void OnBrowse();
    void OnProxy();
    void OnStart();
    void OnTimer();
    void OnProgress();

    void loadValues();
    void loadPassword();
    void saveValues();
    void splitAddress(); // moves the login to its fields, and offers the server's domains
    void addDomains(std::string_view server);
    std::string serverOfAddress() const;
    void showWhatApplies(); // enables and disables controls according to the options
    CrawlOrder makeOrder();
    void showSlots();
    void showSummary(const std::string& text);
    void finish();

    const std::string firstFolder;
    CHistoryCombo address, folder;
    CImageButton browseButton;
    CComboBox layout, domain;
    CNumberEdit depth, minimum, maximum;
    CListCtrl slotList;
    LatestRequest loadingPassword;
    CPasswordField password;
    std::unique_ptr<WebCrawl> crawl; // exists while a download is running
};

// Opens the dialog, which deletes itself when it is closed.
void DownloadPictures(HWND owner, const std::string& folder);
