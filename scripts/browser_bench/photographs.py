"""Makes photographs that can be identified on the screen, also as small thumbnails.

Each has a band across its middle: the left half is magenta, and the colour of the right half tells its number. The
rest is noise, so that files are as large and as slow to read as those of a camera. Only one picture is encoded, in
rows of blocks that are independent of each other. The others consist of the same rows and a band of their own.
"""

import os
import struct
import subprocess
from concurrent.futures import ThreadPoolExecutor

import numpy

MARK = (255, 0, 255)
LEVELS, STEP = 13, 20  # for each channel of the colour; it repeats after 2,197 photographs


def colour_of(number):
    return tuple(STEP * (number // LEVELS**i % LEVELS) for i in range(3))


def numbers_of(pixels):
    """Converts pixels (0xRRGGBB) to the numbers of photographs; -1: not the colour of a band."""
    colours = numpy.stack([pixels >> shift & 0xFF for shift in (16, 8, 0)], axis=-1).astype(int)
    levels = (colours + STEP // 2) // STEP
    exact = (abs(colours - levels * STEP) <= 8).all(axis=-1) & (levels < LEVELS).all(axis=-1)
    return numpy.where(exact, levels @ numpy.array([1, LEVELS, LEVELS**2]), -1)


def encode(pixels, quality):
    """A JPEG in three parts: its head, its rows of blocks, its end."""
    height, width, _ = pixels.shape
    jpeg = subprocess.run(
        ["cjpeg", "-quality", str(quality), "-restart", "1"],
        input=b"P6 %d %d 255\n" % (width, height) + pixels.astype(numpy.uint8).tobytes(),
        stdout=subprocess.PIPE, check=True).stdout
    start = jpeg.index(b"\xff\xda")
    start += 2 + struct.unpack(">H", jpeg[start + 2:start + 4])[0]
    rows, data = [], numpy.frombuffer(jpeg, numpy.uint8)
    marks = numpy.flatnonzero((data[start:-2] == 0xFF) & (data[start + 1:-1] & 0xF8 == 0xD0)) + start
    begin = start
    for end in [*marks, len(jpeg) - 2]:
        rows.append(jpeg[begin:end])
        begin = end + 2
    return jpeg[:start], rows


def noise(width, height, strength):
    """Soft shapes with grain."""
    random = numpy.random.default_rng(5)
    pixels = numpy.zeros((height, width, 3), numpy.float32)
    for size in (512, 128, 32):
        shape = random.normal(0, 22, (height // size + 2, width // size + 2, 3)).astype(numpy.float32)
        pixels += shape.repeat(size, 0).repeat(size, 1)[:height, :width]
    grain = random.normal(0, strength, (height, width, 1)).astype(numpy.float32)
    return (pixels + grain + 120).clip(0, 255)


class Maker:
    """Makes photographs of one size, each with a number of its own."""

    def __init__(self, width, height, grain, quality=90):
        self.width, self.quality = width, quality
        self.head, self.rows = encode(noise(width, height, grain), quality)
        self.band = range(len(self.rows) * 2 // 5, len(self.rows) * 3 // 5)

    def make(self, number, comment=b""):
        band = numpy.empty((16, self.width, 3), numpy.uint8)
        band[:, :self.width // 2] = MARK
        band[:, self.width // 2:] = colour_of(number)
        own = encode(band, self.quality)[1][0]
        parts = [self.head[:2], comment, self.head[2:]]
        last = len(self.rows) - 1
        for place in range(last + 1):
            # The last row may be incomplete. All others are rotated, so that no two files have the same contents.
            other = place if place == last else (place + number) % last
            parts.append(own if place in self.band else self.rows[other])
            parts.append(bytes((0xFF, 0xD0 + place % 8)) if place < last else b"\xff\xd9")
        # Removes the restart markers between rows: cameras don't write them, and decoders are slower with them.
        return subprocess.run(["jpegtran", "-copy", "all"], input=b"".join(parts), stdout=subprocess.PIPE,
                              check=True).stdout


def exif(thumbnail):
    """Shooting data as cameras write them, with a small picture inside."""
    def entry(tag, kind, count, value):
        return struct.pack("<HHI4s", tag, kind, count, value)

    date, long = b"2024:05:01 12:00:00\0", lambda value: struct.pack("<I", value)
    first = [entry(0x0112, 3, 1, struct.pack("<HH", 1, 0)), entry(0x0132, 2, len(date), long(8 + 30))]
    second_at = 8 + 30 + len(date)
    second = [entry(0x0103, 3, 1, struct.pack("<HH", 6, 0)), entry(0x0201, 4, 1, long(second_at + 42)),
              entry(0x0202, 4, 1, long(len(thumbnail)))]
    tiff = b"II*\0" + long(8) + struct.pack("<H", 2) + b"".join(first) + long(second_at) + date
    tiff += struct.pack("<H", 3) + b"".join(second) + long(0) + thumbnail
    return b"\xff\xe1" + struct.pack(">H", len(tiff) + 8) + b"Exif\0\0" + tiff


def make_folder(path, count, width, height, grain=0, thumbnails=False):
    """Photographs 0 to count - 1, in the order of their names; every second one with a thumbnail inside if asked."""
    os.makedirs(path)
    large, small = Maker(width, height, grain), Maker(160, 120, 4) if thumbnails else None

    def write(number):
        inside = exif(small.make(number)) if small and number % 2 else b""
        name = f"{path}/DSC_{number:05}.jpg"
        with open(name, "wb") as file:
            file.write(large.make(number, inside))
        os.utime(name, (1_700_000_000 + number,) * 2)  # some programs sort by time

    with ThreadPoolExecutor(os.cpu_count()) as pool:
        list(pool.map(write, range(count)))
