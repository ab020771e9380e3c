"""Draws small pictures with an alpha channel from shapes and icons, and saves them as PNG."""
import struct
import zlib

STEPS = 4  # samples in each direction within a pixel


class Canvas:
    def __init__(self, width, height):
        self.width, self.height = width, height
        self.pixels = [(0, 0, 0, 0)] * (width * height)

    def blend(self, x, y, color, cover):
        """Draws a colour over the pixel. Neither is premultiplied; cover is from 0 to 1."""
        if cover <= 0 or not (0 <= x < self.width and 0 <= y < self.height):
            return
        *below, alpha = self.pixels[y * self.width + x]
        under = alpha / 255 * (1 - cover)
        total = cover + under
        mixed = [int((c * cover + b * under) / total + 0.5) for c, b in zip(color, below)]
        self.pixels[y * self.width + x] = (*mixed, int(total * 255 + 0.5))

    def rect(self, left, top, right, bottom, color):
        for y in range(max(top, 0), min(bottom, self.height)):
            for x in range(max(left, 0), min(right, self.width)):
                self.pixels[y * self.width + x] = (*color, 255)

    def shape(self, left, top, right, bottom, color, inside, opacity=1):
        """Draws the pixels of a box, each with the share of its area for which inside(x, y) is true."""
        for y in range(top, bottom):
            for x in range(left, right):
                hits = sum(inside(x + (i + 0.5) / STEPS, y + (j + 0.5) / STEPS)
                           for i in range(STEPS) for j in range(STEPS))
                self.blend(x, y, color, hits / STEPS ** 2 * opacity)

    def rounded(self, left, top, right, bottom, radius, color, opacity=1, corners="lr"):
        """corners: the sides with rounded corners, l and r."""
        def inside(x, y):
            dx = radius - (x - left) if "l" in corners and x < left + radius else \
                radius - (right - x) if "r" in corners and x > right - radius else 0
            dy = max(radius - (y - top), radius - (bottom - y), 0)
            return dx <= 0 or dx * dx + dy * dy <= radius * radius

        self.shape(left, top, right, bottom, color, inside, opacity)

    def icon(self, cover, left, top, color, opacity=1):
        for y, row in enumerate(cover.rows):
            for x, value in enumerate(row):
                self.blend(left + x, top + y, color, value / 255 * opacity)

    def png(self):
        with_alpha = any(pixel[3] != 255 for pixel in self.pixels)
        parts = 4 if with_alpha else 3
        rows = b"".join(
            b"\0" + b"".join(bytes(pixel[:parts]) for pixel in self.pixels[y * self.width:(y + 1) * self.width])
            for y in range(self.height))

        def chunk(kind, data):
            return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))

        head = struct.pack(">IIBBBBB", self.width, self.height, 8, 6 if with_alpha else 2, 0, 0, 0)
        return (b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", head) + chunk(b"IDAT", zlib.compress(rows, 9))
                + chunk(b"IEND", b""))
