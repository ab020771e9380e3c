// Parses a small XML text into a tree of elements. Entities declared in the text are dropped, and no external files are
// opened.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/base/result.h"

struct XmlElement {
    std::string name;
    std::map<std::string, std::string> attributes;
    std::string text; // without the text of child elements
    std::vector<XmlElement> children;

    bool has(const std::string& attribute) const { return attributes.contains(attribute); }
    std::string attribute(const std::string& attribute, const std::string& missing = {}) const {
        const auto found = attributes.find(attribute);
        return found == attributes.end() ? missing : found->second;
    }
};

Result<XmlElement> readXml(const std::string& text); // returns the root element
