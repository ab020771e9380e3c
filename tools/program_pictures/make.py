#!/usr/bin/env python3
"""Creates the pictures for the program's own windows, and its icon for the desktop: make.py tokens.ini kpx5imgs.dat
KPX5.png. They have twice their displayed size, so that they are sharp on high-resolution screens."""
import os
import struct
import sys

HERE = os.path.dirname(os.path.abspath(__file__))
sys.path[:0] = [os.path.join(HERE, "..", "resources"), os.path.join(HERE, "..", "skins")]
import icons  # noqa: E402
from canvas import Canvas  # noqa: E402
from look import read_tokens  # noqa: E402

SIZE, ICON = 128, 72
MOST_PICTURES, HEAD = 100, 476


def icon(name, size):
    sheet = icons.IconSheet()
    sheet.want(name, size)
    sheet.draw()
    return sheet.get(name, 1.0, size)


def program_sign(color):
    canvas = Canvas(SIZE, SIZE)
    canvas.rect(0, 0, SIZE, SIZE, color)
    canvas.icon(icon("image", ICON), (SIZE - ICON) // 2, (SIZE - ICON) // 2, (255, 255, 255))
    return canvas.png()


def program_icon(color):
    canvas = Canvas(SIZE, SIZE)
    canvas.icon(icon("image-fill", SIZE), 0, 0, color)
    return canvas.png()


def main(tokens, target, icon_target):
    color = tuple(int(part) for part in read_tokens(tokens)["colors.dark"]["COLOR_HIGHLIGHT"].split(","))
    with open(icon_target, "wb") as file:
        file.write(program_icon(color))
    pictures = [program_sign(color)]
    offsets, at = [], HEAD
    for picture in pictures:
        offsets.append(at)
        at += len(picture)
    offsets += [0] * (MOST_PICTURES - len(offsets))
    with open(target, "wb") as file:
        file.write(struct.pack("<4s64xii100i", b"KDAT", 200, len(pictures), *offsets))
        file.write(b"".join(pictures))


main(*sys.argv[1:])
