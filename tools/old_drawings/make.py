#!/usr/bin/env python3
"""make.py FOLDER [name...]: writes old drawings, each with its first page as SVG."""
import pathlib
import sys

from drawing import Drawing, Layer, Page, Versions
from looks import Color, line, solid
from shapes import Rectangle, frame


def rectangle():
    shape = Rectangle(frame(20000, 10000, 50000, 30000), fill=solid(220, 30, 40), outline=line(1000, Color(0, 0, 120)))
    return Drawing((Page((Layer(shapes=(shape,)),)),))


DRAWINGS = {"rectangle": rectangle}


def main(folder, *names):
    for name in names or DRAWINGS:
        drawing = DRAWINGS[name]()
        drawing.save(pathlib.Path(folder, name + ".kmf"))
        pathlib.Path(folder, name + ".svg").write_text(drawing.svg())


if __name__ == "__main__":
    main(*sys.argv[1:])
