#!/usr/bin/env python3
"""Refuses two types of one name in a library. The linker keeps one copy of each inline function, so that one type's
destructor would run for the other. Types inside others, in functions and in unnamed namespaces can't meet."""
import collections
import pathlib
import re
import subprocess
import sys

# Comments, directives and texts, in which braces don't count; then what ends a declaration.
TOKEN = re.compile(r"""//[^\n]*|/\*.*?\*/|^[ \t]*\#(?:[^\n]*\\\n)*[^\n]*|(?<!\w)R"(\w*)\(.*?\)\1"|"(?:\\.|[^"\\\n])*"|"""
                   r"""(?<!\w)'(?:\\.|[^'\\\n])+'|[{};]""", re.DOTALL | re.MULTILINE)
NAMESPACE = re.compile(r"(?:inline\s+)?namespace\s+([\w:]+)$")
TYPE = re.compile(r"(?:template\s*<.*>\s*)?(?:struct|class|union|enum(?:\s+class)?)\s+(?:alignas\(\w+\)\s*|\[\[.*?\]\]\s*)*"
                  r"(\w+)(?:\s+final)?\s*(?::(?!:).*)?$", re.DOTALL)


def types_of(text):
    """The name, with its namespace, and the line of each type that other sources can meet."""
    scopes, declaration, end = [], "", 0  # a scope: its namespace, "" where names stay as they are, None: closed
    for token in TOKEN.finditer(text):
        declaration += text[end:token.start()]
        end = token.end()
        if token[0] not in "{};":
            continue
        if token[0] == "{":
            head = declaration.strip()
            if None not in scopes and (found := TYPE.match(head)):
                yield "::".join([*filter(None, scopes), found[1]]), text.count("\n", 0, token.start()) + 1
            space = NAMESPACE.match(head)
            scopes.append(space[1] if space else "" if head == "extern" else None)
        elif token[0] == "}" and scopes:
            scopes.pop()
        declaration = ""


def library_of(path):
    """Folders with a build file of their own are plug-ins, those in tools/ programs."""
    folders = [str(folder) for folder in path.parents][:-1]
    return next((folder for folder in folders if folder.startswith("tools/") and folder.count("/") == 1
                 or pathlib.Path(folder, "CMakeLists.txt").is_file()), folders[-1])


def main():
    listing = ["git", "ls-files", "--cached", "--others", "--exclude-standard", "*.h", "*.cpp"]
    listed = subprocess.run(listing, capture_output=True, text=True, check=True).stdout.split()
    places = collections.defaultdict(list)
    for path in filter(pathlib.Path.is_file, map(pathlib.Path, listed)):  # not those that were just moved away
        for name, line in types_of(path.read_text(errors="replace")):
            places[library_of(path), name].append(f"{path}:{line}")
    clashes = [f"{found[0]}: {name} is also a type in {', '.join(found[1:])}"
               for (_, name), found in places.items() if len(found) > 1]
    print("\n".join(clashes) if clashes else f"types: {len(places)}, each library has no two of one name")
    return 1 if clashes else 0


sys.exit(main())
