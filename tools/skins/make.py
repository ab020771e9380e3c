#!/usr/bin/env python3
"""Creates the program's skins from the values of the look: make.py tokens.ini FOLDER. Each skin contains all pictures
for 96 dpi, the same for 144 dpi below "144/", and skin.ini."""
import os
import sys
import zipfile

sys.path.insert(0, os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "resources"))
import icons  # noqa: E402
from canvas import Canvas  # noqa: E402
from look import read_tokens  # noqa: E402

ICON, MARK_ICON = 16, 11
ARROW = "chevron-down"
SYSTEM_COLORS = 14  # the first names belong to every skin; the others are for the platform's own controls
PIECES = ("lefttop", "top", "righttop", "right", "rightbottom", "bottom", "leftbottom", "left")


def numbers(text):
    return tuple(int(part) for part in text.split(","))


class Skin:
    def __init__(self, tokens, colors, sheet, scale):
        self.tokens, self.colors, self.sheet, self.scale = tokens, colors, sheet, scale

    def px(self, length):
        return icons.scaled(length, self.scale)

    def color(self, name):
        return numbers(self.colors[name])

    def pictures(self):
        yield from self.frames()
        yield from self.buttons()
        yield from self.menu_button()
        yield from self.marks()

    # ---- frames ----

    def frames(self):
        frame = self.tokens["skin.frame"]
        for piece in PIECES:
            width, height = (self.px(length) for length in numbers(frame["main_" + piece]))
            picture = Canvas(width, height)
            picture.rect(0, 0, width, height, self.color("gutter"))
            self.outline(picture, piece)
            if piece == "lefttop":
                self.program_mark(picture)
            yield "main_" + piece, picture
        inset = self.px(int(frame["gallery-inset"]))
        for piece in PIECES:
            width, height = (self.px(length) for length in numbers(frame["gallery_wnd_" + piece]))
            picture = Canvas(width, height)
            picture.rect(0, 0, width, height, self.color("gutter"))
            if piece == "top":  # as wide as the pane below it
                picture.rect(0, inset, width, height, self.color("caption"))
            yield "gallery_wnd_" + piece, picture

    def outline(self, picture, piece):
        line, color = self.px(1), self.color("window-border")
        if "top" in piece:
            picture.rect(0, 0, picture.width, line, color)
        if "bottom" in piece:
            picture.rect(0, picture.height - line, picture.width, picture.height, color)
        if "left" in piece:
            picture.rect(0, 0, line, picture.height, color)
        if "right" in piece:
            picture.rect(picture.width - line, 0, picture.width, picture.height, color)

    def program_mark(self, picture):
        """The logo: two hills and a sun on the accent colour."""
        frame, scale, white = self.tokens["skin.frame"], self.scale, (255, 255, 255)
        left, top = (self.px(length) for length in numbers(frame["mark-position"]))
        size = self.px(int(frame["mark-size"]))
        picture.rounded(left, top, left + size, top + size, 4 * scale, self.color("COLOR_HIGHLIGHT"))

        def is_white(x, y):
            x, y = (x - left) / scale, (y - top) / scale
            hills = any(abs(x - peak) <= (y - height) * 0.74 for peak, height in ((7.5, 7.1), (12, 9.1)))
            return (hills and y < 13.25) or (x - 11.6) ** 2 + (y - 5.5) ** 2 <= 1.6 ** 2

        picture.shape(left, top, left + size, top + size, white, is_white)

    # ---- caption buttons ----

    def buttons(self):
        """Each picture contains three states, one below the other."""
        icon, arrow = self.px(ICON), self.px(int(self.tokens["icons"]["arrow-size"]))
        for name, value in self.tokens["skin.buttons"].items():
            width, height, padding, sign, has_arrow = value.split(",")
            width, height, padding = (self.px(int(length)) for length in (width, height, padding))
            picture = Canvas(width, 3 * height)
            content = icon + (self.px(4) + arrow if has_arrow == "1" else 0)
            left = padding + (width - padding - content) // 2
            for state, fill in enumerate((None, "caption-hot", "caption-pressed")):
                top = state * height
                if fill:
                    picture.rounded(padding, top, width, top + height, self.px(3), self.color(fill))
                picture.icon(self.sheet.get(sign, self.scale), left, top + (height - icon) // 2, self.color("icon"))
                if has_arrow == "1":
                    picture.icon(self.arrow(), left + content - arrow, top + (height - arrow) // 2,
                                 self.color("icon-quiet"))
            yield name, picture

    def arrow(self):
        tokens = self.tokens["icons"]
        return self.sheet.get(ARROW, self.scale, int(tokens["arrow-size"]), float(tokens["arrow-outline"]))

    def menu_button(self):
        """Has the accent colour while its menu is open."""
        values = self.tokens["skin.menu-button"]
        arrow = self.px(int(values["arrow-size"]))
        for part, corners in (("left", "l"), ("mid", ""), ("right", "r")):
            width, height = (self.px(length) for length in numbers(values["gallery_menu_" + part]))
            picture = Canvas(width, 3 * height)
            for state, (fill, sign) in enumerate(((None, "icon-quiet"), ("caption-hot", "icon"),
                                                  ("COLOR_HIGHLIGHT", "COLOR_HIGHLIGHTTEXT"))):
                top = state * height
                if fill:
                    picture.rounded(0, top, width, top + height, self.px(3), self.color(fill), corners=corners)
                if part == "right":
                    picture.icon(self.arrow(), width - self.px(int(values["arrow-right"])) - arrow,
                                 top + (height - arrow) // 2, self.color(sign))
            yield "gallery_menu_" + part, picture

    # ---- marks on thumbnails ----

    def marks(self):
        values = self.tokens["skin.marks"]
        plate, size, sign = self.px(13), self.px(ICON), self.px(MARK_ICON)
        for name, value in values.items():
            if not name.startswith("mark_"):
                continue
            icon, ground, opacity = value.split(",")
            picture, corner = Canvas(size, size), self.px(2)
            picture.rounded(corner, corner, corner + plate, corner + plate, self.px(3), numbers(values["plate"]),
                            int(ground) / 100)
            place = corner + (plate - sign) // 2
            picture.icon(self.sheet.get(icon, self.scale, MARK_ICON), place, place, (255, 255, 255), int(opacity) / 100)
            yield name, picture
        width, height, color = values["background"].split(",")
        picture = Canvas(self.px(int(width)), self.px(int(height)))
        picture.rect(0, 0, picture.width, picture.height, self.color(color))
        yield "background", picture


def settings(tokens, colors, name):
    lines = ["[Info]", "SkinName=" + name, "", "[Colors]"]
    lines += [f"{key}={value}" for key, value in list(colors.items())[:SYSTEM_COLORS]]
    lines += ["", "[Platform]"] + [f"{key}={value}" for key, value in list(colors.items())[SYSTEM_COLORS:]]
    lines += ["", "[Metrics]"] + [f"{key}={value}" for key, value in tokens["skin.metrics"].items()]
    return "\r\n".join(lines) + "\r\n"


def wanted_icons(tokens):
    sheet = icons.IconSheet()
    for value in tokens["skin.buttons"].values():
        sheet.want(value.split(",")[3])
    for name, value in tokens["skin.marks"].items():
        if name.startswith("mark_"):
            sheet.want(value.split(",")[0], MARK_ICON)
    sheet.want(ARROW, int(tokens["icons"]["arrow-size"]), float(tokens["icons"]["arrow-outline"]))
    sheet.draw()
    return sheet


def main(source, target):
    tokens = read_tokens(source)
    sheet = wanted_icons(tokens)
    os.makedirs(target, exist_ok=True)
    for file, section in tokens["skin.files"].items():
        colors = tokens[section]
        members = {"skin.ini": settings(tokens, colors, tokens["skin.names"][file]).encode()}
        for scale, folder in ((1.0, ""), (1.5, "144/")):
            for name, picture in Skin(tokens, colors, sheet, scale).pictures():
                members[f"{folder}{name}.png"] = picture.png()
        path = os.path.join(target, file)
        with zipfile.ZipFile(path + ".new", "w", zipfile.ZIP_DEFLATED) as archive:
            for name, data in members.items():
                archive.writestr(zipfile.ZipInfo(name), data, zipfile.ZIP_DEFLATED)  # the same bytes each time
        os.replace(path + ".new", path)


if __name__ == "__main__":
    main(*sys.argv[1:])
