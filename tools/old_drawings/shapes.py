"""The objects on the pages of old drawings, as records and as SVG. Points are in document units, relative to the upper
left corner of the page."""
import dataclasses
import html
import math
import struct

from looks import Color, Fill, Outline, Shadow
from records import ENCODING, counted, longs, persistent, text

POINT = 25400 / 72


@dataclasses.dataclass(frozen=True)
class Place:
    """The position and the version of a record."""
    origin: tuple  # the upper left corner of the page on the pasteboard
    version: int
    page: int  # index of the page; 0 is the master page
    layers: tuple

    def moved(self, points):
        return [value + start for point in points for value, start in zip(point, self.origin)]

    def find(self, shape):
        """The index of the shape's layer, and its index on that layer."""
        return next((layer, at) for layer, found in enumerate(self.layers)
                    for at, other in enumerate(found.shapes) if other is shape)


@dataclasses.dataclass(frozen=True, kw_only=True)
class Shape:
    code = 5
    fill: Fill = Fill()
    outline: Outline = Outline()
    shadow: Shadow = Shadow()
    transparency: Fill = None
    user_data: bytes = b""
    angle: float = 0.0

    def record(self, place):
        """Transparency and user data exist since version 2, the angle since version 3."""
        common = self.outline.record() + self.fill.record() + self.shadow.record()
        if place.version >= 2:
            common += longs(1) + self.transparency.record() if self.transparency else longs(0)
            common += longs(len(self.user_data)) + (counted(self.user_data) if self.user_data else b"")
        if place.version >= 3:
            common += struct.pack("<f", self.angle)
        return persistent(self.code, place.version, common + self.body(place))

    def body(self, place):
        return b""

    def text_styles(self):
        """The index of each used text style, from 1. Styles that are used several times are listed several times."""
        return []

    def bitmaps(self):
        return [self.fill.bitmap] if self.fill.bitmap else []

    def owned(self):
        """Shapes that are drawn by this one, and not by themselves."""
        return ()

    def outlines(self):
        """The outlines as lists of points, closed or open."""
        return ()

    def svg(self):
        data = " ".join("M" + " ".join(f"{x:.1f},{y:.1f}" for x, y in points) for points in self.outlines())
        return f'<path d="{data}" fill-rule="evenodd" {self.look()}/>' if data else ""

    def look(self):
        return f"{self.fill.svg()} {self.outline.svg()}"


def frame(left, top, width, height):
    return (left, top), (left + width, top), (left + width, top + height), (left, top + height)


def turned(corners, degrees):
    """The corners, rotated about their centre from +x towards -y."""
    middle = [sum(values) / len(values) for values in zip(*corners)]
    across, up = math.cos(math.radians(degrees)), math.sin(math.radians(degrees))
    away = [(x - middle[0], y - middle[1]) for x, y in corners]
    return tuple((round(middle[0] + x * across + y * up), round(middle[1] + y * across - x * up)) for x, y in away)


@dataclasses.dataclass(frozen=True)
class Box(Shape):
    """A shape with a frame. The corners are in clockwise order, from the upper left one if it isn't rotated."""
    code = 6
    corners: tuple

    def body(self, place):
        return longs(*place.moved(self.corners))

    def outlines(self):
        return ((*self.corners, self.corners[0]),)

    def matrix(self, width, height):
        """The transformation of a picture with this size into the frame."""
        (x, y), (right_x, right_y), _, (down_x, down_y) = self.corners
        values = ((right_x - x) / width, (right_y - y) / width, (down_x - x) / height, (down_y - y) / height, x, y)
        return "matrix(" + " ".join(f"{value:.6f}" for value in values) + ")"


@dataclasses.dataclass(frozen=True)
class Rectangle(Box):
    code = 8
    corner_style: int = 1  # sharp, round, round inwards, cut
    radius: int = 0

    def body(self, place):
        return super().body(place) + longs(self.corner_style, self.radius)

    def outlines(self):
        if self.corner_style == 1 or self.radius == 0:
            return super().outlines()
        sides = [(self.corners[i], self.corners[(i + 1) % 4]) for i in range(4)]
        radius = min(self.radius, *(math.dist(*side) / 2 for side in sides))
        along = [tuple((b - a) * radius / math.dist(*side) for a, b in zip(*side)) for side in sides]
        points = []
        for at, (x, y) in enumerate(self.corners):
            (back_x, back_y), (on_x, on_y) = along[at - 1], along[at]
            for step in range(13):
                turn = step * math.pi / 24
                back, on = ((1 - math.sin(turn), 1 - math.cos(turn)) if self.corner_style == 2 else
                            (math.cos(turn), math.sin(turn)) if self.corner_style == 3 else (1 - step / 12, step / 12))
                points.append((x - back * back_x + on * on_x, y - back * back_y + on * on_y))
        return ((*points, points[0]),)


@dataclasses.dataclass(frozen=True)
class Ellipse(Box):
    """With two different angles: an arc or a pie slice, clockwise from the first to the second angle."""
    code = 16
    angles: tuple = (0, 0)
    pie: bool = True

    def body(self, place):
        return super().body(place) + longs(*self.angles, self.pie)

    def outlines(self):
        (x, y), (right_x, right_y), (far_x, far_y), (down_x, down_y) = self.corners
        middle = (x + far_x) / 2, (y + far_y) / 2
        across, down = ((right_x - x) / 2, (right_y - y) / 2), ((down_x - x) / 2, (down_y - y) / 2)

        def parameter(angle):
            """The parameter of the point on the ellipse in this direction from the centre."""
            ray = math.cos(math.radians(angle)), -math.sin(math.radians(angle))
            on_across = ray[0] * down[1] - ray[1] * down[0]
            on_down = across[0] * ray[1] - across[1] * ray[0]
            return math.atan2(on_down, on_across)

        first, last = map(parameter, self.angles)
        whole = self.angles[0] % 360 == self.angles[1] % 360
        length = 2 * math.pi if whole else (last - first) % (2 * math.pi)
        turns = [first + length * step / 120 for step in range(121)]
        points = [tuple(m + math.cos(turn) * a + math.sin(turn) * d for m, a, d in zip(middle, across, down))
                  for turn in turns]
        return ((*points, middle, points[0]) if self.pie and not whole else tuple(points),)


@dataclasses.dataclass(frozen=True)
class Regular(Shape):
    """A shape that is defined by its centre and its first corner."""
    center: tuple
    vertex: tuple

    def body(self, place):
        return longs(*place.moved((self.center, self.vertex)))

    def corner(self, turn, part=1.0):
        (x, y), (far_x, far_y) = self.center, self.vertex
        radius, start = math.dist(self.center, self.vertex) * part, math.atan2(far_y - y, far_x - x)
        return x + radius * math.cos(start + turn), y + radius * math.sin(start + turn)


@dataclasses.dataclass(frozen=True)
class Polygon(Regular):
    code = 18
    count: int = 6

    def body(self, place):
        return super().body(place) + longs(self.count)

    def outlines(self):
        return (tuple(self.corner(2 * math.pi * i / self.count) for i in range(self.count + 1)),)


@dataclasses.dataclass(frozen=True)
class Star(Regular):
    code = 17
    count: int = 5
    inner: int = 30  # percent of the outer radius

    def body(self, place):
        return super().body(place) + longs(self.count, self.inner)

    def outlines(self):
        return (tuple(self.corner(math.pi * i / self.count, self.inner / 100 if i % 2 else 1)
                      for i in range(2 * self.count + 1)),)


@dataclasses.dataclass(frozen=True)
class Line(Shape):
    """A path. Each index in `controls` is that of the first of two control points of a curve."""
    code = 14
    points: tuple
    controls: tuple = ()  # indices in `points`
    closed: bool = False

    def links(self):
        """The kind of the line that begins at each point: 1 straight, 2 to 4 parts of a curve, 0 none."""
        kinds = [1] * (len(self.points) - 1) + [0]
        for at in self.controls:
            kinds[at - 1:at + 2] = 2, 3, 4
        return kinds

    def body(self, place):
        kinds = self.links()
        nodes = b"".join(longs(*place.moved([point]), came, leaves)
                         for point, came, leaves in zip(self.points, [0] + kinds, kinds))
        return longs(len(self.points)) + nodes + (longs(self.closed) if place.version >= 1 else b"")

    def outlines(self):
        found, at, kinds = [self.points[0]], 0, self.links()
        while kinds[at]:
            step = 3 if kinds[at] == 2 else 1
            part = self.points[at:at + step + 1]
            for t in [1] if step == 1 else [i / 30 for i in range(1, 31)]:
                weights = (1 - t, t) if step == 1 else ((1 - t)**3, 3 * t * (1 - t)**2, 3 * t * t * (1 - t), t**3)
                found.append(tuple(sum(w * p[axis] for w, p in zip(weights, part)) for axis in (0, 1)))
            at += step
        return (tuple(found),)


@dataclasses.dataclass(frozen=True)
class Group(Shape):
    """The members are shapes on the layers of the same page."""
    code = 30
    members: tuple

    def body(self, place):
        own = place.find(self)
        places = [number for member in self.members for number in place.find(member)]
        single = sum(not isinstance(member, Group) for member in self.members)
        return longs(single, place.page, *own, len(self.members), *places)


@dataclasses.dataclass(frozen=True)
class Combined(Group):
    """One shape with the outlines of its members, and holes where two of them overlap."""
    code = 31

    def owned(self):
        return self.members

    def outlines(self):
        return tuple(points for member in self.members for points in member.outlines())


@dataclasses.dataclass(frozen=True)
class Blend(Group):
    """Intermediate steps between two members, along a line between their centres."""
    code = 32
    path: Line = None
    steps: int = 5
    rotation: int = 0
    ramp: tuple = ()  # (percent, colour)

    def body(self, place):
        ramp = longs(len(self.ramp)) + b"".join(color.record() + longs(at) for at, color in self.ramp)
        return (super().body(place) + longs(self.steps, self.rotation) + persistent(33, 0, ramp)
                + self.path.record(place))

    def owned(self):
        return self.members

    def svg(self):
        """Only for two shapes with the same number of corners, two colours, and no rotation."""
        first, last = self.members
        steps = []
        for step in range(1, self.steps + 1):
            t = step / (self.steps + 1)
            points = tuple(tuple(a + (b - a) * t for a, b in zip(*pair))
                           for pair in zip(first.outlines()[0], last.outlines()[0]))
            color = Color(*(round(a + (b - a) * t) for a, b in zip(
                *((color.red, color.green, color.blue) for _, color in (self.ramp[0], self.ramp[-1])))))
            steps.append(Line(points, fill=Fill(1, color), outline=first.outline).svg())
        return "\n".join((first.svg(), *steps, last.svg()))


@dataclasses.dataclass(frozen=True)
class Bitmap(Box):
    code = 9
    image: int  # index in the drawing's list of bitmaps, from 1
    picture: object = None  # the same, for SVG

    def body(self, place):
        return super().body(place) + longs(self.image) + (longs(0) if place.version >= 1 else b"")

    def bitmaps(self):
        return [self.image]

    def svg(self):
        width, height = self.picture.width, self.picture.height
        return (f'<image width="{width}" height="{height}" transform="{self.matrix(width, height)}" '
                f'image-rendering="pixelated" href="{self.picture.link()}"/>')


@dataclasses.dataclass(frozen=True)
class Metafile(Box):
    code = 29
    bits: bytes = b""
    extent: tuple = (0, 0, 1000, 1000)
    drawn: str = ""  # the picture as SVG, with a size of 1000 x 1000

    def body(self, place):
        return super().body(place) + longs(*self.extent, len(self.bits)) + self.bits

    def svg(self):
        return f'<g transform="{self.matrix(1000, 1000)}">{self.drawn}</g>'


@dataclasses.dataclass(frozen=True)
class Embedded(Box):
    """An object of another program. Its data and its picture are in the storage with this name."""
    code = 21
    storage: str = "OleObj1"
    drawn: str = ""

    def body(self, place):
        form = struct.pack("<HHIIii", 0, 0, 0, 1, -1, 0)  # its aspect is the content
        return super().body(place) + text(self.storage) + counted(form) + longs(0)

    svg = Metafile.svg


@dataclasses.dataclass(frozen=True)
class FrameText(Box):
    """Characters with the indices of their styles, from 1. Paragraphs end with \\r."""
    code = 19
    runs: tuple  # (text, style)
    styles: tuple = ()  # the styles by their index; only needed for SVG

    def characters(self):
        return [(letter, style) for letters, style in self.runs for letter in letters]

    def paragraphs(self):
        """The index of the first character of each paragraph, and its style, which is that of this character."""
        letters = self.characters()
        starts = [0] + [at + 1 for at, (letter, _) in enumerate(letters) if letter == "\r"]
        return [(start, letters[min(start, len(letters) - 1)][1] if letters else 1) for start in starts]

    def body(self, place):
        letters, paragraphs = self.characters(), self.paragraphs()
        # Readers must calculate the sizes of the letters again, so these are wrong on purpose.
        records = b"".join(counted(letter.encode(ENCODING).ljust(4, b"\0") + longs(7, 7, 7, 7, 7, 7, style))
                           for letter, style in letters)
        return (super().body(place) + longs(len(letters)) + records
                + longs(len(letters), 0, 0, 0, 0, 0, letters[-1][1] if letters else 1, len(paragraphs), 0)
                + b"".join(longs(style, style, start) for start, style in paragraphs))

    def text_styles(self):
        return [style for _, style in self.characters()] + [style for _, style in self.paragraphs()] * 2

    def svg(self):
        """Writes each paragraph on a separate line."""
        (left, top), (right, _), *_ = self.corners
        lines, spans = [], []
        for letters, number in self.runs:
            style = self.styles[number - 1]
            for at, part in enumerate(letters.split("\r")):
                if at:
                    lines.append(spans)
                    spans = []
                if part:
                    spans.append((part, style))
        found = []
        for line in (*lines, spans):
            style = line[0][1]
            size = max(look.size for _, look in line) * POINT
            baseline = top + size * 0.9
            top += size * 1.149 * style.line_spacing / 100
            x, anchor = {0x2000: (right, "end"), 0x8000: ((left + right) / 2, "middle")}.get(
                style.alignment, (left, "start"))
            parts = "".join(f"<tspan {look.svg()}>{html.escape(part)}</tspan>" for part, look in line)
            found.append(f'<text xml:space="preserve" x="{x}" y="{baseline:.0f}" text-anchor="{anchor}">{parts}</text>')
        return "\n".join(found)


@dataclasses.dataclass(frozen=True)
class PathText(Line):
    """A text along a line. The letters have their own fill, outline and shadow."""
    code = 27
    letters: str = ""
    style: int = 1
    text_fill: Fill = Fill()
    text_outline: Outline = Outline()
    text_shadow: Shadow = Shadow()
    follows: bool = True  # the letters are rotated with the line
    fixed_angle: int = 0
    path_hidden: bool = True
    drawn_style: object = None  # for SVG

    def body(self, place):
        letters = self.letters.replace("\n", "\r\n").encode(ENCODING)
        return (super().body(place) + longs(self.fixed_angle, self.follows, self.path_hidden, self.style, len(letters))
                + letters + b"\0" + self.text_outline.record() + self.text_fill.record() + self.text_shadow.record())

    def text_styles(self):
        return [self.style]

    def svg(self):
        """Only for straight lines."""
        (x, y), (far_x, far_y) = self.points[0], self.points[-1]
        turn = math.degrees(math.atan2(far_y - y, far_x - x))
        look = dataclasses.replace(self.drawn_style, color=self.text_fill.color)
        part, anchor = {0x2000: (1, "end"), 0x8000: (0.5, "middle")}.get(look.alignment, (0, "start"))
        x, y = x + (far_x - x) * part, y + (far_y - y) * part
        return (f'<text transform="translate({x} {y}) rotate({turn:.3f})" text-anchor="{anchor}" {look.svg()}>'
                f"{html.escape(self.letters)}</text>")
