// A small XML text as a tree of elements. Entities that it declares itself are left out, and nothing else is opened.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/base/result.h"

struct XmlElement {
    std::string name;
    std::map<std::string, std::string> attributes;
    std::string text; // without what stands in the elements inside
    std::vector<XmlElement> children;

    bool has(const std::string& attribute) const { return attributes.contains(attribute); }
    std::string attribute(const std::string& attribute, const std::string& missing = {}) const {
        const auto found = attributes.find(attribute);
        return found == attributes.end() ? missing : found->second;
    }
};

Result<XmlElement> readXml(const std::string& text); // the topmost element
