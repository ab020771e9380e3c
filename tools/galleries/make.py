#!/usr/bin/env python3
"""Packs the templates of web galleries: make.py RESOURCES FOLDER. Each folder becomes a package "<name>.KHT". Its
preview.svg is rendered as the preview; the part that its attribute data-icon specifies becomes the icon."""
import pathlib
import re
import struct
import subprocess
import sys
import zipfile

sys.path.insert(0, str(pathlib.Path(__file__).parents[1] / "resources"))
import icons  # noqa: E402

PREVIEW, ICON = (360, 260), (68, 50)
EPOCH = (1980, 1, 1, 0, 0, 0)  # a fixed date, so that packages only differ if their templates do


def bmp(width, height, rows):
    padding = bytes(-width * 3 % 4)
    data = b"".join(b"".join(bytes(row[i : i + 3])[::-1] for i in range(0, width * 4, 4)) + padding
                    for row in reversed(rows))
    return (struct.pack("<2sIII", b"BM", 54 + len(data), 0, 54)
            + struct.pack("<IiiHHIIiiII", 40, width, height, 1, 24, 0, len(data), 2835, 2835, 0, 0) + data)


def drawn(svg, width, height, part):
    svg = re.sub(r'width="\d+" height="\d+" viewBox="[^"]*"', f'width="{width}" height="{height}" viewBox="{part}"', svg,
                 count=1)
    png = subprocess.run(["rsvg-convert"], input=svg.encode(), stdout=subprocess.PIPE, check=True).stdout
    return bmp(*icons.read_png(png))


def members(folder):
    for file in sorted(folder.rglob("*")):
        if file.name == "preview.svg":
            svg = file.read_text()
            yield "preview.bmp", drawn(svg, *PREVIEW, "0 0 {} {}".format(*PREVIEW))
            yield "icon.bmp", drawn(svg, *ICON, re.search('data-icon="([^"]*)"', svg)[1])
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
