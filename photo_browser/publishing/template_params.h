// The values of a template's options. They are stored in a file beside the template and passed to its script as
// declarations of variables.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/types.h"

// A value, stored as text and converted when it is read.
class CTemplateParam {
public:
    enum class Type { Boolean, Integer, Number, Text, Path };

    CTemplateParam(std::string name, Type type, std::string_view proposal);

    void SetBool(bool value);
    void SetInt(int value);
    void SetNumber(double value);
    void SetText(std::string_view value) { text = value; }
    void SetAs(std::string_view value); // converts the text to the type of the value

    bool GetBool() const;
    int GetInt() const;
    double GetNumber() const;
    const std::string& GetText() const { return text; }

    std::string StoredForm() const;
    std::string ScriptForm() const;
    void ReadStored(std::string_view stored);

    const std::string name; // "": the value is neither stored nor passed to the script
    const Type type;
    bool isChosen = false; // a path that was chosen by the user, not by the template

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
    // Adds a value and reads it from the file if it is stored there; not if the section is "". A name that can't be a
    // variable is replaced by "".
    CTemplateParam& Add(const std::string& name, CTemplateParam::Type type, std::string_view proposal);
    void Clear() { values.clear(); } // the controls must be destroyed before

    std::string BuildScript() const;
    bool SaveAll() const;
    std::vector<std::string> GetChosenPaths() const;

private:
    std::string chosenSection() const;
    std::vector<std::unique_ptr<CTemplateParam>> values;
    std::string file, section;
};
