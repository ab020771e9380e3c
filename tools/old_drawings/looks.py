"""Colours, fills, outlines and shadows of old drawings, as records and as SVG attributes."""
import dataclasses

from records import listed, longs, persistent, text

RGB, CMYK, HSB, HLS, PALETTE_ENTRY, NO_COLOR = 0, 1, 2, 3, 9, 99
NO_FILL, SOLID, LINEAR, RADIAL, CONICAL, CROSS, SQUARE, RIZORI, BITMAP = range(9)
NO_OUTLINE = 99


@dataclasses.dataclass(frozen=True)
class Color:
    red: int = 0
    green: int = 0
    blue: int = 0
    model: int = RGB
    value: int = None  # the colour in its own model
    name: str = ""
    palette_link: int = 0  # an address of the program that saved the file

    @property
    def rgb(self):
        return self.red | self.green << 8 | self.blue << 16

    def body(self):
        value = self.rgb if self.value is None else self.value
        return bytes([self.model]) + longs(self.rgb, value, self.palette_link) + text(self.name)

    def record(self):
        return persistent(10, 0, self.body())

    def svg(self):
        return f"#{self.red:02x}{self.green:02x}{self.blue:02x}"


BLACK, WHITE = Color(), Color(255, 255, 255)


@dataclasses.dataclass(frozen=True)
class Fill:
    kind: int = NO_FILL
    color: Color = BLACK
    parameters: tuple = (0, 0, 0, 0)
    stops: tuple = ()  # (percent, colour)
    bitmap: int = 0  # index in the drawing's list of bitmaps, from 1; 0: none
    tile: tuple = None  # width and height in document units

    def record(self):
        stops = b""
        if LINEAR <= self.kind <= RIZORI:
            stops = longs(len(self.stops)) + b"".join(color.record() + longs(at) for at, color in self.stops)
        tiled, (width, height) = self.tile is not None, self.tile or (0, 0)
        pattern = longs(self.bitmap, 0, tiled, 100, 100, 255, 0, width, height, not tiled)
        return persistent(12, 0, longs(self.kind, *self.parameters) + self.color.record() + stops + pattern)

    def svg(self):
        return f'fill="{self.color.svg() if self.kind == SOLID else "none"}"'


@dataclasses.dataclass(frozen=True)
class Outline:
    style: int = NO_OUTLINE  # 0 solid, 1 to 4 dashed
    width: int = 0
    ends: tuple = (0, 0)  # the arrows at the start and the end of the line
    color: Color = BLACK

    def record(self):
        return persistent(22, 0, longs(self.style, self.width, *self.ends) + self.color.record())

    def svg(self):
        return "" if self.style == NO_OUTLINE else f'stroke="{self.color.svg()}" stroke-width="{self.width}"'


@dataclasses.dataclass(frozen=True)
class Shadow:
    kind: int = 0  # 0 offsets in document units, 1 in hundredths of the object
    parameters: tuple = (0, 0, 0, 0)  # type, offsets, strength
    color: Color = BLACK

    def record(self):
        return persistent(24, 0, longs(self.kind, *self.parameters) + self.color.record())


def solid(color):
    return Fill(SOLID, color)


def line(width, color=BLACK, style=0):
    return Outline(style, width, color=color)


@dataclasses.dataclass(frozen=True)
class Palette:
    name: str
    colors: tuple
    model: int = RGB
    editable: bool = True

    def record(self):
        colors = listed([color.record() for color in self.colors])
        return persistent(256, 0, colors + text(self.name) + bytes([self.model]) + longs(self.editable))
