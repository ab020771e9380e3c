// Copies or moves pictures from a card to a folder, including their audio notes.
#pragma once

#include <map>
#include <set>

#include "interface/image_button.h"
#include "photo_browser/acquisition/card_folders.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/files/file_actions.h"
#include "photo_browser/previews/preview_list.h"
#include "photo_browser/widgets/history_combo.h"
#include "platform/base/latest_request.h"
#include "platform/classes/dialog.h"

struct ImportedPictures {
    std::string from, to;              // folders; "" if nothing was imported
    std::vector<std::string> pictures; // new files in `to`
    std::string known;                 // a picture that was there already, or ""
};

class CDeviceImportDlg : public CDialog {
public:
    // Volume: searches for a folder with pictures. NewVolume: the same, but the dialog is opened because a card was
    // inserted, not by the user. Folder: uses the given folder, unless it is the root of a card.
    enum class From { Folder, Volume, NewVolume };
    CDeviceImportDlg(HWND owner, CAppContext& context, std::string source, std::string target, From from);
    const ImportedPictures& GetImported() const { return result; } // of all folders that went to the last target

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG& message) override;
    void OnTimer(uintptr_t id);
    void OnSourceChosen();
    void OnSourceTyped() { showState(); }
    void OnSourceLeft() { showFolder(folderIn(sources)); }
    void OnTargetChosen();
    void OnTargetLeft() { showState(); }
    void OnBrowseSource();
    void OnBrowseTarget();
    void OnMarkAll() { markAll(1); }
    void OnMarkNone() { markAll(0); }
    void OnMarkChanged(WPARAM, LPARAM isLast);
    void OnNoticeChanged();
    void OnCopy() { transfer(FileAction::Copy); }
    void OnMove() { transfer(FileAction::Move); }

    void prepareBrowse(CImageButton& button, int id);
    std::string folderIn(const CHistoryCombo& field) const; // the entered folder; relative paths and "~" are resolved
    void chooseTarget(); // proposes no folder on the card itself, and none for albums, since these hold links
    void readFolder(const std::string& path, From kind);
    void showFolder(const std::string& path); // to be called for folders that the user has chosen
    void beginCard();
    void showPictures(CardFolder found);
    void showState();
    bool canTransfer() const;
    void markAll(int mark);
    std::vector<std::string> markedPictures() const;
    CardFolder withUnmarked() const;
    void transfer(FileAction action);
    void noteArrived(const std::string& target, const std::vector<MovedFile>& files, const std::string& known);
    bool takeFromCard(std::set<std::string> files);
    void settle(FileAction action, const std::set<std::string>& arrived);

    CAppContext& context;
    const std::string firstSource;
    std::string firstTarget;
    const From from;
    std::string wanted;                    // the folder that is shown or being read
    std::string goesOnWith;                // the camera's next folder, which the user hasn't chosen
    std::set<std::string> imported;        // the card's folders that have had their turn
    std::map<std::string, bool> wasMarked; // the pictures of these folders: false if they were unmarked each time
    CameraFolders offered = CameraFolders::All;
    CardFolder card; // content of the folder that is shown
    ImportedPictures result;
    CHistoryCombo sources, targets;
    CImageButton browseSource, browseTarget;
    CPreviewList pictures;
    LatestRequest reading;
    bool ignoresKeys = false; // they are still meant for the window that was in front before
};
