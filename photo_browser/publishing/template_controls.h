// The controls for a template's options: a label, a field for the type of the value, and the value itself.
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
    int indent = 0; // left edge of the field in dialog units; 0: there is no column for the label
    std::string label;
    CTemplateParam& value;
};

// Base class of options with a label. The label is on the left, followed by the field and maybe a button. If there is
// no column for the label, it is placed above a field with several lines, and hidden otherwise.
class CTemplateField : public CTemplateControl {
public:
    SIZE GetPreferredSize() const override;
    void Move(const RECT& place) override;

protected:
    struct Part {
        CWnd* window = nullptr;
        int width = 0; // 0: the remaining width
    };
    explicit CTemplateField(const OptionPlace& place, bool hasLines = false);

    COptionPage& page;
    CTemplateParam& value;
    std::vector<Part> parts;
    int height;
    bool grows = false; // uses all of the available height

private:
    int lineAbove() const; // height of the label if it is above the field

    const int indent;
    const bool isLabelAbove;
    CStatic label;
};

// A text with one or several lines, typed or chosen with the button beside it.
class CTemplateEdit : public CTemplateField {
public:
    enum class Helper { None, Tags, Folder, File };
    struct Options {
        DWORD style = 0; // for example ES_UPPERCASE
        int limit = 0;   // in characters; 0: no limit
        Helper helper = Helper::None;
        std::string filter; // for the file dialog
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
