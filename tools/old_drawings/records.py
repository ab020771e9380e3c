"""Writes the records of old drawings: numbers, blocks with their length, objects, lists and nodes."""
import struct
import zlib

ENCODING = "cp1250"  # a character is one byte
OBJECT, LIST, NODE, END = 3, 4, 5, 0xFFFFFFFF
FORMAT, NODE_FORMAT, COMPRESSED = 4, 8, 0x40000000
PIECE = 32768  # the body is compressed in pieces of this size, and none may become larger
RAW = 0xFFFFFFFF  # replaces the length of the first piece if the body isn't compressed


def longs(*values):
    return b"".join(struct.pack("<I", int(value) & 0xFFFFFFFF) for value in values)


def counted(data):
    return longs(len(data)) + data


def text(value):
    """Ends with a zero byte, also if it is empty."""
    return counted(value.encode(ENCODING) + b"\0")


def framed(kind, body, form=FORMAT):
    return longs(16 + len(body), form, kind, 0) + body


def plain(body):
    return longs(RAW) + body


def pieces(body):
    packed = [zlib.compress(body[at:at + PIECE]) for at in range(0, len(body), PIECE)]
    if any(len(piece) > PIECE for piece in packed):
        return plain(body)
    return b"".join(map(counted, packed)) + longs(0)


def outer(kind, body, compressed):
    return framed(kind, pieces(body), FORMAT | COMPRESSED) if compressed else framed(kind, body)


def persistent(code, version, body=b"", compressed=False):
    """An object; `code` specifies its class."""
    return outer(OBJECT, longs(code, version) + body, compressed)


def node(item, name=None):
    """An entry of a list. The first number is the size of the data from there to the end of the name."""
    label = longs(0) if name is None else text(name)
    return framed(NODE, longs(8 + len(label), 1) + label + item, NODE_FORMAT)


def listed(items, compressed=False):
    return outer(LIST, longs(len(items)) + b"".join(map(node, items)), compressed)


def end_marker():
    return framed(END, b"", NODE_FORMAT)
