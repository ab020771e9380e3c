"""The records of old drawings: numbers, counted blocks, and the objects, lists and nodes that are made of them."""
import struct
import zlib

ENCODING = "cp1250"  # a character is one byte
OBJECT, LIST, NODE, END = 3, 4, 5, 0xFFFFFFFF
FORMAT, NODE_FORMAT, COMPRESSED = 4, 8, 0x40000000
PIECE = 32768  # what is compressed at a time, and the most that it may become
RAW = 0xFFFFFFFF  # stands in place of the first piece's length when the body isn't compressed after all


def longs(*values):
    return b"".join(struct.pack("<I", int(value) & 0xFFFFFFFF) for value in values)


def counted(data):
    return longs(len(data)) + data


def text(value):
    """With its final zero, also when it is empty."""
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
    """An object of the class that `code` stands for."""
    return outer(OBJECT, longs(code, version) + body, compressed)


def node(item, name=None):
    """An object's place in a list. The first number counts from itself to the end of the name."""
    label = longs(0) if name is None else text(name)
    return framed(NODE, longs(8 + len(label), 1) + label + item, NODE_FORMAT)


def listed(items, compressed=False):
    return outer(LIST, longs(len(items)) + b"".join(map(node, items)), compressed)


def end_marker():
    return framed(END, b"", NODE_FORMAT)
