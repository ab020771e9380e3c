/*
 * Parses XML with libxml2 and copies the result into a tree of XmlElement, which holds no pointers
 * into the parser's document. readXml() builds and frees that document, elementOf() copies an
 * element with its children, and ownText() collects the text directly below a node. References to
 * declared entities are nodes of their own in the document and are left out of the copy.
 */
#include "common/xml/xml_element.h"

#include <libxml/parser.h>

#include <limits>
#include <memory>

namespace {
std::string textOf(const xmlChar* text) { return text ? reinterpret_cast<const char*>(text) : ""; }

// Entities aren't expanded, since nested ones could fill the memory.
std::string ownText(const xmlNode* first) {
    // The pieces are joined without a gap: "one", a comment and "two" give "onetwo".
    std::string text;
    for (const xmlNode* node = first; node; node = node->next)
        if (node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE) text += textOf(node->content);
    return text;
}

// The recursion is limited, since the parser refuses texts that are nested too deeply.
XmlElement elementOf(const xmlNode& node) {
    XmlElement element{.name = textOf(node.name), .text = ownText(node.children)};
    for (const xmlAttr* attribute = node.properties; attribute; attribute = attribute->next)
        element.attributes[textOf(attribute->name)] = ownText(attribute->children);
    for (const xmlNode* child = node.children; child; child = child->next)
        if (child->type == XML_ELEMENT_NODE) element.children.push_back(elementOf(*child));
    return element;
}
} // namespace

Result<XmlElement> readXml(const std::string& text) {
    // Without XML_PARSE_NOENT, so that entities aren't expanded.
    constexpr int options = XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;
    // The parser takes the length as an int, into which a larger size doesn't fit.
    if (text.size() > size_t(std::numeric_limits<int>::max())) return Error{EFBIG, "The XML text is too large."};
    // Declared before the document, so it is freed after it, and it still holds the line of the
    // error when no document results.
    const std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> parser(xmlNewParserCtxt(), xmlFreeParserCtxt);
    if (!parser) return Error{ENOMEM, "There isn't enough memory."};
    const std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)> document(
        xmlCtxtReadMemory(parser.get(), text.data(), int(text.size()), nullptr, nullptr, options), xmlFreeDoc);
    const xmlNode* root = document ? xmlDocGetRootElement(document.get()) : nullptr;
    if (root) return elementOf(*root);
    return Error{EINVAL, "The XML text is damaged in line " + std::to_string(parser->lastError.line) + "."};
}
