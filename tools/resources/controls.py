"""The window classes and styles for each kind of control in dialog texts."""
import re
from collections import namedtuple

Kind = namedtuple("Kind", "window_class style needs_text stretch", defaults=(False, False))
KINDS = {
    "label": Kind("Static", "SS_LEFT", True),
    "value": Kind("Static", "SS_NOPREFIX SS_ENDELLIPSIS", False, True),  # set by the program, so it can be empty
    "text": Kind("Static", "SS_NOPREFIX", True, True),  # wraps lines
    "heading": Kind("Static", "SS_HEADING", True, True),
    "line": Kind("Static", "SS_ETCHEDHORZ", False, True),
    "picture": Kind("Static", "SS_ICON SS_CENTERIMAGE"),
    "frame": Kind("Static", "SS_ETCHEDFRAME", False, True),
    "edit": Kind("Edit", "WS_TABSTOP WS_BORDER ES_AUTOHSCROLL", False, True),
    "number": Kind("Edit", "WS_TABSTOP WS_BORDER ES_AUTOHSCROLL ES_RIGHT ES_NUMBER"),
    "memo": Kind("Edit", "WS_TABSTOP WS_BORDER WS_VSCROLL ES_MULTILINE ES_AUTOVSCROLL ES_WANTRETURN", False, True),
    "spin": Kind("UpDown", "UDS_SETBUDDYINT UDS_ALIGNRIGHT UDS_AUTOBUDDY UDS_ARROWKEYS"),
    "button": Kind("Button", "WS_TABSTOP", True),
    "check": Kind("Button", "WS_TABSTOP BS_AUTOCHECKBOX", True),
    "check3": Kind("Button", "WS_TABSTOP BS_AUTO3STATE", True),
    "radio": Kind("Button", "WS_TABSTOP BS_AUTORADIOBUTTON", True),
    "combo": Kind("ComboBox", "WS_TABSTOP CBS_DROPDOWNLIST CBS_HASSTRINGS"),
    "combo-edit": Kind("ComboBox", "WS_TABSTOP CBS_DROPDOWN CBS_AUTOHSCROLL CBS_HASSTRINGS", False, True),
    "combo-list": Kind("ComboBox", "WS_TABSTOP CBS_SIMPLE CBS_AUTOHSCROLL CBS_HASSTRINGS", False, True),
    "list": Kind("ListBox", "WS_TABSTOP WS_BORDER WS_VSCROLL LBS_NOTIFY LBS_HASSTRINGS", False, True),
    "check-list": Kind("ListBox", "WS_TABSTOP WS_BORDER WS_VSCROLL LBS_NOTIFY LBS_HASSTRINGS LBS_CHECKBOXES", False,
                       True),
    "slider": Kind("TrackBar", "WS_TABSTOP TBS_NOTICKS", False, True),
    "progress": Kind("Progress", "PBS_SMOOTH", False, True),
    "scroll-bar": Kind("ScrollBar", "SBS_HORZ", False, True),
    "tabs": Kind("TabControl", "WS_TABSTOP", False, True),
    "list-view": Kind("ListView", "WS_TABSTOP", False, True),
    "tree": Kind("TreeView", "WS_TABSTOP TVS_HASBUTTONS TVS_HASLINES TVS_LINESATROOT", False, True),
    "date": Kind("DatePicker", "WS_TABSTOP"),
    "custom": Kind(None, "", False, True),  # custom "ClassName"
}
# Options of controls and the styles that they add; "Class.word" is valid for one window class only.
WORDS = {
    "disabled": "WS_DISABLED", "group": "WS_GROUP", "border": "WS_BORDER", "tab-stop": "WS_TABSTOP",
    "scroll": "WS_VSCROLL", "scroll-across": "WS_HSCROLL",
    "Static.right": "SS_RIGHT", "Static.centred": "SS_CENTER", "Static.path": "SS_PATHELLIPSIS",
    "Static.quiet": "SS_QUIET", "Static.notify": "SS_NOTIFY", "Static.bitmap": "SS_BITMAP",
    "Static.owner-draw": "SS_OWNERDRAW",
    "Edit.right": "ES_RIGHT", "Edit.centred": "ES_CENTER", "Edit.read-only": "ES_READONLY",
    "Edit.password": "ES_PASSWORD", "Edit.upper": "ES_UPPERCASE", "Edit.lower": "ES_LOWERCASE",
    "Button.default": "BS_DEFPUSHBUTTON", "Button.owner-draw": "BS_OWNERDRAW", "Button.icon": "BS_ICON",
    "Button.bitmap": "BS_BITMAP", "Button.push-like": "BS_PUSHLIKE", "Button.notify": "BS_NOTIFY",
    "ComboBox.sorted": "CBS_SORT", "ComboBox.owner-draw": "CBS_OWNERDRAWFIXED",
    "ListBox.sorted": "LBS_SORT", "ListBox.owner-draw": "LBS_OWNERDRAWFIXED", "ListBox.many": "LBS_EXTENDEDSEL",
    "TrackBar.vertical": "TBS_VERT", "ScrollBar.vertical": "SBS_VERT",
    "ListView.report": "LVS_REPORT", "ListView.single": "LVS_SINGLESEL", "ListView.rename": "LVS_EDITLABELS",
    "ListView.keep-selection": "LVS_SHOWSELALWAYS", "TreeView.keep-selection": "TVS_SHOWSELALWAYS",
    "TreeView.rename": "TVS_EDITLABELS",
    "UpDown.wrap": "UDS_WRAP", "UpDown.across": "UDS_HORZ",
}
# Types of static controls and buttons replace the type of the kind instead of being added to it.
TYPE_MASKS = {"Static": "SS_TYPEMASK", "Button": "BS_TYPEMASK"}
CONTAINERS = {"row": 1, "column": 2, "columns": 3, "group": 4, "buttons": 5, "pages": 6}
LAYOUT_WORDS = {"stretch": 1, "fixed": 2, "left": 4, "even": 8, "hidden": 16, "grow": 32, "line": 64}
DIALOG_WORDS = {"page": 1, "resizable": 2, "anchored": 4, "no-close": 8}


class Styles:
    """The values of the style constants, read from the C++ headers."""

    def __init__(self, headers):
        self.numbers = {}
        for path in headers:
            with open(path, encoding="utf-8") as file:
                for name, value in re.findall(r"\b([A-Z]+_\w+)\s*=\s*(0x[0-9A-Fa-f]+|\d+)\b", file.read()):
                    self.numbers[name] = int(value, 0)

    def bits(self, names):
        total = 0
        for name in names.split():
            total |= self.numbers[name]
        return total

    def of_control(self, line, kind, window_class):
        """Style bits and layout flags of a control."""
        style = self.bits("WS_CHILD WS_VISIBLE " + kind.style)
        flags = LAYOUT_WORDS["stretch"] if kind.stretch else 0
        mask = self.bits(TYPE_MASKS.get(window_class, ""))
        for word in line.words:
            name = WORDS.get(f"{window_class}.{word}") or WORDS.get(word)
            if name:
                bits = self.numbers[name]
                style = (style & ~mask if bits & mask else style) | bits
            elif word == "no-tab":
                style &= ~self.numbers["WS_TABSTOP"]
            elif word in LAYOUT_WORDS:
                flags |= LAYOUT_WORDS[word]
            else:
                raise line.error(f"a {line.kind} knows no word {word}")
        if flags & LAYOUT_WORDS["hidden"]:
            style &= ~self.numbers["WS_VISIBLE"]
        if flags & LAYOUT_WORDS["fixed"]:
            flags &= ~LAYOUT_WORDS["stretch"]
        return style | int(line.options.get("style", "0"), 0), flags
