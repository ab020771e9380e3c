"""Reads the text files of a resource library. Each line describes one element; its parts are indented below."""
import re

TOKEN = re.compile(
    r'\s*(?:(?P<comment>\#.*)|"(?P<text>(?:[^"\\]|\\.)*)"|(?P<name>[A-Z]\w*)\s*=\s*(?P<given>\d+)(?!\S)'
    r'|(?P<key>[a-z][\w-]*)=(?:"(?P<quoted>(?:[^"\\]|\\.)*)"|(?P<value>\S+))|(?P<word>[^\s"]+))')
ESCAPES = {"n": "\n", "t": "\t", '"': '"', "\\": "\\"}


class ResourceError(Exception):
    pass


class Line:
    """A line and the lines that are indented below it. The first word is its kind."""

    def __init__(self, path, number, indent):
        self.path, self.number, self.indent = path, number, indent
        self.kind = ""
        self.names = []  # (name or None, number or None): what the line defines or refers to
        self.texts = []
        self.words = []
        self.options = {}
        self.children = []

    def error(self, message):
        return ResourceError(f"{self.path}:{self.number}: {message}")

    @property
    def text(self):
        return self.texts[0] if self.texts else ""


def unescape(text, line):
    def replace(match):
        if match[1] not in ESCAPES:
            raise line.error(f"unknown escape \\{match[1]}")
        return ESCAPES[match[1]]

    return re.sub(r"\\(.)", replace, text)


def parse_line(raw, path, number):
    line = Line(path, number, len(raw) - len(raw.lstrip(" ")))
    if "\t" in raw[: line.indent + 1]:
        raise line.error("indent with blanks, not with tabs")
    at, raw = 0, raw.rstrip()
    while at < len(raw):
        match = TOKEN.match(raw, at)
        if not match:
            raise line.error(f"can't read: {raw[at:].strip()}")
        at = match.end()
        if match["comment"] is not None:
            break
        if match["text"] is not None:
            line.texts.append(unescape(match["text"], line))
        elif match["name"]:
            line.names.append((match["name"], int(match["given"])))
        elif match["key"]:
            value = match["quoted"] if match["quoted"] is not None else match["value"]
            line.options[match["key"]] = unescape(value, line)
        elif re.fullmatch(r"\d+", match["word"]):
            line.names.append((None, int(match["word"])))
        elif re.fullmatch(r"[A-Z]\w*", match["word"]):
            line.names.append((match["word"], None))
        elif not line.kind:
            line.kind = match["word"]
        else:
            line.words.append(match["word"])
    return line


def read(path):
    """Returns the top-level lines of a file with their children."""
    with open(path, encoding="utf-8") as file:
        raw_lines = file.read().split("\n")
    top, open_lines = [], []
    for number, raw in enumerate(raw_lines, 1):
        if not raw.strip() or raw.lstrip().startswith("#"):
            continue
        line = parse_line(raw, path, number)
        while open_lines and open_lines[-1].indent >= line.indent:
            open_lines.pop()
        (open_lines[-1].children if open_lines else top).append(line)
        open_lines.append(line)
    return top
