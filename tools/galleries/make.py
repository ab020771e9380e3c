#!/usr/bin/env python3
"""Packs the templates of web galleries: make.py RESOURCES FOLDER. Each folder becomes a package "<name>.KHT". Its
preview.svg is drawn as the preview, and again in small as the icon."""
import pathlib
import struct
import subprocess
import sys
import zipfile

sys.path.insert(0, str(pathlib.Path(__file__).parents[1] / "resources"))
import icons  # noqa: E402

ICON = 68, 50
EPOCH = (1980, 1, 1, 0, 0, 0)  # the same templates make the same package


def bmp(width, height, rows):
    padding = bytes(-width * 3 % 4)
    data = b"".join(b"".join(bytes(row[i : i + 3])[::-1] for i in range(0, width * 4, 4)) + padding
                    for row in reversed(rows))
    return (struct.pack("<2sIII", b"BM", 54 + len(data), 0, 54)
            + struct.pack("<IiiHHIIiiII", 40, width, height, 1, 24, 0, len(data), 2835, 2835, 0, 0) + data)


def drawn(svg, *size):
    png = subprocess.run(["rsvg-convert", *size, svg], stdout=subprocess.PIPE, check=True).stdout
    return bmp(*icons.read_png(png))


def members(folder):
    for file in sorted(folder.rglob("*")):
        if file.name == "preview.svg":
            yield "preview.bmp", drawn(file)
            yield "icon.bmp", drawn(file, f"--width={ICON[0]}", f"--height={ICON[1]}")
        elif file.is_file():
            yield file.relative_to(folder).as_posix(), file.read_bytes()


def main():
    source, target = map(pathlib.Path, sys.argv[1:])
    target.mkdir(parents=True, exist_ok=True)
    for folder in sorted(path for path in source.iterdir() if path.is_dir()):
        with zipfile.ZipFile(target / f"{folder.name}.KHT", "w", zipfile.ZIP_DEFLATED) as package:
            for name, data in members(folder):
                package.writestr(zipfile.ZipInfo(name, EPOCH), data, zipfile.ZIP_DEFLATED)


main()
