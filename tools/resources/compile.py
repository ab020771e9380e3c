"""Builds a resource library: compile.py NAME tokens.ini FILE.res --styles HEADER... --texts FILE...
--headers FOLDER writes the ids of each text file as a C++ header NAME_<text file>_ids.h, and all strings as lines
TEXT(id, "text") in NAME_texts.inc. --translated FILE... creates a library in another language; these files are copies
of the others with translated texts."""
import argparse
import glob
import os
import sys

from controls import Styles
from library import Library
from look import read_tokens
from source import ResourceError


def write_if_changed(path, text):
    """Keeps the file if its content is the same, since all sources that include it would be compiled again."""
    if os.path.exists(path):
        with open(path, encoding="utf-8") as file:
            if file.read() == text:
                return
    with open(path, "w", encoding="utf-8") as file:
        file.write(text)


def write_headers(library, name, texts, folder):
    os.makedirs(folder, exist_ok=True)
    subjects = {os.path.splitext(os.path.basename(path))[0]: path for path in texts}
    headers = {os.path.join(folder, f"{name}_{subject}_ids.h"): path for subject, path in subjects.items()}
    for header, path in headers.items():
        write_if_changed(header, library.header_text(name, path))
    write_if_changed(os.path.join(folder, f"{name}_texts.inc"), library.built_in_text())
    # Removes the headers of deleted text files. Otherwise, code that still includes them would compile here but nowhere
    # else.
    for header in set(glob.glob(os.path.join(folder, f"{name}_*ids.h"))) - set(headers):
        os.remove(header)


def main():
    parser = argparse.ArgumentParser()
    for name in ("name", "tokens", "target"):
        parser.add_argument(name)
    parser.add_argument("--styles", nargs="+", required=True)
    parser.add_argument("--texts", nargs="*", default=[])
    parser.add_argument("--translated", nargs="*", default=[])
    parser.add_argument("--headers")
    arguments = parser.parse_args()
    library = Library(read_tokens(arguments.tokens), Styles(arguments.styles))
    try:
        library.load(sorted(arguments.texts))
        library.translate(sorted(arguments.translated))
        data = library.file_bytes()
    except ResourceError as error:
        sys.exit(f"{error}")
    if arguments.headers:
        write_headers(library, arguments.name, arguments.texts, arguments.headers)
    with open(arguments.target, "wb") as file:
        file.write(data)


if __name__ == "__main__":
    main()
