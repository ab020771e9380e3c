#!/usr/bin/env python3
"""Reads a thumbnail cache file without the C++ code, checks its consistency, and prints a line for each preview:
read_cache.py FILE [FOLDER]. With a folder, JPEG previews are written there as files."""
import pathlib
import struct
import sys

FREE = 0x80000000


def read(path):
    data = pathlib.Path(path).read_bytes()
    size, magic, version = struct.unpack_from("<3I", data)
    assert magic == 0x9485632A and (size, version) in ((92, 1), (72, 0)), "header"
    live, dead, capacity, used, index_at, table_at, end = struct.unpack_from("<7I", data, 20)
    assert index_at == size and table_at == size + capacity * 4, "places of the tables"
    start = size + capacity * 60
    assert start <= end <= len(data), "end of the previews"
    records, spans = [], []
    for slot, value in enumerate(struct.unpack_from(f"<{capacity}I", data, index_at)):
        if value & FREE:
            continue
        at = table_at + slot * 56
        offset, length, stamp, file_size = struct.unpack_from("<4I", data, at)
        name = data[at + 24 : at + 56]
        total = sum(byte - 256 if byte > 127 else byte for byte in name)
        expected = ((total << 16) + (data[at + 17] << 8) + data[at + 12]) & 0x7FFFFFFF
        assert value == expected, f"hash of slot {slot}"
        assert start <= offset and offset + length <= end, f"place of slot {slot}"
        spans.append((offset, offset + length))
        records.append((name.split(b"\0")[0].decode(), data[offset : offset + length]))
    spans.sort()
    assert all(a[1] <= b[0] for a, b in zip(spans, spans[1:])), "previews overlap"
    return records, used


def describe(block):
    if block[:4] == b"5VRP":
        length, kind = struct.unpack_from("<2I", block, 4)
        assert kind == 90 and length == len(block) - 12 and block[12:14] == b"\xff\xd8"
        return "jpeg"
    width, height, size, depth = struct.unpack_from("<2HIB", block)
    palette = 3 * 2**depth if depth <= 8 else 0
    if size != (width * depth + 31) // 32 * 4 * height or len(block) != 9 + palette + size:
        return "no preview"
    return f"{width}x{height}x{depth} {block[9:12].hex()}"


def main():
    records, used = read(sys.argv[1])
    for name, block in records:
        print(name, describe(block))
        if len(sys.argv) > 2 and block[:4] == b"5VRP":
            (pathlib.Path(sys.argv[2]) / f"{name}.preview.jpg").write_bytes(block[12:])
    print("used", used)


if __name__ == "__main__":
    main()
