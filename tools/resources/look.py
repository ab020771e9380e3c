"""Writes the colours and sizes of the look as a C++ header: look.py tokens.ini header.h"""
import configparser
import re
import sys

# Both sections must have the same names, in the order of enum Color.
SECTIONS = (("dark", "colors.dark"), ("light", "colors.light"))


def camel(name):
    return re.sub(r"[-_](\w)", lambda match: match[1].upper(), name)


def read_tokens(path):
    tokens = configparser.ConfigParser(interpolation=None, comment_prefixes=(";",), delimiters=("=",))
    tokens.optionxform = str
    tokens.read(path, encoding="utf-8")
    return tokens


def main(source, target):
    tokens = read_tokens(source)
    names = list(tokens["colors.dark"])
    if names != list(tokens["colors.light"]):
        sys.exit(f"{source}: both themes need the same names in the same order")
    out = ["// Written from resources/look/tokens.ini.", "#pragma once", "", "#include <cstdint>", "",
           "namespace look {"]
    out.append("constexpr const char* colorNames[] = {" + ", ".join(f'"{name}"' for name in names) + "};")
    for theme, section in SECTIONS:
        values = []
        for name in names:
            red, green, blue = (int(part) for part in tokens[section][name].split(","))
            values.append(f"0x{blue:02X}{green:02X}{red:02X}")
        out.append(f"constexpr uint32_t {theme}Colors[] = {{{', '.join(values)}}};")
    out.append("// Lengths in pixels at 96 dpi: use them with px().")
    for section in ("type", "space", "line", "size"):
        for name, value in tokens[section].items():
            parts = value.split(",")
            if not all(part.isdigit() for part in parts):
                continue
            member = camel(name) if section in ("size", "type") else camel(f"{section}-{name}")
            if section == "type":
                member = camel(f"text-{name}")
            for part, end in zip(parts, ("",) if len(parts) == 1 else ("Width", "Height")):
                out.append(f"constexpr int {member}{end} = {part};")
    out.append("} // namespace look")
    with open(target, "w", encoding="utf-8") as file:
        file.write("\n".join(out) + "\n")


if __name__ == "__main__":
    main(*sys.argv[1:])
