#!/usr/bin/env python3
"""desktop_tests.py PROGRAM: tests the program on a real display with a window manager. Its main window starts
maximised, can be restored and moved by its own caption, closes on request, and is restored at the same position. A
browser can float, and a slide show covers the whole screen."""
import itertools
import os
import pathlib
import re
import struct
import subprocess
import sys
import tempfile
import time

TITLE = "Kavex Pictorium"


def eventually(what, condition, seconds=120):
    end = time.monotonic() + seconds
    while time.monotonic() < end:
        result = condition()
        if result:
            return result
        time.sleep(0.05)
    sys.exit(f"never happened: {what}")


def xdotool(*arguments):
    return subprocess.run(["xdotool", *map(str, arguments)], capture_output=True, text=True).stdout


def place(window):
    """x, y, width and height."""
    values = dict(re.findall(r"(\w+)=(-?\d+)", xdotool("getwindowgeometry", "--shell", window)))
    return tuple(int(values.get(name, -1)) for name in ("X", "Y", "WIDTH", "HEIGHT"))


def start(program, *arguments):
    process = subprocess.Popen([program, *arguments])
    window = eventually("the main window", lambda: xdotool("search", "--onlyvisible", "--name", TITLE).split())[0]
    eventually("it has the keyboard", lambda: in_front() == [window])
    return process, window


def in_front():
    return xdotool("getactivewindow").split()


def drag(window, start, way):
    """Presses the mouse at `start` and drags by `way`. Small moves are repeated until the window manager has started
    to move the window; it follows from that position, so it moves less than `way`. Returns the window's new place."""
    before = place(window)
    parts = itertools.cycle((0.1, 0.2, 0.3))

    def way_gone():
        return max(abs(now - then) for now, then in zip(place(window), before))

    def move(part):
        xdotool("mousemove", *(int(at + part * far) for at, far in zip(start, way)))

    xdotool("mousemove", *start, "mousedown", 1)
    eventually("it follows the mouse", lambda: move(next(parts)) or way_gone())
    move(1)
    eventually("it comes along", lambda: way_gone() >= 0.7 * abs(way[0]))
    xdotool("mouseup", 1)
    return place(window)


def finish(process, window):
    xdotool("windowactivate", "--sync", window, "key", "alt+F4")  # the window manager asks it to close
    assert process.wait(120) == 0, f"ended with {process.returncode}"


def floating():
    return xdotool("search", "--onlyvisible", "--name", " - Browser$").split()


def check_floating(program):
    process, window = start(program)
    eventually("the window fills the screen", lambda: place(window) == (0, 0, 1280, 800))
    xdotool("mousemove", 1232, 50, "click", 1)
    frame = eventually("the browser floats", floating)[0]
    eventually("it has its place", lambda: place(frame) == (100, 100, 500, 500))
    left = drag(frame, (598, 598), (40, -40))  # its corner
    assert left[2] > 500 > left[3], left
    finish(process, window)

    process, window = start(program)
    frame = eventually("it floats again", floating)[0]
    eventually(f"it comes back to {left}", lambda: place(frame) == left)
    xdotool("mousemove", left[0] + left[2] - 96, 112, "click", 1)
    eventually("it docks", lambda: not floating())
    finish(process, window)


def check(program):
    process, window = start(program)
    eventually("the window fills the screen", lambda: place(window) == (0, 0, 1280, 800))
    xdotool("mousemove", 600, 18, "click", "--repeat", 2, "--delay", 50, 1)
    eventually("a double click restores it", lambda: place(window)[2:] == (1024, 640))
    x, y, width, height = place(window)
    moved = drag(window, (x + 500, y + 18), (-40, -40))  # its caption
    assert moved[2:] == (width, height), moved
    finish(process, window)

    process, window = start(program)
    eventually(f"it comes back to {moved}", lambda: place(window) == moved)
    finish(process, window)


def write_picture(path, grey):
    width, height = 64, 48
    header = struct.pack("<2sIIIIiiHHIIiiII", b"BM", 54 + 3 * width * height, 0, 54, 40, width, height, 1, 24, 0, 0, 0, 0, 0, 0)
    path.write_bytes(header + bytes([grey]) * (3 * width * height))


def check_slide_show(program, folder):
    pictures = pathlib.Path(folder, "pictures")
    pictures.mkdir()
    for number in range(3):
        write_picture(pictures / f"{number}.bmp", 60 * number + 60)

    def shows():
        return xdotool("search", "--onlyvisible", "--name", "^Slide show$").split()

    process, window = start(program, "--browse", str(pictures))
    xdotool("key", "F3")
    setup = eventually("its set-up opens", shows)
    eventually("the set-up is in front", lambda: in_front() == setup)
    xdotool("key", "Return")
    show = eventually("a slide show begins", lambda: [found for found in shows() if found not in setup])
    eventually("it covers the screen", lambda: place(show[0]) == (0, 0, 1280, 800) and in_front() == show)
    xdotool("key", "Right", "Right")
    time.sleep(0.3)
    assert shows() == show, "it ends too early"
    xdotool("key", "Right")
    eventually("it ends behind the last slide", lambda: not shows() and in_front() == [window])
    finish(process, window)


def main(program):
    with tempfile.TemporaryDirectory() as folder:
        settings = pathlib.Path(folder, "config", "settings.txt")
        settings.parent.mkdir()
        settings.write_text("[user\\Software\\KAVEX\\Kavex Pictorium 5\\Preferences\\Folders]\n"
                            f'"MyPicturesFolder"="{folder}"\n')
        reader, writer = os.pipe()
        display = subprocess.Popen(["Xvfb", "-noreset", "-displayfd", str(writer), "-screen", "0", "1280x800x24",
                                    "-nolisten", "tcp"], pass_fds=[writer], stderr=subprocess.DEVNULL)
        os.close(writer)
        os.environ.update(DISPLAY=":" + os.read(reader, 16).decode().strip(), SUITE_DATA=folder)
        manager = subprocess.Popen(["openbox"], stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)
        eventually("the window manager works", lambda: xdotool("get_num_desktops").strip() not in ("", "0"))
        try:
            check_floating(program)
            check(program)
            check_slide_show(program, folder)
        finally:
            manager.terminate()
            display.terminate()


if __name__ == "__main__":
    main(*sys.argv[1:])
