"""The objects on the pages of old drawings, each as its record and as the same shape in SVG. Places are counted in
document units from the page's left upper corner; `origin` is where that corner lies on the pasteboard."""
import dataclasses
import struct

from looks import Fill, Outline, Shadow
from records import counted, longs, persistent


@dataclasses.dataclass(frozen=True, kw_only=True)
class Shape:
    code = 5
    fill: Fill = Fill()
    outline: Outline = Outline()
    shadow: Shadow = Shadow()
    transparency: Fill = None
    user_data: bytes = b""
    angle: float = 0.0

    def record(self, origin, version=3):
        """Versions 0 and 1 know neither transparency nor user data, 2 no angle."""
        common = self.outline.record() + self.fill.record() + self.shadow.record()
        if version >= 2:
            common += longs(1) + self.transparency.record() if self.transparency else longs(0)
            common += longs(len(self.user_data)) + (counted(self.user_data) if self.user_data else b"")
        if version >= 3:
            common += struct.pack("<f", self.angle)
        return persistent(self.code, version, common + self.body(origin, version))

    def body(self, origin, version):
        return b""

    def svg(self):
        return ""

    def look(self):
        return f"{self.fill.svg()} {self.outline.svg()}"


def moved(points, origin):
    return [value + start for point in points for value, start in zip(point, origin)]


@dataclasses.dataclass(frozen=True)
class Box(Shape):
    """Whatever stands in a frame of four corners: from the left upper one clockwise while it isn't turned."""
    code = 6
    corners: tuple

    def body(self, origin, version):
        return longs(*moved(self.corners, origin))


def frame(left, top, width, height):
    return (left, top), (left + width, top), (left + width, top + height), (left, top + height)


@dataclasses.dataclass(frozen=True)
class Rectangle(Box):
    code = 8
    corner_style: int = 1  # sharp, round, round inwards, cut
    radius: int = 0

    def body(self, origin, version):
        return super().body(origin, version) + longs(self.corner_style, self.radius)

    def svg(self):
        points = " ".join(f"{x},{y}" for x, y in self.corners)
        return f'<polygon points="{points}" {self.look()}/>'
