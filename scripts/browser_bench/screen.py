"""A virtual display with simulated mouse and keyboard. Its pixels are read from shared memory, which doesn't slow down
the measured programs."""

import ctypes
import mmap
import os
import subprocess
import tempfile
import time

import numpy

from photographs import numbers_of

WIDTH, HEIGHT = 1280, 800

# Keeps the memory for copies of the screen in the heap. Allocating it from the system each time would take longer than
# reading the pixels.
M_TRIM_THRESHOLD, M_MMAP_THRESHOLD = -1, -3
for option in (M_TRIM_THRESHOLD, M_MMAP_THRESHOLD):
    ctypes.CDLL(None).mallopt(option, 32 << 20)

# All windows are maximized, so that they have the same size.
WINDOW_RULES = """<openbox_config xmlns="http://openbox.org/3.4/rc"><applications>
<application type="normal"><maximized>yes</maximized></application></applications></openbox_config>"""


class Screen:
    def __init__(self):
        self.folder = tempfile.TemporaryDirectory(prefix="browser_bench_screen_")
        reading, writing = os.pipe()
        self.server = subprocess.Popen(
            ["Xvfb", "-displayfd", str(writing), "-screen", "0", f"{WIDTH}x{HEIGHT}x24", "-fbdir", self.folder.name,
             "-nolisten", "tcp"], pass_fds=[writing], stderr=subprocess.DEVNULL)
        os.close(writing)
        with os.fdopen(reading) as number:
            self.name = ":" + number.readline().strip()
        with open(self.folder.name + "/openbox.xml", "w") as file:
            file.write(WINDOW_RULES)
        self.manager = subprocess.Popen(["openbox", "--config-file", file.name], env=os.environ | {"DISPLAY": self.name},
                                        stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)
        with open(self.folder.name + "/Xvfb_screen0", "rb") as file:
            memory = mmap.mmap(file.fileno(), 0, prot=mmap.PROT_READ)
        head = numpy.frombuffer(memory, ">u4", 25)
        start = int(head[0] + head[19] * 12)
        self.live = numpy.frombuffer(memory, numpy.uint32, WIDTH * HEIGHT, start).reshape(HEIGHT, WIDTH)
        self.x11, self.test = ctypes.CDLL("libX11.so.6"), ctypes.CDLL("libXtst.so.6")
        self.x11.XOpenDisplay.restype = ctypes.c_void_p
        self.display = ctypes.c_void_p(self.x11.XOpenDisplay(self.name.encode()))
        time.sleep(0.5)  # until the window manager is ready
        self.empty_details = self.details()

    def close(self):
        for process in (self.manager, self.server):
            process.terminate()
            process.wait()
        self.folder.cleanup()

    # ---- input ----

    def _flush(self):
        self.x11.XFlush(self.display)

    def move(self, x, y):
        self.test.XTestFakeMotionEvent(self.display, -1, x, y, 0)
        self._flush()

    def click(self, button=1, times=1):
        for _ in range(times):
            self.test.XTestFakeButtonEvent(self.display, button, 1, 0)
            self.test.XTestFakeButtonEvent(self.display, button, 0, 0)
        self._flush()

    def key(self, name):
        code = self.x11.XKeysymToKeycode(self.display, self.x11.XStringToKeysym(name.encode()))
        self.test.XTestFakeKeyEvent(self.display, code, 1, 0)
        self.test.XTestFakeKeyEvent(self.display, code, 0, 0)
        self._flush()

    # ---- pixels ----

    def photographs(self, least=16, most=WIDTH):
        """Returns the photographs on the screen: {number: (left, top, width) of the coloured half of its band}.

        Finds only photographs where the width of that half is between `least` and `most`."""
        pixels = self.live.copy()
        marked = pixels & 0xF8F8F8 == 0xF800F8
        edges = numpy.diff(marked.view(numpy.int8), axis=1, prepend=0, append=0)
        (rows, begins), (_, ends) = numpy.nonzero(edges == 1), numpy.nonzero(edges == -1)
        wide = (ends - begins >= least) & (ends - begins <= most)
        rows, begins, ends = rows[wide], begins[wide], ends[wide]
        beside = numpy.minimum(ends + (ends - begins) // 2, WIDTH - 1)
        found = {}
        for number, x, y, width in zip(numbers_of(pixels[rows, beside]).tolist(), ends.tolist(), rows.tolist(),
                                       (ends - begins).tolist()):
            if number >= 0:
                found.setdefault(number, []).append((x, y, width))
        return {number: places[len(places) // 2] for number, places in found.items() if len(places) >= 5}

    def details(self):
        """Counts the pixels that differ from their neighbour. There are many when texts and icons are painted."""
        pixels = self.live.copy()
        return int((pixels[:, 1:] != pixels[:, :-1]).sum())
