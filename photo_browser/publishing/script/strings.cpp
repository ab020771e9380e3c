/*
 * Keeps a list of texts that scripts address by index from 0, together with the memory these texts
 * use. Every change of the list adjusts that sum in the same step, so textBytes() can answer
 * without walking through the list. SetLines() and GetLines() convert between the list and one
 * text with line breaks.
 */
#include "photo_browser/publishing/script/strings.h"

#include "photo_browser/publishing/script/script_binding.h"
#include "photo_browser/publishing/script/script_files.h"

int CScriptStrings::AddHead(const std::string& text) {
    lines.insert(lines.begin(), text);
    // Measures the text in the list, not the argument, because Delete() later subtracts what it
    // measures there.
    bytes += bytesOf(lines.front());
    return 0;
}

int CScriptStrings::AddTail(const std::string& text) {
    bytes += bytesOf(lines.emplace_back(text));
    return GetCount() - 1;
}

int CScriptStrings::Insert(int index, const std::string& text) {
    // An index equal to the count is refused too, so an empty list can only be filled with
    // AddHead(), AddTail() or SetLines().
    if (!has(index)) return -1;
    bytes += bytesOf(*lines.insert(lines.begin() + index, text));
    return index;
}

std::string CScriptStrings::GetAt(int index) const { return has(index) ? lines[size_t(index)] : ""; }

void CScriptStrings::Delete(int index) {
    if (!has(index)) return;
    bytes -= bytesOf(lines[size_t(index)]);
    lines.erase(lines.begin() + index);
}

void CScriptStrings::Clear() {
    lines.clear();
    bytes = 0;
}

std::string CScriptStrings::GetLines() const {
    std::string text;
    for (const std::string& line : lines) {
        // The first line is recognised by its address, so an empty one still gets its break: ""
        // and "a" give "\r\na".
        if (&line != lines.data()) text += "\r\n";
        text += line;
        if (text.size() > longestScriptText) throw ScriptStop{"the text grows too long"};
    }
    return text;
}

// Lines end with LF or CR LF. A single CR is part of the line.
void CScriptStrings::SetLines(const std::string& text) {
    Clear();
    for (size_t at = 0; at < text.size();) {
        // Without another LF the line ends with the text. "a\r\nb" gives "a" (end is 2, the CR is
        // cut off), then "b" from 3 on. A break at the very end adds no empty line.
        const size_t end = std::min(text.find('\n', at), text.size());
        const bool isPair = end < text.size() && end > at && text[end - 1] == '\r';
        AddTail(text.substr(at, end - at - (isPair ? 1 : 0)));
        at = end + 1;
    }
}

ScriptClass stringsClass() {
    return {"CStrings",
            make<CScriptStrings>,
            {method<&CScriptStrings::GetCount>("GetCount"), method<&CScriptStrings::AddHead>("AddHead"),
             method<&CScriptStrings::AddTail>("AddTail"), method<&CScriptStrings::Insert>("Insert"),
             method<&CScriptStrings::GetAt>("GetAt"), method<&CScriptStrings::Delete>("Delete"),
             method<&CScriptStrings::GetLines>("GetLines"), method<&CScriptStrings::SetLines>("SetLines"),
             method<&CScriptStrings::Clear>("Clear")}};
}
