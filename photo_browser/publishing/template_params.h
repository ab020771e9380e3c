// The values of a template's options: read from the file that lies beside the template, written back to it, and handed
// to the template's script as declarations of variables.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"

// One value, kept as a text that can be read as any type.
class CTemplateParam {
public:
    enum class Type { Boolean, Integer, Number, Text, Path };

    CTemplateParam(std::string name, Type type, std::string_view proposal);

    void SetBool(bool value);
    void SetInt(int value);
    void SetNumber(double value);
    void SetText(std::string_view value) { text = value; }
    void SetAs(std::string_view value); // what somebody has written, put into the form of the type

    bool GetBool() const;
    int GetInt() const;
    double GetNumber() const;
    const std::string& GetText() const { return text; }

    std::string StoredForm() const;
    std::string ScriptForm() const;
    void ReadStored(std::string_view stored);

    const std::string name; // "": only the control knows the value
    const Type type;
    bool isChosen = false; // a path that the user has named himself, not the template

private:
    bool isText() const { return type == Type::Text || type == Type::Path; }
    std::string text;
};

class CTemplateParams {
public:
    void SetFile(std::string newFile, std::string newSection) {
        file = std::move(newFile);
        section = std::move(newSection);
    }
    // With its stored value, when the file has one. No section: never. What can't be a variable's name counts as none.
    CTemplateParam& Add(const std::string& name, CTemplateParam::Type type, std::string_view proposal);
    void Clear() { values.clear(); } // the controls that show them must be gone

    std::string BuildScript() const;
    bool SaveAll() const;
    std::vector<std::string> GetChosenPaths() const;

private:
    std::string chosenSection() const;
    std::vector<std::unique_ptr<CTemplateParam>> values;
    std::string file, section;
};
