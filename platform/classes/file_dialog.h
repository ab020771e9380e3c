// Asks for a file to open or to save, or for a folder.
//
//     CFileDialog dialog(CFileDialog::Purpose::Open, *this);
//     dialog.filter = "Pictures|*.jpg;*.png|All files|*.*||";
//     if (dialog.DoModal() == IDOK) open(dialog.path);
//
// Derived classes may add controls beside the list and look at what is chosen.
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

    std::string title;            // empty: the usual one
    std::string path;             // proposed, and then chosen; may be a bare name
    std::string folder;           // where it begins; empty: that of the path, or the last one
    std::string filter;           // pairs of description and masks, "|" behind each
    int filterIndex = 1;          // from 1
    std::string defaultExtension; // for names that are typed without one
    bool asksBeforeReplacing = true;

    std::string selectedPath() const; // what would be chosen now

protected:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    virtual void OnFileNameChange() {}
    virtual void OnTypeChange() {}
    virtual bool OnFileNameOK() { return true; } // false: the dialog stays
    // False: the name gets the extension of the chosen type. When saving, only those of the offered types count, so
    // that no file has a name that its program doesn't expect.
    virtual bool HasExtension(const std::string& name) const;
    virtual std::string WithUsualExtension(const std::string& name) const { return name; } // where it has another
    void PrepareTemplate(DialogTemplate& description) override;

    const Purpose purpose;

private:
    struct FileType {
        std::string description, masks;
    };
    void readTypes();
    Result<void> open(const std::string& newFolder);
    void show(const std::string& newFolder); // the user hears why it can't be opened
    void fillPlaces();
    void fillList(std::vector<FileInfo> found);
    void fitColumns();
    std::string completed(const std::string& name) const; // with an extension where it needs one
    bool accept(const std::string& file);
    bool refuse(UINT text, const std::string& name); // tells the user; false
    const std::string& masks() const;

    void OnItemChanged(NMLISTVIEW& notice);
    void OnDoubleClick(NMLISTVIEW& notice);
    void OnDisplayInfo(NMLVDISPINFO& notice);
    LRESULT OnBeginLabelEdit(NMLVDISPINFO& notice);
    void OnEndLabelEdit(NMLVDISPINFO& notice);
    void OnSize();
    void OnPlace();
    void OnType();
    void OnUp();
    void OnNewFolder();

    std::vector<FileType> types;
    std::string typedMasks; // "*.png" in the name field
    std::vector<std::string> places;
    std::vector<FileInfo> items;
    std::string made; // the last new folder. Nothing else can be renamed: a slow second click means "this file"
    CListCtrl list;
    CComboBox placeBox, typeBox;
};

// Asks the user when there is such a file.
bool MayReplaceFile(HWND owner, const std::string& file);

#pragma GCC visibility pop
