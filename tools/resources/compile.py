"""Builds a resource library: compile.py NAME tokens.ini FILE.res IDS.h --styles HEADER... --texts FILE...
With --built-in FILE, its strings are written as lines TEXT(id, "text") as well. With --translated FILE... the library
speaks another language: those files are copies of the others with translated texts."""
import argparse
import os
import sys

from controls import Styles
from library import Library
from look import read_tokens
from source import ResourceError


def write_if_changed(path, data):
    """The ids seldom change, and everything that includes them would be built again."""
    os.makedirs(os.path.dirname(path), exist_ok=True)
    if os.path.exists(path):
        with open(path, "rb") as file:
            if file.read() == data:
                return
    with open(path, "wb") as file:
        file.write(data)


def main():
    parser = argparse.ArgumentParser()
    for name in ("name", "tokens", "target", "ids"):
        parser.add_argument(name)
    parser.add_argument("--styles", nargs="+", required=True)
    parser.add_argument("--texts", nargs="*", default=[])
    parser.add_argument("--translated", nargs="*", default=[])
    parser.add_argument("--built-in")
    arguments = parser.parse_args()
    library = Library(read_tokens(arguments.tokens), Styles(arguments.styles))
    try:
        library.load(sorted(arguments.texts))
        library.translate(sorted(arguments.translated))
        data = library.file_bytes()
    except ResourceError as error:
        sys.exit(f"{error}")
    write_if_changed(arguments.ids, library.header_text(arguments.name).encode("utf-8"))
    if arguments.built_in:
        write_if_changed(arguments.built_in, library.built_in_text().encode("utf-8"))
    with open(arguments.target, "wb") as file:
        file.write(data)


if __name__ == "__main__":
    main()
