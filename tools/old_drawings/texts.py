"""Text styles of old drawings, and their tables."""
import dataclasses
import html
import struct

from looks import BLACK, Color
from records import ENCODING, longs, persistent, text
from shapes import POINT, Box

LEFT, RIGHT, JUSTIFIED, CENTERED = 0x1000, 0x2000, 0x4000, 0x8000
EAST_EUROPE = 238  # the character set of `ENCODING`


@dataclasses.dataclass(frozen=True)
class TextStyle:
    font: str = "Arial"
    size: float = 12.0  # points
    color: Color = BLACK
    weight: int = 400
    italic: bool = False
    underlined: bool = False
    struck_out: bool = False
    alignment: int = LEFT
    indents: tuple = (0, 0, 0)  # first line, left, right
    space: tuple = (0, 0)  # before and after a paragraph
    line_spacing: float = 120.0
    charset: int = EAST_EUROPE
    name: str = " "
    values: tuple = ()

    def record(self):
        flags = self.alignment | 2 * self.italic | 8 * self.underlined | 4 * self.struck_out
        font = longs(15, 0, 0, 0, self.weight) + bytes(
            [self.italic, self.underlined, self.struck_out, self.charset, 3, 2, 1, 0x12])
        return persistent(26, 0, text(self.name) + text(self.font) + font + text(self.font) + self.color.record()
                          + longs(1, flags, *self.indents, *self.space)
                          + struct.pack("<2f", self.line_spacing, self.size) + longs(len(self.values), *self.values))

    def legacy(self):
        """The format in the oldest tables."""
        name = self.font.encode(ENCODING)
        style = self.weight > 500, self.italic, self.underlined, self.struck_out
        return (longs(self.size, *style, self.charset, 0x12, 1)
                + self.color.body() + longs(len(name)) + name + b"\0")

    def svg(self):
        look = f'font-family="{self.font}" font-size="{self.size * POINT:.0f}" fill="{self.color.svg()}"'
        look += ' font-weight="bold"' if self.weight > 500 else ""
        look += ' font-style="italic"' if self.italic else ""
        return look + (' text-decoration="underline"' if self.underlined else "")


@dataclasses.dataclass(frozen=True)
class Border:
    width: int
    color: Color = BLACK
    style: int = 1  # 1: solid, higher values: dashed

    def body(self):
        return longs(self.style, self.width) + self.color.body()


def optional(thing):
    """A border or colour that a cell may not have."""
    return longs(0) if thing is None else longs(1) + thing.body()


@dataclasses.dataclass(frozen=True)
class Cell:
    text: str = None
    background: Color = None
    right: Border = None
    bottom: Border = None
    vertical: str = "top"  # or "centre", "bottom"
    horizontal: str = "left"  # or "centre", "right"
    style: int = 0  # 0: the style of the table

    def record(self, version, styles):
        def aligned(word):
            return longs(0) if word in ("top", "left") else longs(1, word == "centre")

        letters = longs(0)
        if self.text is not None:
            data = self.text.encode(ENCODING)
            letters = longs(1, len(data)) + data + b"\0"
        style = longs(0)
        if self.style:
            style = longs(1) + (longs(self.style) if version else styles[self.style - 1].legacy())
        return (optional(self.bottom) + optional(self.right) + longs(458) + optional(self.background) + longs(453)
                + aligned(self.vertical) + aligned(self.horizontal) + letters + style)


@dataclasses.dataclass(frozen=True)
class Table(Box):
    code = 20
    rows: tuple = ()  # each a tuple of cells, None for an empty one
    widths: tuple = ()
    heights: tuple = ()
    top: tuple = ()  # the border above each column
    left: tuple = ()  # the border to the left of each row
    style: int = 1
    grid: bool = False
    styles: tuple = ()  # the styles by their number; needed for SVG and for the oldest tables

    def body(self, place):
        if not self.rows:
            return super().body(place) + longs(0)
        style = longs(self.style) if place.version else self.styles[self.style - 1].legacy()
        top, left = self.top or [None] * len(self.widths), self.left or [None] * len(self.heights)
        columns = b"".join(longs(width) + optional(border) for width, border in zip(self.widths, top))
        rows = [longs(height) + optional(border) + longs(1) + b"".join(
            longs(0) if cell is None else longs(1) + cell.record(place.version, self.styles) for cell in cells)
            for height, border, cells in zip(self.heights, left, self.rows)]
        return (super().body(place) + longs(1, len(self.widths), len(self.heights), self.grid) + style + columns
                + b"".join(reversed(rows)))

    def text_styles(self):
        return [self.style] + [cell.style for row in self.rows for cell in row if cell and cell.style]

    def svg(self):
        found, lines, top = [super().svg()], [], self.corners[0][1]
        for row, (cells, height) in enumerate(zip(self.rows, self.heights)):
            left = self.corners[0][0]
            if self.left and self.left[row]:
                lines.append((left, top, left, top + height, self.left[row]))
            for column, (cell, width) in enumerate(zip(cells, self.widths)):
                right, bottom, cell = left + width, top + height, cell or Cell()
                if row == 0 and self.top and self.top[column]:
                    lines.append((left, top, right, top, self.top[column]))
                if cell.background:
                    found.append(f'<rect x="{left}" y="{top}" width="{width}" height="{height}" '
                                 f'fill="{cell.background.svg()}"/>')
                lines += [(right, top, right, bottom, cell.right)] if cell.right else []
                lines += [(left, bottom, right, bottom, cell.bottom)] if cell.bottom else []
                if cell.text:
                    found.append(self.drawn_text(cell, left, top, right, bottom))
                left = right
            top += height
        found += [f'<path d="M{x},{y} {far_x},{far_y}" stroke="{border.color.svg()}" stroke-width="{border.width}"/>'
                  for x, y, far_x, far_y, border in lines]
        return "\n".join(found)

    def drawn_text(self, cell, left, top, right, bottom):
        style = self.styles[(cell.style or self.style) - 1]
        size, inset = style.size * POINT, 1250
        x, anchor = {"left": (left + inset, "start"), "centre": ((left + right) / 2, "middle"),
                     "right": (right - inset, "end")}[cell.horizontal]
        y = {"top": top + size * 1.1, "centre": (top + bottom) / 2 + size * 0.35,
             "bottom": bottom - size * 0.25}[cell.vertical]
        return f'<text x="{x}" y="{y:.0f}" text-anchor="{anchor}" {style.svg()}>{html.escape(cell.text)}</text>'
