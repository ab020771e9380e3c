"""Renders the installed SVG icons as coverage values (0 to 255), aligned to pixels so that they are sharp."""
import os
import re
import struct
import subprocess
import zlib

FOLDER = "/usr/share/bootstrap-icons/svg"
GRID = 16
TURNED_SIZE = 0.8
SCALES = (1.0, 1.5)
COLUMNS = 64


class Coverage:
    def __init__(self, width, height, rows):
        self.width, self.height, self.rows = width, height, rows

    def sharpness(self):
        return sum(value * value for row in self.rows for value in row)

    def bytes(self):
        return b"".join(self.rows)


def scaled(length, scale):
    return int(length * scale + 0.5)


def read_png(data):
    """Returns width, height and the 8-bit RGBA rows of a PNG file."""
    at, packed, width = 8, b"", 0
    while at < len(data):
        size, kind = struct.unpack(">I4s", data[at : at + 8])
        if kind == b"IHDR":
            width, height, depth, colour = struct.unpack(">IIBB", data[at + 8 : at + 18])
            if depth != 8 or colour not in (2, 6):
                raise ValueError("only 8-bit colour pictures")
        elif kind == b"IDAT":
            packed += data[at + 8 : at + 8 + size]
        at += size + 12
    step = 4 if colour == 6 else 3
    raw, stride = zlib.decompress(packed), width * step
    rows, above = [], bytearray(stride)
    for y in range(height):
        start = y * (stride + 1)
        method, row = raw[start], bytearray(raw[start + 1 : start + 1 + stride])
        if method == 1:
            for i in range(step, stride):
                row[i] = (row[i] + row[i - step]) & 255
        elif method == 2:
            row = bytearray((a + b) & 255 for a, b in zip(row, above))
        elif method == 3:
            for i in range(stride):
                row[i] = (row[i] + ((row[i - step] if i >= step else 0) + above[i]) // 2) & 255
        elif method == 4:
            for i in range(stride):
                a, b = (row[i - step] if i >= step else 0), above[i]
                c = above[i - step] if i >= step else 0
                pa, pb, pc = abs(b - c), abs(a - c), abs(a + b - 2 * c)
                row[i] = (row[i] + (a if pa <= pb and pa <= pc else b if pb <= pc else c)) & 255
        rows.append(row)
        above = row
    if step == 3:
        rows = [b"".join(bytes(row[i : i + 3]) + b"\xff" for i in range(0, stride, 3)) for row in rows]
    return width, height, rows


def drawing(name):
    """The content of an icon's SVG file. The name can end with ! (mirrored) or @degrees (rotated)."""
    plain, mirrored, degrees = re.fullmatch(r"([\w-]+)(!?)(?:@(\d+))?", name).groups()
    path = os.path.join(FOLDER, plain + ".svg")
    if not os.path.exists(path):
        raise FileNotFoundError(f"no icon named {plain}")
    with open(path, encoding="utf-8") as file:
        inside = re.search(r"<svg[^>]*>(.*)</svg>", file.read(), re.S)[1]
    if mirrored:
        inside = f'<g transform="translate(16 0) scale(-1 1)">{inside}</g>'
    if degrees:
        size = 1 if int(degrees) % 90 == 0 else TURNED_SIZE
        inside = f'<g transform="translate(8 8) rotate({degrees}) scale({size}) translate(-8 -8)">{inside}</g>'
    return inside


def layer(covers):
    """Draws icons on top of each other."""
    first = covers[0]
    rows = [bytearray(row) for row in first.rows]
    for cover in covers[1:]:
        for row, above in zip(rows, cover.rows):
            for x, value in enumerate(above):
                row[x] = row[x] + value - (row[x] * value + 127) // 255
    return Coverage(first.width, first.height, [bytes(row) for row in rows])


def without_a_row(cover):
    """Removes the least important row, since toolbar pictures are one row lower than icons."""
    rows = cover.rows
    if not any(rows[-1]):
        drop = len(rows) - 1
    elif not any(rows[0]):
        drop = 0
    else:
        inner = range(1, len(rows) - 1)
        drop = min(inner, key=lambda y: sum((a - b) ** 2 for a, b in zip(rows[y], rows[y - 1])))
    return Coverage(cover.width, cover.height - 1, rows[:drop] + rows[drop + 1 :])


class IconSheet:
    """Collects the needed icons, then renders all of them at once for each scale."""

    def __init__(self):
        self.wanted = {}  # (icon, size, outline) -> one Coverage for each scale

    def want(self, icon, size=GRID, outline=0):
        for name in icon.split("+"):
            drawing(name)
            self.wanted.setdefault((name, size, outline), None)

    def get(self, icon, scale, size=GRID, outline=0):
        index = SCALES.index(scale)
        return layer([self.wanted[name, size, outline][index] for name in icon.split("+")])

    def draw(self):
        for key in self.wanted:
            self.wanted[key] = []
        for scale in SCALES:
            self._draw_scale(scale)

    def _draw_scale(self, scale):
        # Lines in the middle of an icon lie between two pixels. So each icon is rendered at four positions with offsets
        # of half a pixel, and the one with the largest sum of squares is used, since it is the sharpest.
        places = [(0, 0), (-0.5, 0), (0, -0.5), (-0.5, -0.5)]
        cell = max((scaled(size, scale) for _, size, _ in self.wanted), default=1)
        parts, count = [], 0
        for name, size, outline in self.wanted:
            pixels = scaled(size, scale)
            inside, unit = drawing(name), GRID / pixels
            stroke = f' stroke="#000" stroke-width="{outline}"' if outline else ""
            for dx, dy in places:
                x, y = count % COLUMNS * cell, count // COLUMNS * cell
                parts.append(
                    f'<svg x="{x}" y="{y}" width="{pixels}" height="{pixels}" fill="#000"{stroke}'
                    f' viewBox="{-dx * unit} {-dy * unit} {GRID} {GRID}">{inside}</svg>')
                count += 1
        width, height = COLUMNS * cell, (count + COLUMNS - 1) // COLUMNS * cell
        if not count:
            return
        sheet = (f'<svg xmlns="http://www.w3.org/2000/svg" color="#000" width="{width}" height="{height}">'
                 + "".join(parts) + "</svg>")
        png = subprocess.run(["rsvg-convert", "--unlimited"], input=sheet.encode(), stdout=subprocess.PIPE,
                             check=True).stdout
        _, _, rows = read_png(png)
        alpha = [bytes(row[3::4]) for row in rows]
        for index, key in enumerate(self.wanted):
            pixels = scaled(key[1], scale)
            choices = []
            for place in range(index * 4, index * 4 + 4):
                x, y = place % COLUMNS * cell, place // COLUMNS * cell
                choices.append(Coverage(pixels, pixels, [row[x : x + pixels] for row in alpha[y : y + pixels]]))
            self.wanted[key].append(max(choices, key=Coverage.sharpness))
