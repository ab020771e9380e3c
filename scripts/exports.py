#!/usr/bin/env python3
"""Compares the exported C names of each library with its list: exports.py LIBRARY_FOLDER LIST:NAME..."""
import pathlib
import subprocess
import sys


def exported(library):
    lines = subprocess.run(["nm", "-D", "--defined-only", library], capture_output=True, text=True, check=True).stdout
    names = {line.split()[-1].split("@")[0] for line in lines.splitlines()}
    return {name for name in names if not name.startswith("_")}  # C++ names are checked by the compiler


def main():
    libraries, pairs = pathlib.Path(sys.argv[1]), sys.argv[2:]
    wrong = 0
    for pair in pairs:
        list_file, name = pair.split(":")
        listed = {line.strip() for line in pathlib.Path(list_file).read_text().splitlines() if line.strip() and line[0] != "#"}
        built = exported(libraries / f"lib{name}.so")
        for missing in sorted(listed - built):
            print(f"{name}: {missing} stands in {list_file} but isn't exported")
        for extra in sorted(built - listed):
            print(f"{name}: {extra} is exported but doesn't stand in {list_file}")
        wrong += len(listed ^ built)
        print(f"exports: {name}, {len(built)} names")
    return 1 if wrong else 0


sys.exit(main())
