"""Pictures in old drawings: bitmaps, Windows metafiles, and the pictures of embedded objects."""
import base64
import dataclasses
import struct
import zlib


@dataclasses.dataclass(frozen=True)
class Picture:
    """The rows begin at the top; a pixel is (red, green, blue)."""
    rows: tuple

    @property
    def width(self):
        return len(self.rows[0])

    @property
    def height(self):
        return len(self.rows)

    def stored(self):
        """The format of bitmaps in drawings: a header, a table of blocks, and the rows in one chunk."""
        rows = b"".join(b"".join(bytes(pixel[::-1]) for pixel in row).ljust((self.width * 3 + 3) // 4 * 4, b"\0")
                        for row in self.rows)
        blocks = 21 + 2 * 6
        image = struct.pack("<5HIH", self.width, self.height, 24, 0, 1, len(rows), len(rows))
        image += struct.pack("<HB", len(rows), 0) + rows
        table = struct.pack("<HIHI", 1, blocks, 255, blocks + len(image))
        return b"KavexBMIa" + struct.pack("<6H", self.width, self.height, 0, 24, 1, 2) + table + image

    def link(self):
        """A PNG file as a link for SVG."""
        def chunk(name, data):
            return struct.pack(">I", len(data)) + name + data + struct.pack(">I", zlib.crc32(name + data))

        rows = b"".join(b"\0" + b"".join(map(bytes, row)) for row in self.rows)
        data = (b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", struct.pack(">2I5B", self.width, self.height, 8, 2, 0, 0, 0))
                + chunk(b"IDAT", zlib.compress(rows)) + chunk(b"IEND", b""))
        return "data:image/png;base64," + base64.b64encode(data).decode()


def metafile(*shapes, size=(1000, 1000)):
    """Filled polygons without an outline. Each shape consists of a colour and its points."""
    def record(function, *words):
        data = b"".join(struct.pack("<H", word & 0xFFFF) for word in words)
        return struct.pack("<IH", 3 + len(words), function) + data

    records = [record(0x0103, 8), record(0x020B, 0, 0), record(0x020C, *reversed(size)),  # mode, origin, extent
               record(0x02FA, 5, 0, 0, 0, 0), record(0x012D, 0)]  # an empty pen
    for color, points in shapes:
        records += [record(0x02FC, 0, color.rgb & 0xFFFF, color.rgb >> 16, 0), record(0x012D, 1),
                    record(0x0324, len(points), *(value for point in points for value in point)),
                    record(0x012D, 0), record(0x01F0, 1)]
    records.append(record(0x0000))
    body = b"".join(records)
    return struct.pack("<HHHIHIH", 1, 9, 0x300, 9 + len(body) // 2, 2, max(map(len, records)) // 2, 0) + body


def drawn(*shapes):
    """The shapes of metafile() as SVG."""
    return "".join(f'<polygon points="{" ".join(f"{x},{y}" for x, y in points)}" fill="{color.svg()}"/>'
                   for color, points in shapes)


def presentation(bits, size):
    """The picture in an embedded object's storage: a metafile with its size in hundredths of a millimetre."""
    return struct.pack("<iIIIiIIIII", -1, 3, 4, 1, -1, 2, 0, *size, len(bits)) + bits
