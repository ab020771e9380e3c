"""Tests of the resource compiler: errors in texts, and the output for valid ones. Run by CTest."""
import os
import re
import struct
import sys
import tempfile
import unittest

sys.path.insert(0, os.path.dirname(__file__))
from controls import Styles
from library import DIALOG, MENU, STRING, Library
from look import read_tokens
from source import ResourceError

ROOT = os.path.join(os.path.dirname(__file__), "..", "..")
HEADERS = [os.path.join(ROOT, "platform", "windows", name) for name in ("window.h", "controls/control_styles.h")]


def compile_files(files, translation=""):
    """files: the contents of a.txt and b.txt."""
    with tempfile.TemporaryDirectory() as folder:
        paths = [os.path.join(folder, name) for name in ("a.txt", "b.txt", "translation.txt")]
        for path, content in zip(paths, [*files, translation]):
            with open(path, "w", encoding="utf-8") as file:
                file.write(content)
        library = Library(read_tokens(os.path.join(ROOT, "resources", "look", "tokens.ini")), Styles(HEADERS))
        library.load(paths[:2])
        library.translate(paths[2:])
        headers = [re.findall(r"int (\w+ = \d+)", library.header_text("L", path)) for path in paths[:2]]
        return library, library.file_bytes(), headers


def compile_text(text, translation=""):
    return compile_files(["ids 41000 to 41099\n" + text, ""], translation)[:2]


class Compiler(unittest.TestCase):
    def test_refuses(self):
        for text, message in {
            'strings\n  A "%d of %s" takes int int': r":3: the text takes \(int, text\)",
            'strings\n  A "%y" takes int': "the text takes",
            'strings\n  A=7 "a"\n  B=7 "b"': "7 exists already",
            'strings\n  A=7 "a"\nmenu A=8\n  item B "b"': "A is 7 elsewhere",
            'dialog D ""\n  label "a"': "caption is empty",
            'dialog D "d"\n  button Ok " "': "caption is empty",
            'dialog D "d"\n  row\n    label "a" sideways': "knows no word sideways",
            'menu M\n  item A ""': "caption is empty",
            'menu M\n  item A "&Open"\n  item B "&other"': "o chooses \"&Open\" already",
            'dialog D "d"\n  pages\n    column\n      label "&Name"\n  buttons\n    button Ok "&New"': "N chooses \"&New\" already",
            'menu M\n  item A "Open" "Ctrl+Return"': "unknown key",
            "menu M\n  item A \"a\" icon=no-such-icon": "no icon named",
            'keys K\n  key "Ctl+A" A': "unknown key: Ctl",
            "strings\n\tA \"a\"": "indent with blanks",
            'strings\n  A "a\\q"': "unknown escape",
        }.items():
            with self.subTest(text), self.assertRaisesRegex(ResourceError, message):
                compile_text(text)

    def test_new_names_get_numbers_of_their_own_file(self):
        first = 'ids 41200 to 41201\nmenu M\n  item New "New"\n  item Given "Given"\n'
        other = 'ids 41000 to 41002\nstrings\n  Given=7 "x"\n  X "x"\n  Y=41000 "y"\n'
        _, data, headers = compile_files([first, other])
        self.assertEqual(headers, [["M = 41200", "New = 41201"], ["Given = 7", "Y = 41000", "X = 41001"]])
        self.assertEqual(struct.unpack("<4sII", data[:12]), (b"KRES", 1, 4))
        for text, message in {
            'strings\n  A "a"': "A needs a number; the file's first line could be: ids 4",
            'ids 41002 to 41005\nstrings\n  A "a"': "b.txt has some of these numbers; free: ids ",
            'ids 41200 to 41200\nstrings\n  A "a"\n  B "b"': "B needs a number",
            'strings\n  A=41002 "a"': "41002 belongs to new names of b.txt",
            'ids 41200 to 41209\nmenu A\n  item X "x"': "X is new in a.txt too",
            'strings\n  Given=7 "x"': "Given has its number in a.txt",
            'ids 100 to 200': "ids are two numbers from 41000",
        }.items():
            with self.subTest(text), self.assertRaisesRegex(ResourceError, message):
                compile_files([text, other])

    def test_radio_buttons_begin_a_group_in_each_part(self):
        text = ('dialog D "d"\n  group "a"\n    radio A "a"\n    radio B "b"\n  group "b"\n    radio C "c"\n')
        library, _ = compile_text(text)
        data, group = library.entries[DIALOG, library.ids["D"]](), 0x20000
        styles = [struct.unpack("<I", data[at + 4 : at + 8])[0] & group
                  for at in (data.index(struct.pack("<I", library.ids[name])) for name in "ABC")]
        self.assertEqual(styles, [group, 0, group])

    def test_translations_lie_over_the_original(self):
        original = 'strings\n  Lost "%s is lost" takes text\n  Kept "Kept"\nmenu M\n  item Open "&Open..."\n'
        library, data = compile_text(original, 'menu M\n  item Open "&\u00d6ffnen..."\nstrings\n  Lost "%s fehlt"\n')
        self.assertEqual(library.texts[library.ids["Lost"]], "%s fehlt")
        for text, is_there in {"%s fehlt": True, "Kept": True, "&\u00d6ffnen...": True, "&Open...": False}.items():
            self.assertEqual(text.encode() in data, is_there, text)
        for translation, message in {
            'strings\n  Lost "%d fehlt"': "the text takes",
            'strings\n  Gone "weg"': "the original has no Gone",
            'menu M\n  item Open "a"\n  item Lost "b"': "differ from the original's",
        }.items():
            with self.subTest(translation), self.assertRaisesRegex(ResourceError, message):
                compile_text(original, translation)


if __name__ == "__main__":
    unittest.main()
