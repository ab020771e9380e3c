#!/usr/bin/env python3
"""make.py FOLDER [name...]: writes old drawings, each with its first page as SVG. Without names: all except `many`.
`pages_3` is `pages` with the records of document version 3. --plain writes uncompressed files for fuzz targets."""
import dataclasses
import pathlib
import sys

import pictures
import records
from drawing import Drawing, GuideLine, Layer, NamedView, Page, Versions
from looks import BLACK, LINEAR, RADIAL, WHITE, Color, Fill, Palette, Shadow, line, solid
from shapes import (Bitmap, Blend, Combined, Ellipse, Embedded, FrameText, Group, Line, Metafile, PathText, Polygon,
                    Rectangle, Star, frame, turned)
from texts import CENTERED, RIGHT, Border, Cell, Table, TextStyle

RED, GREEN, BLUE, GREY = Color(220, 30, 40), Color(30, 150, 60), Color(0, 0, 120), Color(200, 200, 200)
PEN = line(600, BLUE)


def page(*shapes, **settings):
    """A drawing with one page and one layer."""
    return Drawing((Page((Layer(shapes=shapes),)),), **settings)


def rectangle():
    return page(Rectangle(frame(20000, 10000, 50000, 30000), fill=solid(RED), outline=line(1000, BLUE)))


def shapes():
    boxes = [frame(4000 + 24000 * (at % 4), 4000 + 24000 * (at // 4), 20000, 14000) for at in range(8)]
    return page(
        *(Rectangle(boxes[style - 1], corner_style=style, radius=3000, fill=solid(RED), outline=PEN)
          for style in range(1, 5)),
        Ellipse(boxes[4], fill=solid(GREEN), outline=PEN),
        Ellipse(boxes[5], angles=(30, 200), fill=solid(GREEN), outline=PEN),
        Ellipse(boxes[6], angles=(300, 90), pie=False, outline=PEN),
        Rectangle(turned(boxes[7], 30), angle=30.0, fill=solid(GREY), outline=PEN),
        Polygon((14000, 62000), (14000, 52000), fill=solid(RED), outline=PEN),
        Star((38000, 62000), (44000, 54000), count=7, inner=50, fill=solid(GREEN), outline=PEN),
        Line(((52000, 70000), (60000, 54000), (72000, 68000)), outline=PEN),
        Line(((76000, 70000), (76000, 50000), (96000, 50000), (96000, 70000), (86000, 62000), (76000, 70000)),
             controls=(1,), closed=True, fill=solid(GREY), outline=PEN))


def groups():
    """The members of the group are on two layers, and their order differs from that of the layers."""
    low, high = (Rectangle(frame(*at, 16000, 12000), fill=solid(RED)) for at in ((4000, 4000), (12000, 10000)))
    outer, inner = Rectangle(frame(40000, 4000, 40000, 20000)), Ellipse(frame(48000, 8000, 24000, 12000))
    first, last = (Rectangle(frame(*at, 10000, 10000), fill=solid(color), outline=PEN)
                   for at, color in (((6000, 50000), RED), ((80000, 56000), BLUE)))
    ends = ((11000, 55000), (85000, 61000))
    bottom = Layer("Main", (low, outer, inner, first, last, Group((high, low)),
                            Combined((outer, inner), fill=solid(GREEN), outline=PEN),
                            Blend((first, last), path=Line(ends), steps=4, ramp=((0, RED), (100, BLUE)))))
    return Drawing((Page((bottom, Layer("Upper", (high,)))),))


SQUARES = pictures.Picture(tuple(tuple((255, 60 * x, 60 * y) if (x + y) % 2 else (0, 90, 30 * x) for x in range(5))
                                 for y in range(4)))


def looks():
    """Optional data of records: gradients, shadows, transparency, other colour models, patterns. The first bitmap is
    unused, like after its removal."""
    stops = ((0, RED), (30, WHITE), (100, BLUE))
    boxes = [frame(4000 + 24000 * (at % 4), 4000 + 24000 * (at // 4), 20000, 14000) for at in range(8)]
    process = Color(0, 255, 255, model=1, value=100 << 24, name="azurová")
    return page(
        Rectangle(boxes[0], fill=Fill(LINEAR, parameters=(50, 50, 45, 0), stops=stops)),
        Rectangle(boxes[1], fill=Fill(RADIAL, parameters=(50, 50, 0, 0), stops=stops)),
        Rectangle(boxes[2], fill=solid(process), shadow=Shadow(0, (1, 1500, 1500, 0), GREY)),
        Rectangle(boxes[3], fill=solid(GREEN), shadow=Shadow(1, (2, 10, -10, 50))),
        Rectangle(boxes[4], fill=solid(RED), transparency=Fill(1, Color(128, 128, 128)), user_data=b"kept as it is"),
        *(Rectangle(boxes[4 + style], outline=line(800, BLUE, style)) for style in (1, 2, 3)),
        Rectangle(frame(4000, 52000, 40000, 20000), fill=Fill(8, bitmap=2, tile=(5000, 4000)), outline=PEN),
        bitmaps=(None, SQUARES))


SAIL = (RED, ((100, 900), (500, 100), (900, 900))), (BLUE, ((400, 800), (600, 800), (500, 300)))


def embedded():
    """A bitmap, a metafile and an embedded object."""
    bits = pictures.metafile(*SAIL)
    return page(
        Bitmap(frame(4000, 4000, 40000, 32000), image=2, picture=SQUARES),
        Metafile(frame(4000, 42000, 30000, 30000), bits=bits, drawn=pictures.drawn(*SAIL)),
        Embedded(frame(50000, 42000, 40000, 30000), storage="OleObj1", drawn=pictures.drawn(*SAIL)),
        bitmaps=(None, SQUARES),
        embedded={"OleObj1": {"\2OlePres000": pictures.presentation(bits, (4000, 3000)), "CONTENTS": b"its own"}})


STYLES = (TextStyle(), TextStyle(size=18, weight=700, color=RED, alignment=CENTERED),
          TextStyle("Times New Roman", 14, BLUE, italic=True, underlined=True, alignment=RIGHT))


def texts():
    return page(
        FrameText(frame(4000, 4000, 90000, 34000), styles=STYLES, runs=(
            ("Příliš žluťoučký\r", 2), ("kůň úpěl ", 1), ("ďábelské", 3), (" ódy\r", 1), ("vpravo", 3))),
        PathText(((6000, 64000), (80000, 50000)), letters="Na šikmé čáře", style=2, text_fill=solid(GREEN),
                 drawn_style=STYLES[1], outline=PEN),
        text_styles=STYLES)


def table():
    edge, thin = Border(500, BLUE), Border(200)
    return page(Table(
        frame(4000, 4000, 90000, 40000), widths=(40000, 30000, 20000), heights=(10000, 18000, 12000), styles=STYLES,
        top=(edge, edge, edge), left=(edge, edge, edge), rows=(
            (Cell("Název", GREY, right=thin, bottom=edge), Cell("střed", GREY, bottom=edge, horizontal="centre"),
             Cell("vpravo", GREY, right=edge, bottom=edge, horizontal="right")),
            (Cell("dole", right=thin, vertical="bottom", style=2), None, Cell("3", right=edge, vertical="centre")),
            (Cell(bottom=edge), Cell(bottom=edge), Cell(right=edge, bottom=edge)))), text_styles=STYLES)


def pages():
    """Three pages with two layers, guidelines, areas, named views and palettes."""
    def numbered(number, **settings):
        lower = Rectangle(frame(10000 * number, 10000, 20000, 20000), fill=solid(RED))
        upper = Ellipse(frame(10000 * number, 30000, 20000, 20000), fill=solid(BLUE))
        return Page((Layer("Hlavní", (lower,)), Layer("Notes", (upper,), visible=number != 2, printable=False)),
                    **settings)

    margins = tuple(GuideLine(horizontal, at, (12700, end - 12700)) for horizontal, at, end in (
        (True, 12700, 101600), (False, 88900, 76200), (True, 63500, 101600), (False, 12700, 76200)))
    own = GuideLine(False, 30000, limited=False, fixed=False)
    return Drawing((numbered(1), numbered(2, guides=(own,)), numbered(3, area=(5000, 5000, 60000, 60000), area_flag=1)),
                   layer="Hlavní", margin_guides=margins, paper=Color(250, 250, 230), comment="Tři stránky",
                   named_views=(NamedView("Roh", (0, 0, 20000, 20000), 1, 7),), page_area=(1, 1000, 2000, 90000, 70000),
                   palettes=(Palette("Standard", (BLACK, WHITE)), Palette("Own", (RED, GREEN, BLUE), editable=False)),
                   creator=bytes(range(1, 33)))


def many():
    """10,000 objects, for measuring times."""
    def shape(at):
        left, top = at % 100 * 1000, at // 100 * 750
        corners, fill = frame(left, top, 900, 650), solid(Color(at % 256, at // 40 % 256, 128))
        kinds = (lambda: Rectangle(corners, fill=fill, outline=PEN), lambda: Ellipse(corners, fill=fill),
                 lambda: Star((left + 450, top + 325), (left + 450, top), fill=fill),
                 lambda: Line((*corners, corners[0]), controls=(1,), closed=True, fill=fill))
        return kinds[at % 4]()

    return page(*map(shape, range(10000)))


def aged(make, document):
    """The drawing with all records in the versions that were used with this document version."""
    versions = Versions(document, int(document >= 4), document // 2 if document < 6 else 3)
    return lambda: dataclasses.replace(make(), versions=versions)


DRAWINGS = {make.__name__: make for make in (rectangle, shapes, groups, looks, embedded, texts, table, pages)}
AGED = {f"pages_{version}": aged(pages, version) for version in range(8)}
AGED |= {f"{make.__name__}_0": aged(make, 0) for make in (shapes, groups, looks, embedded, texts, table)}
LARGE = {"many": many}  # must be requested by name


def main(folder, *names):
    for name in names or DRAWINGS | AGED:
        drawing = (DRAWINGS | AGED | LARGE)[name]()
        drawing.save(pathlib.Path(folder, name + ".kmf"))
        if name in DRAWINGS:
            pathlib.Path(folder, name + ".svg").write_text(drawing.svg())


if __name__ == "__main__":
    if "--plain" in sys.argv:
        sys.argv.remove("--plain")
        records.pieces = records.plain
    main(*sys.argv[1:])
