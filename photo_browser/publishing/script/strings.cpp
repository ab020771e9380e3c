#include "photo_browser/publishing/script/strings.h"

#include "photo_browser/publishing/script/script_binding.h"

int CScriptStrings::AddHead(const std::string& text) {
    lines.insert(lines.begin(), text);
    return 0;
}

int CScriptStrings::AddTail(const std::string& text) {
    lines.push_back(text);
    return GetCount() - 1;
}

int CScriptStrings::Insert(int index, const std::string& text) {
    if (!has(index)) return -1;
    lines.insert(lines.begin() + index, text);
    return index;
}

std::string CScriptStrings::GetAt(int index) const { return has(index) ? lines[size_t(index)] : ""; }

void CScriptStrings::Delete(int index) {
    if (has(index)) lines.erase(lines.begin() + index);
}

std::string CScriptStrings::GetLines() const {
    std::string text;
    for (const std::string& line : lines)
        text += (&line == lines.data() ? "" : "\r\n") + line;
    return text;
}

// Lines end with LF or CR LF; a CR alone belongs to its line.
void CScriptStrings::SetLines(const std::string& text) {
    lines.clear();
    for (size_t at = 0; at < text.size();) {
        const size_t end = std::min(text.find('\n', at), text.size());
        const bool isPair = end < text.size() && end > at && text[end - 1] == '\r';
        lines.push_back(text.substr(at, end - at - (isPair ? 1 : 0)));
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
