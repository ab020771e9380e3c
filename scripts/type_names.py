#!/usr/bin/env python3
"""Reports types with the same name in a library. The linker keeps only one copy of each inline function, so one type's
destructor would also be called for the other type. Nested and local types and those in unnamed namespaces are safe."""
import collections
import pathlib
import re
import subprocess
import sys

# Comments, directives and texts, whose braces are ignored; then the characters that end a declaration.
TOKEN = re.compile(r"""//[^\n]*|/\*.*?\*/|^[ \t]*\#(?:[^\n]*\\\n)*[^\n]*|(?<!\w)R"(\w*)\(.*?\)\1"|"(?:\\.|[^"\\\n])*"|"""
                   r"""(?<!\w)'(?:\\.|[^'\\\n])+'|[{};]""", re.DOTALL | re.MULTILINE)
NAMESPACE = re.compile(r"(?:inline\s+)?namespace\s+([\w:]+)$")
TYPE = re.compile(r"(?:template\s*<.*>\s*)?(?:struct|class|union|enum(?:\s+class)?)\s+(?:alignas\(\w+\)\s*|\[\[.*?\]\]\s*)*"
                  r"(\w+)(?:\s+final)?\s*(?::(?!:).*)?$", re.DOTALL)


def types_of(text):
    """Returns the name, with its namespace, and the line of each type that is visible to the linker."""
    scopes, declaration, end = [], "", 0  # scopes: a namespace's name, "" for extern "C", None for others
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
    """Returns the folder of the library. Plug-ins have their own CMakeLists.txt; each folder in tools/ is a program."""
    folders = [str(folder) for folder in path.parents][:-1]
    return next((folder for folder in folders if folder.startswith("tools/") and folder.count("/") == 1
                 or pathlib.Path(folder, "CMakeLists.txt").is_file()), folders[-1])


def main():
    listing = ["git", "grep", "--no-index", "--exclude-standard", "-l", "", "--", "*.h", "*.cpp"]
    files = subprocess.run(listing, capture_output=True, text=True, check=True).stdout.split()
    places = collections.defaultdict(list)
    for path in map(pathlib.Path, files):
        for name, line in types_of(path.read_text(errors="replace")):
            places[library_of(path), name].append(f"{path}:{line}")
    clashes = [f"{found[0]}: {name} is also a type in {', '.join(found[1:])}"
               for (_, name), found in places.items() if len(found) > 1]
    print("\n".join(clashes) if clashes else f"types: {len(places)}, each library has no two of one name")
    return 1 if clashes else 0


sys.exit(main())
