"""Checks that printf formats match the arguments that the code passes."""
import re

CONVERSION = re.compile(r"%(?:%|[-+ #0]*(\*|\d+)?(?:\.(\*|\d+))?(hh|h|ll|l|I64|z)?([a-zA-Z]))")
KINDS = {"text": 1, "int": 2, "long": 3, "real": 4}
LETTERS = dict.fromkeys("diuxXc", "int") | dict.fromkeys("fgeEG", "real") | {"s": "text"}


def kinds_in(text):
    """The types of the arguments of a format, or None if it contains an unknown conversion."""
    kinds = []
    rest = CONVERSION.sub("", text)
    if "%" in rest:
        return None
    for match in CONVERSION.finditer(text):
        if match[0] == "%%":
            continue
        kinds += ["int"] * [match[1], match[2]].count("*")
        if match[4] not in LETTERS:
            return None
        kind = LETTERS[match[4]]
        kinds.append("long" if kind == "int" and match[3] in ("I64", "ll", "z") else kind)
    return kinds


def check(line, text, declared):
    for kind in declared:
        if kind not in KINDS:
            raise line.error(f"arguments are text, int, long or real, not {kind}")
    found = kinds_in(text)
    if found != declared:
        raise line.error(f"the text takes ({', '.join(found or ['?'])}), the code gives ({', '.join(declared)})")
