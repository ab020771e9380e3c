#!/usr/bin/env python3
"""Refuses includes that go upwards: a folder may use its own library's folders of the same or a lower number, and the
public headers of libraries on lower floors. Above the platform layer nobody includes system, Qt or X11 headers."""
import pathlib
import re
import subprocess
import sys

# folder: (floor, library, place within the library)
HOUSE = {
    "platform/base": (0, "platform", 0),
    "platform/geometry": (0, "platform", 0),
    "platform/graphics": (1, "platform", 1),
    "platform/windows": (2, "platform", 2),
    "interface": (6, "interface", 0),
    "platform/objects": (2, "platform", 2),
    "platform/media": (2, "platform", 2),
    "platform/shell": (2, "platform", 3),
    "platform/classes": (3, "platform", 3),
    "platform/desktop": (3, "platform", 3),
    "common": (4, "common", 0),
    "imaging/core": (5, "imaging", 0),
    "imaging/codecs": (5, "imaging", 1),
    "imaging/effects": (5, "imaging", 1),
    "imaging/animation": (5, "imaging", 2),
    "imaging/metadata": (5, "imaging", 2),
    "imaging/drawings": (5, "imaging", 2),
    "imaging/batch": (5, "imaging", 3),
    "browser_core": (6, "browser_core", 0),
    "drawing/services": (6, "drawing", 0),
    "drawing/plugins": (6, "drawing", 0),
    "drawing/geometry": (6, "drawing", 1),
    "drawing/painting": (6, "drawing", 2),
    "drawing/document": (6, "drawing", 3),
    "drawing/objects": (6, "drawing", 4),
    "drawing/files": (6, "drawing", 5),
    "drawing/render": (6, "drawing", 6),
    "drawing/editing": (6, "drawing", 7),
    "file_dialogs": (7, "file_dialogs", 0),
    "imaging_dialogs/base": (7, "imaging_dialogs", 0),
    "imaging_dialogs/details": (7, "imaging_dialogs", 1),
    "imaging_dialogs/sound": (7, "imaging_dialogs", 1),
    "imaging_dialogs/corrections": (7, "imaging_dialogs", 1),
    "drawing_tools/base": (7, "drawing_tools", 0),
    "drawing_tools/curves": (7, "drawing_tools", 1),
    "drawing_tools/shapes": (7, "drawing_tools", 2),
    "drawing_tools/texts": (7, "drawing_tools", 2),
    "drawing_tools/tables": (7, "drawing_tools", 3),
    "drawing_tools/selecting": (7, "drawing_tools", 3),
    "drawing_tools/standard": (7, "drawing_tools", 4),
    "graphic_filters/driver_support": (7, "graphic_filters", 0),
    "graphic_filters/geometry": (7, "graphic_filters", 1),
    "graphic_filters/framework": (7, "graphic_filters", 2),
    "graphic_filters/settings": (7, "graphic_filters", 3),
    "graphic_filters/import": (7, "graphic_filters", 4),
    "graphic_filters/export": (7, "graphic_filters", 4),
    "graphic_filters/host": (7, "graphic_filters", 5),
    "v3_engine/base": (7, "v3_engine", 0),
    "v3_engine/geometry": (7, "v3_engine", 0),
    "v3_engine/document": (7, "v3_engine", 2),
    "v3_engine/conversion": (7, "v3_engine", 3),
    "v3_engine/painting": (7, "v3_engine", 3),
    "v3_engine/objects": (7, "v3_engine", 4),
    "v3_engine/texts": (7, "v3_engine", 5),
    "v3_engine/tables": (7, "v3_engine", 5),
    "v3_engine/editing": (7, "v3_engine", 5),
    "v3_engine/views": (7, "v3_engine", 6),
    "v3_engine/interfaces": (7, "v3_engine", 7),
    "photo_browser/base": (8, "photo_browser", 0),
    "photo_browser/widgets": (8, "photo_browser", 1),
    "photo_browser/files": (8, "photo_browser", 1),
    "photo_browser/previews": (8, "photo_browser", 2),
    "photo_browser/docking": (8, "photo_browser", 3),
    "photo_browser/search": (8, "photo_browser", 3),
    "photo_browser/shell": (8, "photo_browser", 4),
    "photo_browser/preferences": (8, "photo_browser", 5),
    "photo_browser/browser": (8, "photo_browser", 5),
    "photo_browser/viewer": (8, "photo_browser", 6),
    "photo_browser/slides": (8, "photo_browser", 7),
    "photo_browser/filters": (8, "photo_browser", 9),
    "photo_browser/transfer": (8, "photo_browser", 9),
    "photo_browser/acquisition": (8, "photo_browser", 9),
    "photo_browser/page_dialogs": (8, "photo_browser", 9),
    "photo_browser/editor_views": (8, "photo_browser", 10),
    "photo_browser/publishing/script": (8, "photo_browser", 10),
    "photo_browser/publishing": (8, "photo_browser", 11),
    "photo_browser/layouts": (8, "photo_browser", 12),
    "photo_browser/editor": (8, "photo_browser", 12),
    "tools": (9, "tools", 0),
}
INCLUDE = re.compile(r'^\s*#\s*include\s*([<"])([^>"]+)[>"]')
SYSTEM = re.compile(r"^(sys/|unistd\.h|fcntl\.h|dlfcn\.h|dirent\.h|pthread\.h|linux/|X11/|xcb/|Q[A-Z]|Qt|glib|gio/|gtk/|gst/|alsa/|sndfile|cairo|pixman|harfbuzz/|fribidi/|fontconfig/|ft2build)")
LOOSE = ("_tests.cpp", "_bench.cpp", "_fuzz.cpp")  # may include system headers, and higher folders of their library


def place_of(path):
    matches = [folder for folder in HOUSE if path.startswith(folder + "/")]
    return HOUSE[max(matches, key=len)] if matches else None


def is_loose(path):
    """True for tests and their helpers."""
    return path.endswith(LOOSE) or pathlib.PurePath(path).name.startswith("test_")


def complaints(path):
    own = place_of(path)
    if not own:
        return
    for number, line in enumerate(pathlib.Path(path).read_text(errors="replace").splitlines(), 1):
        match = INCLUDE.match(line)
        if not match:
            continue
        bracket, target = match.groups()
        if bracket == "<":
            if own[0] > 3 and own[0] < 9 and SYSTEM.match(target) and not is_loose(path):
                yield f"{path}:{number}: only the platform layer includes {target}"
            continue
        other = place_of(target)
        if not other or (is_loose(path) and other[1] == own[1]):
            continue  # tests may use higher folders of their library, such as the desktop in memory
        if other[0] > own[0] or (other[1] == own[1] and other[2] > own[2]):
            yield f"{path}:{number}: {target} stands on a higher floor"


def main():
    listing = ["git", "grep", "--no-index", "--exclude-standard", "-l", "", "--", "*.h", "*.cpp"]
    files = subprocess.run(listing, capture_output=True, text=True, check=True).stdout.split()
    found = [complaint for path in files for complaint in complaints(path)]
    print("\n".join(found) if found else f"floors: {len(files)} files, no include goes upwards")
    return 1 if found else 0


sys.exit(main())
