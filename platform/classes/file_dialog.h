// A dialog to open or save a file, or to choose a folder.
//
//     CFileDialog dialog(CFileDialog::Purpose::Open, *this);
//     dialog.filter = "Pictures|*.jpg;*.png|All files|*.*||";
//     if (dialog.DoModal() == IDOK) open(dialog.path);
//
// Derived classes can add controls beside the list and react to the selection.
#pragma once

#include "platform/base/file.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/dialog.h"
#include "platform/classes/list_ctrl.h"

#pragma GCC visibility push(default)

class CFileDialog : public CDialog {
public:
    enum class Purpose { Open, Save, Folder };
    explicit CFileDialog(Purpose purpose, HWND owner = nullptr);

    std::string title;            // empty: the default title
    std::string path;             // the proposed path, then the chosen one; may be a name without a folder
    std::string folder;           // the initial folder; empty: that of `path`, or the last one used
    std::string filter;           // pairs of a description and masks, each followed by "|"
    int filterIndex = 1;          // from 1
    std::string defaultExtension; // for names that are typed without an extension
    bool asksBeforeReplacing = true;
    bool makesFolder = false; // if the name of a folder is typed that doesn't exist yet

    std::string selectedPath() const; // the path that OK would choose now

    bool PreTranslateMessage(MSG& message) override;

protected:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    virtual void OnFileNameChange() {}
    virtual void OnTypeChange() {}
    virtual bool OnFileNameOK() { return true; } // false: the dialog stays open
    // If this returns false, the extension of the selected type is added. When saving, only the extensions of the
    // offered types count, so that no file gets an extension that doesn't fit its content.
    virtual bool HasExtension(const std::string& name) const;
    // Replaces an unusual extension, such as .jpeg.
    virtual std::string WithUsualExtension(const std::string& name) const { return name; }
    void PrepareTemplate(DialogTemplate& description) override;

    const Purpose purpose;

private:
    struct FileType {
        std::string description, masks;
    };
    void readTypes();
    Result<void> open(const std::string& newFolder);
    void show(const std::string& newFolder); // shows a message if that fails
    void leaveFor(const std::string& newFolder);
    void goToName();                         // gives the keys to the file's name and selects it
    bool make(const std::string& newFolder); // shows a message if that fails
    void renameNewFolder(const LVITEM& item);
    void fillPlaces();
    void fillList(std::vector<FileInfo> found);
    void fitColumns();
    std::string completed(const std::string& name) const; // adds the extension if needed
    bool accept(const std::string& file);
    bool refuse(UINT text, const std::string& name); // shows a message and returns false
    const std::string& masks() const;
    int mark(const std::string& name); // returns the item's index in the list, or -1 if there is none
    const FileInfo* marked() const;    // in the list; null if there is none

    void OnItemChanged(NMLISTVIEW& notice);
    void OnClick(NMLISTVIEW& notice);
    void OnDoubleClick(NMLISTVIEW& notice);
    void OnDisplayInfo(NMLVDISPINFO& notice);
    LRESULT OnBeginLabelEdit(NMLVDISPINFO& notice);
    void OnEndLabelEdit(NMLVDISPINFO& notice);
    void OnSize();
    void OnActivate();
    void OnNameField();
    void OnPlace();
    void OnType();
    void OnUp();
    void OnNewFolder();

    std::vector<FileType> types;
    std::string typedMasks; // masks that the user has typed as a name, such as "*.png"
    std::vector<std::string> places;
    std::vector<FileInfo> items;
    // The last new folder; only this one can be renamed, because otherwise a slow double-click would start renaming.
    std::string made;
    HWND keysBeforeUp = nullptr; // the control that had the focus when "Up" was clicked
    bool isGoingByKeys = false;  // a key other than Enter was pressed after the last click
    CListCtrl list;
    CComboBox placeBox, typeBox;
};

// If the file exists, asks the user whether to replace it.
bool MayReplaceFile(HWND owner, const std::string& file);

#pragma GCC visibility pop
