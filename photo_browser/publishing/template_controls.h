// The options of a template: a label, a field of the kind that the template names, and the value behind it.
#pragma once

#include "interface/color_button.h"
#include "interface/color_controls.h"
#include "interface/image_button.h"
#include "interface/number_edit.h"
#include "photo_browser/publishing/template_group.h"
#include "photo_browser/publishing/template_params.h"
#include "platform/classes/choice_controls.h"

struct OptionPlace {
    COptionPage& page;
    int indent = 0; // of the field, in dialog units; 0: there is no label
    std::string label;
    CTemplateParam& value;
};

// What all with a label have in common: it stands on the left, then the field, then perhaps a button. Above several
// lines there is room for a label without a column.
class CTemplateField : public CTemplateControl {
public:
    SIZE GetPreferredSize() const override;
    void Move(const RECT& place) override;

protected:
    struct Part {
        CWnd* window = nullptr;
        int width = 0; // 0: what is left
    };
    explicit CTemplateField(const OptionPlace& place, bool hasLines = false);

    COptionPage& page;
    CTemplateParam& value;
    std::vector<Part> parts; // from left to right
    int height;
    bool grows = false; // takes all the height that it gets

private:
    int lineAbove() const; // of the label, where it stands there

    const int indent;
    const bool isLabelAbove;
    CStatic label;
};

// One line or several, typed or chosen with the button behind them.
class CTemplateEdit : public CTemplateField {
public:
    enum class Helper { None, Tags, Folder, File };
    struct Options {
        DWORD style = 0; // ES_UPPERCASE and others
        int limit = 0;   // characters; 0: any
        Helper helper = Helper::None;
        std::string filter; // of the files to choose from
    };
    CTemplateEdit(const OptionPlace& place, Options options);
    void OnNotice(HWND control, int code) override;

private:
    void choose();
    void insertTag();
    std::string chosenFile(std::string path) const;

    const Options options;
    CEdit edit;
    CImageButton button;
    bool lowerCaseTags = false;
};

class CTemplateSpin : public CTemplateField {
public:
    struct Range {
        float least = 0, most = 100, step = 1, secondStep = 0;
    };
    CTemplateSpin(const OptionPlace& place, const Range& range, const std::string& format);
    void Move(const RECT& place) override;
    void OnNotice(HWND control, int code) override;

private:
    CNumberEdit edit;
};

class CTemplateCombo : public CTemplateField {
public:
    CTemplateCombo(const OptionPlace& place, const std::vector<std::string>& items, bool listOnly);
    void OnNotice(HWND control, int code) override;

private:
    CComboBox combo;
};

class CTemplateColor : public CTemplateField {
public:
    explicit CTemplateColor(const OptionPlace& place);
    void OnNotice(HWND control, int code) override;

private:
    CHexColorEdit edit;
    CColorButton button;
};

class CTemplateCheck : public CTemplateControl {
public:
    CTemplateCheck(const OptionPlace& place, bool pushLike);
    SIZE GetPreferredSize() const override;
    void Move(const RECT& place) override;
    void OnNotice(HWND control, int code) override;

private:
    COptionPage& page;
    CTemplateParam& value;
    CButton button;
    int width, height;
};
