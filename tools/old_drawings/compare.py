#!/usr/bin/env python3
"""compare.py FOLDER [kind...] [--pages 20] [--first 1] [--seed 1]: draws random old pages with the old engine and with
the drawing library, and lists the pages that differ, the worst first. Saves each of them in FOLDER as a drawing and as
a picture: old, new, and the difference. Without kinds, pages contain all of them. Needs build/tools/old_drawing.

These things differ on purpose, so the pages don't contain them:
- indents, and space between paragraphs: the drawing library's records have no field for them
- the dots of thick dash-dot lines
- tabulators
- further lines of a text along a path: in the old engine, they may cross the first one

Letters differ in width by up to a hundredth, so that a line sometimes ends at another word."""
import argparse
import concurrent.futures
import pathlib
import random
import subprocess

import pictures
from drawing import Drawing, Layer, Page
from looks import (BITMAP, CONICAL, CROSS, LINEAR, NO_FILL, RADIAL, RIZORI, SOLID, SQUARE, Color, Fill, Outline, Shadow,
                   solid)
from make import SAIL, SQUARES
from shapes import (Bitmap, Blend, Combined, Ellipse, Embedded, FrameText, Group, Line, Metafile, PathText, Polygon,
                    Rectangle, Star, frame, turned)
from texts import CENTERED, JUSTIFIED, LEFT, RIGHT, Border, Cell, Table, TextStyle

PROGRAM = pathlib.Path(__file__).parents[2] / "build/tools/old_drawing"
WIDTH, HEIGHT = 101600, 76200  # of a page, in document units
WORDS = ("kůň", "1 250", "a", "Příliš", "žluťoučký", "12 340,50", "úpěl", "ódy", "Nejneobhospodařovatelnější", "na", "7")
CODES = 0, 0, 0, 1, 2, 3, 4, 5, 6, 101, 102, 103, 104, 105, 106  # the ends of lines
VISIBLE = 0.1  # a smaller share of the brightness isn't counted: edges are smoothed in different ways
SAME = 0.1  # percent of all pixels


class Maker:
    """Chooses everything by chance. Objects of a kind are a list, since groups come with their members."""
    def __init__(self, seed):
        self.dice = random.Random(seed)
        self.styles = tuple(self.text_style() for _ in range(6))

    def few(self, make, least, most):
        return tuple(make() for _ in range(self.dice.randint(least, most)))

    def color(self):
        return Color(*(self.dice.randrange(256) for _ in range(3)))

    def point(self, margin=6000):
        return self.dice.randint(margin, WIDTH - margin), self.dice.randint(margin, HEIGHT - margin)

    def box(self, least=8000, most=45000):
        width, height = self.dice.randint(least, most), self.dice.randint(least, most * 3 // 4)
        return frame(self.dice.randint(0, WIDTH - width), self.dice.randint(0, HEIGHT - height), width, height)

    def turned_box(self):
        return turned(self.box(), self.dice.choice((0, 0, 30, 90, 200)))

    # ---- looks ------------------------------------------------------------------------------------------------------

    def fill(self, kinds=(NO_FILL, SOLID, SOLID, SOLID, LINEAR, RADIAL, CONICAL, CROSS, SQUARE, RIZORI, BITMAP)):
        kind = self.dice.choice(kinds)
        if kind in (NO_FILL, SOLID):
            return Fill(kind, self.color())
        if kind == BITMAP:
            return Fill(kind, bitmap=1, tile=self.dice.choice((None, (5000, 4000))))
        stops = (0, self.color()), (self.dice.randint(20, 80), self.color()), (100, self.color())
        return Fill(kind, parameters=(50, 50, self.dice.randrange(360), 0), stops=stops)

    def outline(self):
        width = self.dice.choice((0, 100, 300, 800, 2000))
        style = self.dice.choice((99, 0, 0, 0, 1, 2) + ((3, 4) if width < 300 else ()))
        return Outline(style, width, (self.dice.choice(CODES), self.dice.choice(CODES)), self.color())

    def shadow(self):
        kind = self.dice.choice((None, None, None, 0, 1))
        if kind is None:
            return Shadow()
        offsets = (self.dice.randint(-20, 20) * (100 if kind == 0 else 1) for _ in range(2))
        return Shadow(kind, (self.dice.choice((1, 2)), *offsets, 50), self.color())

    def look(self):
        grey = self.dice.randint(60, 200)
        clear = self.dice.choice((None, None, None, Fill(SOLID, Color(grey, grey, grey))))
        return {"fill": self.fill(), "outline": self.outline(), "shadow": self.shadow(), "transparency": clear}

    # ---- shapes -----------------------------------------------------------------------------------------------------

    def rectangles(self):
        style = self.dice.randint(1, 4)
        return [Rectangle(self.turned_box(), corner_style=style, radius=self.dice.randint(500, 9000), **self.look())]

    def ellipses(self):
        angles = self.dice.choice(((0, 0), (self.dice.randrange(360), self.dice.randrange(360))))
        return [Ellipse(self.turned_box(), angles=angles, pie=self.dice.random() < 0.7, **self.look())]

    def stars(self):
        kind, (x, y) = self.dice.choice((Polygon, Star)), self.point(20000)
        return [kind((x, y), (x + self.dice.randint(3000, 18000), y), count=self.dice.randint(3, 9), **self.look())]

    def path(self):
        """A bend, or a line with corners."""
        if self.dice.random() < 0.5:
            return {"points": tuple(self.point() for _ in range(4)), "controls": (1,)}
        return {"points": self.few(self.point, 2, 4)}

    def lines(self):
        return [Line(**self.path(), **self.look())]

    def closed_lines(self):
        points = self.few(self.point, 3, 6)
        return [Line((*points, points[0]), closed=True, **self.look())]

    def simple(self):
        return self.dice.choice((self.rectangles, self.ellipses, self.stars, self.lines, self.closed_lines))()

    def groups(self):
        """Other objects lie between the members."""
        members, others = [self.simple()[0] for _ in range(3)], self.simple()
        return [members[0], *others, *members[1:], Group(tuple(members), **self.look())]

    def combined(self):
        members = self.rectangles() + self.ellipses()
        return [*members, Combined(tuple(members), **self.look())]

    def blends(self):
        (ax, ay), (bx, by) = self.point(12000), self.point(12000)
        kind, size = self.dice.choice((Rectangle, Ellipse)), self.dice.randint(4000, 12000)
        ends = [kind(frame(x - size // 2, y - size // 2, size, size), fill=solid(self.color()), outline=self.outline())
                for x, y in ((ax, ay), (bx, by))]
        ramp = (0, ends[0].fill.color), (100, ends[1].fill.color)
        return [*ends, Blend(tuple(ends), path=Line(((ax, ay), (bx, by))), steps=self.dice.randint(1, 6), ramp=ramp)]

    def pictures(self):
        look = self.look()
        number = self.dice.randrange(1 << 30)
        return [self.dice.choice((
            Bitmap(self.turned_box(), image=1, **look),
            Metafile(self.turned_box(), bits=pictures.metafile(*SAIL), **look),
            Embedded(self.turned_box(), storage=f"OleObj{number}", **look)))]

    # ---- texts ------------------------------------------------------------------------------------------------------

    def text_style(self):
        return TextStyle(self.dice.choice(("Arial", "Times New Roman")), self.dice.choice((8, 10, 12, 18, 28)),
                         self.color(), self.dice.choice((400, 700)), self.dice.random() < 0.2, self.dice.random() < 0.2,
                         alignment=self.dice.choice((LEFT, RIGHT, JUSTIFIED, CENTERED)),
                         line_spacing=self.dice.choice((100.0, 120.0, 160.0)))

    def style(self):
        return self.dice.randint(1, len(self.styles))

    def words(self, least, most):
        return " ".join(self.few(lambda: self.dice.choice(WORDS), least, most))

    def texts(self):
        runs = self.few(lambda: (self.words(1, 9) + self.dice.choice((" ", "\r")), self.style()), 1, 5)
        return [FrameText(self.turned_box(), runs=runs)]

    def path_texts(self):
        around = self.closed_lines()[0].points
        line = self.dice.choice((self.path(), self.path(), {"points": around, "closed": True}))
        return [PathText(**line, letters=self.words(1, 4), style=self.style(), text_fill=self.fill((SOLID,)),
                         follows=self.dice.random() < 0.8, path_hidden=self.dice.random() < 0.5,
                         outline=Outline(0, 100))]

    def tables(self):
        def border():
            return self.dice.choice((None, None, Border(self.dice.choice((0, 200, 700)), self.color())))

        def cell():
            text = self.dice.choice((None, self.words(1, 2), self.words(1, 1)))
            return Cell(text, self.dice.choice((None, None, self.color())), border(), border(),
                        self.dice.choice(("top", "centre", "bottom")), self.dice.choice(("left", "centre", "right")),
                        self.dice.choice((0, self.style())))

        widths = self.few(lambda: self.dice.randint(4000, 18000), 1, 4)
        heights = self.few(lambda: self.dice.randint(3000, 12000), 1, 4)
        corner = self.dice.randint(2000, 20000), self.dice.randint(2000, 20000)
        return [Table(frame(*corner, sum(widths), sum(heights)), widths=widths, heights=heights, style=self.style(),
                      rows=tuple(tuple(cell() for _ in widths) for _ in heights), top=tuple(border() for _ in widths),
                      left=tuple(border() for _ in heights), grid=self.dice.random() < 0.5, **self.look())]

    # ---- pages ------------------------------------------------------------------------------------------------------

    def layers(self, kinds, most):
        return tuple(Layer(name, tuple(shape for _ in range(self.dice.randint(1, most))
                                       for shape in getattr(self, self.dice.choice(kinds))()))
                     for name in ("Lower", "Upper"))

    def drawing(self, kinds):
        page = Page(self.layers(kinds, 3))
        master = self.layers(kinds, 1) if self.dice.random() < 0.3 else ()
        shapes = [shape for layer in page.layers + master for shape in layer.shapes]
        embedded = {shape.storage: {"\2OlePres000": pictures.presentation(pictures.metafile(*SAIL), (4000, 3000))}
                    for shape in shapes if isinstance(shape, Embedded)}
        return Drawing((page,), master=master, text_styles=self.styles, bitmaps=(SQUARES,), embedded=embedded)


KINDS = ("rectangles", "ellipses", "stars", "lines", "closed_lines", "groups", "combined", "blends", "pictures",
         "texts", "path_texts", "tables")


def run(*words):
    return subprocess.run(words, check=True, capture_output=True, text=True).stdout


def compare(folder, seed, number, kinds):
    """Returns the percentage of pixels that differ, and the picture."""
    file, old, new, both = (folder / f"{number}{ending}" for ending in (".kmf", "_old.png", "_new.png", ".png"))
    Maker(f"{seed} {number}").drawing(kinds).save(file)
    run(PROGRAM, file, "page", "1", old)
    run(PROGRAM, file, "page", "1", new, "imported")
    difference = ("(", old, new, "-alpha", "off", "-blur", "0x1.5", "-compose", "difference", "-composite",
                  "-separate", "-evaluate-sequence", "max", ")")
    share = float(run("convert", *difference, "-threshold", f"{VISIBLE:%}", "-format", "%[fx:mean*100]", "info:"))
    if share > SAME:
        run("convert", old, new, *difference, "-compose", "over", "-bordercolor", "gray", "-border", "1", "+append",
            both)
    for rest in (old, new) if share > SAME else (old, new, file):
        rest.unlink()
    return share, both


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("folder", type=pathlib.Path)
    parser.add_argument("kinds", nargs="*", metavar="kind", help=", ".join(KINDS))
    for name, usual in (("pages", 20), ("first", 1), ("seed", 1)):
        parser.add_argument(f"--{name}", type=int, default=usual)
    chosen = parser.parse_args()
    if unknown := set(chosen.kinds) - set(KINDS):
        parser.error(f"{', '.join(unknown)}: the kinds are {', '.join(KINDS)}")
    chosen.folder.mkdir(parents=True, exist_ok=True)
    numbers = range(chosen.first, chosen.first + chosen.pages)
    with concurrent.futures.ThreadPoolExecutor(2) as pool:
        found = list(pool.map(lambda at: compare(chosen.folder, chosen.seed, at, chosen.kinds or KINDS), numbers))
    different = sorted((pair for pair in found if pair[0] > SAME), reverse=True)
    for share, picture in different:
        print(f"{share:6.2f} % {picture}")
    print(f"{len(different)} of {len(found)} pages differ")


if __name__ == "__main__":
    main()
