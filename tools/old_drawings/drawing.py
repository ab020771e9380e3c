"""Writes a complete old drawing with pages and layers as a compound file and as SVG."""
import collections
import dataclasses
import os
import pathlib
import struct
import subprocess
import tempfile
import uuid

from looks import BLACK, WHITE, Color, Palette
from records import ENCODING, counted, end_marker, listed, longs, persistent, text
from shapes import Place

INCH = 25400  # document units
PASTEBOARD = 4242640, 3000000
CLASS = uuid.UUID("FA176570-AB7E-11CF-B92E-00608CC1C249")


@dataclasses.dataclass(frozen=True)
class Layer:
    name: str = "Main"
    shapes: tuple = ()
    visible: bool = True
    locked: bool = False
    printable: bool = True

    def record(self, place):
        shapes = listed([shape.record(place) for shape in self.shapes])
        return persistent(4, 0, shapes + text(self.name) + longs(self.visible, self.locked, self.printable))


@dataclasses.dataclass(frozen=True)
class GuideLine:
    """`position` is y for horizontal lines and x for others; `ends` are the coordinates on the other axis."""
    horizontal: bool
    position: int
    ends: tuple = (0, 0)
    limited: bool = True
    fixed: bool = True

    def record(self, origin):
        across, along = (origin[1], origin[0]) if self.horizontal else origin
        places = self.position + across, *(end + along for end in self.ends)
        return persistent(13, 0, longs(0, self.fixed, 0, self.limited, self.horizontal, *places))


@dataclasses.dataclass(frozen=True)
class Page:
    layers: tuple = (Layer(),)
    guides: tuple = ()
    area: tuple = None  # left, top, right, bottom; None: the page has no area of its own
    area_flag: int = 0

    def record(self, number, origin, versions):
        place = Place(origin, versions.shape, number, self.layers)
        layers = listed([layer.record(place) for layer in self.layers])
        guides = listed([guide.record(origin) for guide in self.guides])
        area = [value + origin[place % 2] for place, value in enumerate(self.area)] if self.area else [0] * 4
        # The older block has two more numbers, which aren't used: one before the area and one after it.
        block = longs(*area, self.area_flag) if versions.page else longs(-1, *area, -1, self.area_flag)
        return persistent(3, versions.page, layers + guides + longs(1, self.area is not None) + counted(block))


@dataclasses.dataclass(frozen=True)
class Versions:
    """The versions of those records that have several."""
    document: int = 8
    page: int = 1
    shape: int = 3


@dataclasses.dataclass(frozen=True)
class NamedView:
    """A part of the page to which the user has given a name."""
    label: str
    area: tuple
    flag: int = 0
    value: int = 0

    def block(self, origin):
        area = [value + origin[place % 2] for place, value in enumerate(self.area)]
        return counted(longs(*area, self.flag, self.value) + self.label.encode(ENCODING).ljust(32, b"\0"))


@dataclasses.dataclass(frozen=True)
class Drawing:
    pages: tuple  # without the master page, which contains the guidelines of all pages
    width: float = 4.0  # inches
    height: float = 3.0
    unit: int = 3
    paper: Color = WHITE
    layer: str = "Main"
    margin_guides: tuple = ()
    master: tuple = ()  # layers of the master page; without them, it has the first page's, but no shapes
    palettes: tuple = (Palette("Standard", (BLACK, WHITE)),)
    named_views: tuple = ()
    page_area: tuple = None  # number of the page, then left, top, right, bottom
    comment: str = ""
    text_styles: tuple = ()  # shapes refer to them by their index, from 1
    bitmaps: tuple = ()  # pictures; shapes refer to them in the same way
    embedded: dict = dataclasses.field(default_factory=dict)  # name of a storage -> its streams
    versions: Versions = Versions()
    creator: bytes = bytes(32)  # two texts with a meaning only for the program that has saved the file

    @property
    def size(self):
        return int(self.width * INCH), int(self.height * INCH)

    @property
    def origin(self):
        """The corner of the page, which is centred on the pasteboard."""
        return tuple((board - side) // 2 for board, side in zip(PASTEBOARD, self.size))

    def shapes(self):
        layers = [layer for page in self.pages for layer in page.layers] + [*self.master]
        return [shape for layer in layers for shape in layer.shapes]

    def uses(self, name):
        """How often each text style or bitmap is used. Unused ones are empty entries in their list."""
        return collections.Counter(number for shape in self.shapes() for number in getattr(shape, name)())

    def pool(self, code, items, uses):
        """The list of text styles or bitmaps. For bitmaps, it only contains the number of uses."""
        entries = [longs(uses[number]) + (item.record() if uses[number] and code == 514 else b"")
                   for number, item in enumerate(items, 1)]
        return listed([persistent(code, 0, entry) for entry in entries], compressed=True)

    def page_setup(self):
        """The block has 112 bytes; in older versions, it is shorter."""
        margin = 0.5
        return (longs(0, self.paper.rgb, len(self.pages) - 1, self.unit, INCH, 0)
                + struct.pack("<6d", self.width, self.height, margin, margin, margin, margin) + longs(0, 0, 0, 0)
                + struct.pack("<2d", 0, 0) + longs(1, 0))

    def measures(self):
        (left, top), (width, height) = self.origin, self.size
        units, page = (INCH, INCH, *PASTEBOARD), (left, top, left + width, top + height)
        if self.versions.document >= 6:
            return counted(longs(*units, *page))
        return counted(longs(*units, -1, *page, -1))  # old versions have a fifth number behind each rectangle

    def record(self):
        """The numbers without a comment are settings for the grid and for snapping."""
        version, origin = self.versions.document, self.origin
        body = longs(len(self.shapes()), 0, 1, 1, 1, 10, 0, 0, 10000, 10000, 1, 0) + text(self.layer)
        if version >= 1:
            body += longs(*origin)  # the origin of the rulers
        if version >= 2:
            body += longs(0)
        if version >= 5:
            body += longs(0)
        if version >= 7:
            number, *area = self.page_area or (0, 0, 0, 0, 0)
            area = [value + origin[place % 2] for place, value in enumerate(area)] if self.page_area else area
            body += longs(0, self.page_area is not None, number) + counted(longs(*area, 0))
        setup = 112 if version >= 4 else 104 if version == 3 else 88
        body += self.paper.record() + self.measures() + counted(self.page_setup()[:setup])
        body += listed([palette.record() for palette in self.palettes]) + longs(0 if self.palettes else -1)
        body += longs(1, 1, 1) if self.text_styles else longs(0, 0)  # that for new texts, then a list with one style
        body += listed([]) * 3
        master = self.master or tuple(dataclasses.replace(layer, shapes=()) for layer in self.pages[0].layers)
        pages = (Page(master, self.margin_guides), *self.pages)
        body += listed([page.record(number, origin, self.versions) for number, page in enumerate(pages)])
        if version >= 8:
            body += longs(len(self.named_views)) + b"".join(view.block(origin) for view in self.named_views)
        return persistent(2, version, body, compressed=True)

    def header(self):
        return (longs(104, 0x24522690, 0x30000, 0x12345678, 0x30000, 0) + self.creator
                + longs(0x30000, 0, 0, len(self.embedded), len(self.pages), len(self.shapes()),
                        len(self.pages[0].layers), 0)
                + struct.pack("<2d", 0, 0))

    def streams(self):
        """The streams by their names. Streams in a storage have the form storage/stream."""
        styles, bitmaps = self.uses("text_styles"), self.uses("bitmaps")
        styles[1] += 1  # used by the drawing itself
        found = {"Comment.txt": self.comment.encode(ENCODING), "Preview.bmp": b"", "Header": self.header(),
                 "Vionex_doc.kmf": self.record() + end_marker(), "Vionex_pages.kmf": b"",
                 "Bitmaps/BitmapDB.kmf": self.pool(513, self.bitmaps, bitmaps),
                 "TextStyles.kmf": self.pool(514, self.text_styles, styles)}
        for number, picture in enumerate(self.bitmaps, 1):
            if bitmaps[number]:
                found[f"Bitmaps/Bitmap{number}.BMI"] = picture.stored()
        for storage, streams in self.embedded.items():
            found |= {f"OleObjects/{storage}/{name}": data for name, data in streams.items()}
        return found

    def save(self, file):
        pack(self.streams(), file)

    def svg(self, page=0):
        width, height = self.size
        layers = [layer for layer in self.pages[page].layers if layer.visible]
        owned = {id(other) for layer in layers for shape in layer.shapes for other in shape.owned()}
        shapes = "\n".join(shape.svg() for layer in layers for shape in layer.shapes if id(shape) not in owned)
        return (f'<svg xmlns="http://www.w3.org/2000/svg" width="{self.width}in" height="{self.height}in" '
                f'viewBox="0 0 {width} {height}">\n'
                f'<rect width="{width}" height="{height}" fill="{self.paper.svg()}"/>\n'
                f"{shapes}\n</svg>\n")


def pack(streams, file):
    """Writes a compound file with another library, since our own one could contain the same mistakes as the reader."""
    target = pathlib.Path(file).resolve()
    target.unlink(missing_ok=True)
    with tempfile.TemporaryDirectory() as folder:
        for name, data in streams.items():
            place = pathlib.Path(folder, name)
            place.parent.mkdir(parents=True, exist_ok=True)
            place.write_bytes(data)
            os.utime(place, (0, 0))  # so that files only differ if the drawings do
        names = list(dict.fromkeys(name.split("/")[0] for name in streams))
        subprocess.run(["gsf", "createole", target, *names], cwd=folder, check=True, capture_output=True)
    data = bytearray(target.read_bytes())
    sector, directory = 1 << int.from_bytes(data[30:32], "little"), int.from_bytes(data[48:52], "little")
    root = (directory + 1) * sector
    data[root + 80:root + 96] = CLASS.bytes_le
    target.write_bytes(data)
