"""Draws the shapes that pictures can be cut into: make.py FOLDER. Each has a mask, which is dark where the picture is
visible, and a small preview for lists."""
import pathlib
import struct
import subprocess
import sys

sys.path.insert(0, str(pathlib.Path(__file__).parents[1] / "resources"))
import icons

MASK, PREVIEW = 480, 60  # the longer side
ICONS = {"balloon": "balloon-fill", "circle": "circle-fill", "cloud": "cloud-fill",
         "club": "suit-club-fill", "diamond": "suit-diamond-fill", "drop": "droplet-fill",
         "egg": "egg-fill", "heart": "heart-fill", "hexagon": "hexagon-fill",
         "octagon": "octagon-fill", "puzzle": "puzzle-fill", "shield": "shield-fill",
         "star": "star-fill", "tree": "tree-fill"}
DRAWN = {"flower": (16, 16, "".join(f'<circle cx="{x}" cy="{y}" r="3.6"/>' for x, y in
                                     ((8, 3.6), (12.2, 6.6), (10.6, 11.6), (5.4, 11.6), (3.8, 6.6), (8, 8)))),
         "oval": (24, 16, '<ellipse cx="12" cy="8" rx="12" ry="8"/>'),
         "rounded": (24, 16, '<rect width="24" height="16" rx="3"/>')}


def packed(pixels):
    """The pixels as a GIF file's codes."""
    out, bits, filled = bytearray(), 0, 0
    codes, size = {}, 9

    def put(code):
        nonlocal bits, filled
        bits |= code << filled
        filled += size
        while filled >= 8:
            out.append(bits & 255)
            bits >>= 8
            filled -= 8

    put(256)
    codes, next_code = {bytes([i]): i for i in range(256)}, 258
    run = b""
    for value in pixels:
        longer = run + bytes([value])
        if longer in codes:
            run = longer
            continue
        put(codes[run])
        codes[longer] = next_code
        if next_code == 1 << size:
            size += 1
        next_code += 1
        if next_code == 4095:
            put(256)
            codes, next_code, size = {bytes([i]): i for i in range(256)}, 258, 9
        run = bytes([value])
    put(codes[run])
    put(257)
    out.append(bits & 255)
    return bytes(out)


def gif(width, height, pixels):
    data = packed(pixels)
    blocks = b"".join(bytes([len(data[i : i + 255])]) + data[i : i + 255] for i in range(0, len(data), 255))
    greys = b"".join(bytes([i, i, i]) for i in range(256))
    return (b"GIF87a" + struct.pack("<HHBBB", width, height, 0xF7, 0, 0) + greys
            + b"," + struct.pack("<HHHHBB", 0, 0, width, height, 0, 8) + blocks + b"\0;")


def draw(width, height, inside, longer):
    scale = longer / max(width, height)
    size = round(width * scale), round(height * scale)
    svg = (f'<svg xmlns="http://www.w3.org/2000/svg" width="{size[0]}" height="{size[1]}"'
           f' viewBox="0 0 {width} {height}">{inside}</svg>')
    png = subprocess.run(["rsvg-convert"], input=svg.encode(), stdout=subprocess.PIPE, check=True).stdout
    _, _, rows = icons.read_png(png)
    return [bytes(255 - value for value in row[3::4]) for row in rows]


def trimmed(rows):
    """Without the blank around the shape."""
    inked = [y for y, row in enumerate(rows) if min(row) < 128]
    columns = [x for x in range(len(rows[0])) if min(row[x] for row in rows) < 128]
    return [row[columns[0] : columns[-1] + 1] for row in rows[inked[0] : inked[-1] + 1]]


def main():
    folder = pathlib.Path(sys.argv[1])
    folder.mkdir(parents=True, exist_ok=True)
    shapes = {name: (16, 16, icons.drawing(icon)) for name, icon in ICONS.items()} | DRAWN
    for name, (width, height, inside) in shapes.items():
        for file, longer in ((f"{name}.gif", MASK), (f"preview_{name}.gif", PREVIEW)):
            rows = draw(width, height, inside, longer)
            if longer == MASK:
                rows = trimmed(rows)
            (folder / file).write_bytes(gif(len(rows[0]), len(rows), b"".join(rows)))


main()
