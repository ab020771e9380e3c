"""Compiles text files to a resource library."""
import json
import os
import re
import struct

import controls
import formats
import icons
from ids import Ids, every_name
from source import read

STRING, MENU, DIALOG, KEYS, PICTURE = 1, 2, 3, 4, 5
MENU_WORDS = {"greyed": 1, "checked": 8, "radio": 0x208, "default": 0x1000}
POPUP, SEPARATOR = 0x10, 0x800
KEY_NAMES = {"Backspace": 8, "Tab": 9, "Enter": 13, "Escape": 27, "Space": 32, "PageUp": 33, "PageDown": 34, "End": 35,
             "Home": 36, "Left": 37, "Up": 38, "Right": 39, "Down": 40, "Insert": 45, "Delete": 46, "Multiply": 106,
             "Add": 107, "Subtract": 109, "Divide": 111, "Plus": 187, "Comma": 188, "Minus": 189, "Period": 190,
             # the names that menus show
             "Esc": 27, "Page Up": 33, "Page Down": 34, "Num 0": 96, "Num *": 106, "Num +": 107, "Num -": 109, "Num /": 111}
PICTURE_KINDS = {"toolbar": 1, "icon": 2, "drawn": 3, "cursor": 4}


def text_bytes(text):
    data = text.encode("utf-8")
    return struct.pack("<I", len(data)) + data


class Library:
    def __init__(self, tokens, styles):
        self.tokens, self.styles = tokens, styles
        self.names = Ids()
        self.ids = self.names.numbers
        self.entries = {}  # (type, id) -> a function that returns the bytes; called when all ids and pictures are known
        self.sheet = icons.IconSheet()
        self.menu_icons = {}
        self.texts = {}
        self.declared = {}  # string -> the types of its arguments, which translations must also have
        self.shapes = {}  # entry -> kinds and ids of its lines, which translations must also have
        self.translated = None  # the entries that are translated already; None while the originals are read

    # ---- ids ----

    def id_of(self, line, missing=None):
        if not line.names:
            if missing is None:
                raise line.error("an id is missing")
            return missing
        name, number = line.names[0]
        return number if name is None else self.ids[name]

    def add(self, line, kind, number, content):
        key, shape = (kind, number), None if kind == STRING else self.shape(line)
        if key in (self.entries if self.translated is None else self.translated):
            raise line.error(f"{number} exists already")
        if self.translated is not None:
            if key not in self.entries:
                raise line.error(f"the original has no {number}")
            if self.shapes[key] != shape:
                raise line.error("lines or ids differ from the original's")
            self.translated.add(key)
        self.shapes[key] = shape
        self.entries[key] = content

    def shape(self, line):
        return line.kind, [number or self.ids[name] for name, number in line.names], list(map(self.shape, line.children))

    # ---- reading files ----

    def load(self, paths):
        files = {path: read(path) for path in paths}
        self.names.read(files)
        self.take(files)

    def translate(self, paths):
        """Replaces the original texts by translated ones. Texts without a translation stay."""
        self.translated = set()
        files = {path: read(path) for path in paths}
        for lines in files.values():
            for line, name, number in every_name(lines):
                if name not in self.ids:
                    raise line.error(f"the original has no {name}")
                if number not in (None, self.ids[name]):
                    raise line.error(f"{name} is {self.ids[name]} in the original")
        self.take(files)

    def take(self, files):
        handlers = {"strings": self.strings, "menu": self.menu, "dialog": self.dialog, "keys": self.keys,
                    "pictures": self.pictures, "ids": lambda line: None}
        for lines in files.values():
            for line in lines:
                if line.kind not in handlers:
                    raise line.error(f"unknown: {line.kind}")
                handlers[line.kind](line)

    def strings(self, section):
        for line in section.children:
            if len(line.texts) != 1:
                raise line.error("a string is an id and one text")
            declared = line.words[1:] if line.kind == "" and line.words[:1] == ["takes"] else []
            if line.kind == "takes":
                declared = line.words
            elif line.kind:
                raise line.error(f"unknown: {line.kind}")
            declared = self.declared.setdefault(self.id_of(line), declared)
            if declared:
                formats.check(line, line.text, declared)
            kinds = bytes([len(declared)] + [formats.KINDS[kind] for kind in declared])
            self.texts[self.id_of(line)] = line.text
            self.add(line, STRING, self.id_of(line), lambda data=kinds + line.text.encode("utf-8"): data)

    def menu(self, line):
        self.add(line, MENU, self.id_of(line), lambda: self.menu_items(line))
        self.note_menu_icons(line)
        self.check_letters(line)
        keys = list(self.shown_keys(line))
        if keys and self.translated is None:  # translations may use other names for keys
            self.entries[KEYS, self.id_of(line)] = lambda: struct.pack("<H", len(keys)) + b"".join(keys)

    def check_letters(self, menu):
        taken = {}
        for line in menu.children:
            self.take_letter(line, taken)
            self.check_letters(line)

    def check_dialog_letters(self, part, taken):
        """Access keys must be unique among visible elements. Of the pages of a tab control, only one is visible."""
        pages = [page for line in part.children if line.kind == "pages" for page in line.children]
        for line in part.children:
            if line.kind != "pages":
                self.take_letter(line, taken)
                self.check_dialog_letters(line, taken)
        for page in pages:
            self.check_dialog_letters(page, dict(taken))

    @staticmethod
    def take_letter(line, taken):
        letter = re.search(r"&([^&])", line.text.replace("&&", ""))
        if letter and taken.setdefault(letter[1].lower(), line) is not line:
            raise line.error(f"{letter[1]} chooses \"{taken[letter[1].lower()].text}\" already")

    def shown_keys(self, menu):
        """The accelerators in the second texts of menu items. {N} and the like are placeholders, not keys."""
        for line in menu.children:
            if line.kind == "item" and len(line.texts) > 1 and line.texts[1][0] not in "{$":
                yield self.key_bytes(line, line.texts[1])
            yield from self.shown_keys(line)

    def note_menu_icons(self, line):
        icon = line.options.get("icon")
        if icon:
            self.want_icon(line, icon)
            number = self.menu_icons.setdefault(icon, 0x10000 + len(self.menu_icons))
            color = "icon-quiet"
            self.entries[PICTURE, number] = lambda: self.picture_bytes("icon", color, [icon], 16, 0)
        for child in line.children:
            self.note_menu_icons(child)

    def menu_items(self, menu):
        data = struct.pack("<H", len(menu.children))
        for line in menu.children:
            flags = 0
            for word in line.words:
                if word not in MENU_WORDS:
                    raise line.error(f"a menu item knows no word {word}")
                flags |= MENU_WORDS[word]
            if line.kind == "separator":
                data += struct.pack("<III", SEPARATOR, 0, 0) + text_bytes("")
                continue
            if line.kind not in ("item", "popup"):
                raise line.error(f"unknown: {line.kind}")
            if not line.text.strip():
                raise line.error("the caption is empty")
            text = "\t".join(line.texts)  # the second text is the accelerator
            icon = self.menu_icons.get(line.options.get("icon"), 0)
            if line.kind == "popup":
                data += struct.pack("<III", flags | POPUP, self.id_of(line, 0), icon) + text_bytes(text)
                data += self.menu_items(line)
            else:
                data += struct.pack("<III", flags, self.id_of(line), icon) + text_bytes(text)
        return data

    def keys(self, section):
        data = struct.pack("<H", len(section.children))
        for line in section.children:
            data += self.key_bytes(line, line.text)
        self.add(section, KEYS, self.id_of(section), lambda: data)

    def key_bytes(self, line, text):
        modifiers, key = re.fullmatch(r"((?:(?:Shift|Ctrl|Alt)\+)*)(.*)", text).groups()
        flags = 1 | sum({"Shift": 4, "Ctrl": 8, "Alt": 16}[name] for name in set(modifiers.split("+")) - {""})
        if len(key) == 1 and key.isalnum():
            code = ord(key.upper())
        elif re.fullmatch(r"F\d+", key):
            code = 111 + int(key[1:])
        else:
            code = KEY_NAMES.get(key) or self.fail(line, f"unknown key: {text}")
        return struct.pack("<HHH", flags, code, self.id_of(line))

    @staticmethod
    def fail(line, message):
        raise line.error(message)

    # ---- dialogs ----

    def dialog(self, line):
        flags = 0
        for word in line.words:
            flags |= controls.DIALOG_WORDS.get(word) or self.fail(line, f"a dialog knows no word {word}")
        if not flags & controls.DIALOG_WORDS["page"] and not line.text.strip():
            raise line.error("the caption is empty")
        width, height = (int(line.options.get(name, 0)) for name in ("width", "height"))
        self.check_dialog_letters(line, {})
        data = struct.pack("<IHH", flags, width, height) + text_bytes(line.text) + self.children(line, [True])
        self.add(line, DIALOG, self.id_of(line), lambda: data)

    def children(self, parent, first_radio):
        data = struct.pack("<H", len(parent.children))
        for line in parent.children:
            data += self.element(line, first_radio)
        return data

    def element(self, line, first_radio):
        """Containers and controls have the same record. Elements below a control are indented in the dialog."""
        width, height, lines = (int(line.options.get(name, 0)) for name in ("width", "height", "lines"))
        if line.kind in controls.CONTAINERS:
            flags = 0
            for word in line.words:
                flags |= controls.LAYOUT_WORDS.get(word) or self.fail(line, f"a {line.kind} knows no word {word}")
            if line.kind == "group" and not line.text.strip():
                raise line.error("the caption is empty")
            if line.kind == "group":
                first_radio = [True]
            head = struct.pack("<BIIIHHH", controls.CONTAINERS[line.kind], self.id_of(line, 0xFFFFFFFF), 0, flags, width,
                               height, lines)
            return head + text_bytes("") + text_bytes(line.text) + self.children(line, first_radio)
        kind = controls.KINDS.get(line.kind)
        if not kind:
            raise line.error(f"unknown: {line.kind}")
        texts = list(line.texts)
        window_class = kind.window_class or (texts.pop(0) if texts else self.fail(line, "the class is missing"))
        style, flags = self.styles.of_control(line, kind, window_class)
        text = texts[0] if texts else ""
        drawn = "owner-draw" in line.words or "icon" in line.words or "bitmap" in line.words
        if kind.needs_text and not text.strip() and not drawn:
            raise line.error("the caption is empty")
        if line.kind == "radio" and first_radio[0]:
            style |= self.styles.bits("WS_GROUP")
            first_radio[0] = False
        if "image" in line.options:
            name = line.options["image"]
            text = "#" + str(self.ids[name] if name in self.ids else int(name))
        head = struct.pack("<BIIIHHH", 0, self.id_of(line, 0xFFFFFFFF), style, flags, width, height, lines)
        return head + text_bytes(window_class) + text_bytes(text) + self.children(line, first_radio)

    # ---- pictures ----

    def want_icon(self, line, icon, size=16, outline=0.0):
        try:
            self.sheet.want(icon, size, outline)
        except (FileNotFoundError, AttributeError) as error:
            raise line.error(str(error)) from None

    def pictures(self, section):
        """toolbar ID icon...   icon ID name size= outline= color=   cursor ID name hot=8,8   drawn ID name
        look: all toolbar pictures in tokens.ini"""
        for line in section.children:
            if line.kind == "look":
                for number, icon in self.tokens["pictures"].items():
                    self.want_icon(line, icon)
                    self.add(line, PICTURE, int(number),
                             lambda icon=icon: self.picture_bytes("toolbar", "icon", [icon], 16, 0))
            elif line.kind in ("toolbar", "icon", "cursor"):
                size, outline = int(line.options.get("size", 16)), float(line.options.get("outline", 0))
                for icon in line.words:
                    self.want_icon(line, icon, size, outline)
                self.add(line, PICTURE, self.id_of(line),
                         lambda line=line, size=size, outline=outline: self.picture_bytes(
                             line.kind, line.options.get("hot", line.options.get("color", "icon")), line.words, size,
                             outline))
                if line.kind == "cursor" and not re.fullmatch(r"\d+,\d+", line.options.get("hot", "")):
                    raise line.error("a cursor needs hot=x,y")
            elif line.kind == "drawn":
                self.add(line, PICTURE, self.id_of(line),
                         lambda line=line: struct.pack("<B", PICTURE_KINDS["drawn"]) + text_bytes(line.words[0])
                         + struct.pack("<B", 0))
            else:
                raise line.error(f"unknown: {line.kind}")

    def picture_bytes(self, kind, color, names, size, outline):
        data = struct.pack("<B", PICTURE_KINDS[kind]) + text_bytes(color) + struct.pack("<B", len(icons.SCALES))
        for scale in icons.SCALES:
            covers = [self.sheet.get(name, scale, size, outline) for name in names]
            if kind == "toolbar":
                covers = [icons.without_a_row(cover) for cover in covers]
            width, height = sum(cover.width for cover in covers), covers[0].height
            data += struct.pack("<HHH", int(96 * scale), width, height)
            data += b"".join(b"".join(cover.rows[y] for cover in covers) for y in range(height))
        return data

    # ---- results ----

    def file_bytes(self):
        """"KRES", version, count; type, id, offset and size of each entry in order; then the entries."""
        self.sheet.draw()
        contents = [(key, self.entries[key]()) for key in sorted(self.entries)]
        offset = 12 + 16 * len(contents)
        head, body = struct.pack("<4sII", b"KRES", 1, len(contents)), b""
        for (kind, number), data in contents:
            head += struct.pack("<IIII", kind, number, offset + len(body), len(data))
            body += data
        return head + body

    def built_in_text(self):
        """The strings as C++ code, for a library that needs them even if its resource file is missing."""
        return "".join(f"TEXT({number}, {json.dumps(text, ensure_ascii=False)})\n"
                       for number, text in sorted(self.texts.items()))

    def header_text(self, name, path):
        """The C++ header with the ids of one text file."""
        lines = [f"// The ids of {os.path.basename(path)} in {name}.res, written when it was built.", "#pragma once", "",
                 f"namespace {name}_ids {{"]
        lines += [f"constexpr int {key} = {number};" for key, number in self.names.declared(path)]
        return "\n".join(lines + [f"}} // namespace {name}_ids"]) + "\n"
