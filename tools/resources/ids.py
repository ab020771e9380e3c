"""Assigns IDs to names. An ID that is specified at one place is valid in all files. Other names get an ID from the
range in the first line of their file, "ids 41200 to 41299", so that they don't change when other files do."""
import os
import zlib

FIRST_NEW_ID, LAST_NEW_ID, USUAL_ROOM = 41000, 60999, 100
STANDARD_IDS = {"Ok": 1, "Cancel": 2, "Abort": 3, "Retry": 4, "Ignore": 5, "Yes": 6, "No": 7, "Close": 8, "Help": 9,
                "Apply": 12321}


def every_name(lines):
    for line in lines:
        for name, number in line.names:
            if name and name not in STANDARD_IDS:
                yield line, name, number
        yield from every_name(line.children)


class Ids:
    def __init__(self):
        self.numbers = dict(STANDARD_IDS)
        self.ranges = {}  # file -> the IDs for its new names
        self.owners = {}  # name -> the file whose header declares it
        self.new = set()  # names without a specified ID

    def read(self, files):
        """Assigns IDs to all names. `files`: path -> top lines."""
        for path, lines in files.items():
            self.ranges[path] = self.stated_range(lines)
        for path, lines in files.items():
            self.refuse_overlap(path, lines)
        for path, lines in files.items():
            for line, name, number in every_name(lines):
                if number is not None:
                    self.take_given(path, line, name, number)
        given = {self.numbers[name] for name in self.owners}
        for path, lines in files.items():
            self.number_new(path, lines, (number for number in self.ranges[path] if number not in given))

    def declared(self, path):
        return [(name, self.numbers[name]) for name, owner in self.owners.items() if owner == path]

    @staticmethod
    def stated_range(lines):
        """The range in the first line, which can be missing if all IDs are specified."""
        if not lines or lines[0].kind != "ids":
            return range(0)
        ends = [number for _, number in lines[0].names]
        if len(ends) != 2 or lines[0].words != ["to"] or not FIRST_NEW_ID <= ends[0] <= ends[1] <= LAST_NEW_ID:
            raise lines[0].error(f"ids are two numbers from {FIRST_NEW_ID} to {LAST_NEW_ID}: ids 41200 to 41299")
        return range(ends[0], ends[1] + 1)

    def refuse_overlap(self, path, lines):
        wanted = self.ranges[path]
        for other, taken in self.ranges.items():
            if other != path and wanted and taken and wanted[0] <= taken[-1] and taken[0] <= wanted[-1]:
                raise lines[0].error(f"{os.path.basename(other)} has some of these numbers; free: {self.free_range(path)}")

    def take_given(self, path, line, name, number):
        if self.numbers.setdefault(name, number) != number:
            raise line.error(f"{name} is {self.numbers[name]} elsewhere")
        owner = self.owners.setdefault(name, path)
        if owner != path:
            raise line.error(f"{name} has its number in {os.path.basename(owner)}: the name is enough here")
        for other, taken in self.ranges.items():
            if other != path and number in taken:
                raise line.error(f"{number} belongs to new names of {os.path.basename(other)}")

    def number_new(self, path, lines, free):
        for line, name, _ in every_name(lines):
            if name not in self.owners:
                number = next(free, None)
                if number is None:
                    raise line.error(f"{name} needs a number; the file's first line could be: {self.free_range(path)}")
                self.owners[name], self.numbers[name] = path, number
                self.new.add(name)
            elif self.owners[name] != path and name in self.new:
                raise line.error(f"{name} is new in {os.path.basename(self.owners[name])} too: give it a number there")

    def free_range(self, path):
        """Suggests an unused range. The search begins at a position that depends on the file's name, so that files that
        are added at the same time rarely get the same range."""
        starts = range(FIRST_NEW_ID, LAST_NEW_ID, USUAL_ROOM)
        first = zlib.crc32(os.path.basename(path).encode()) % len(starts)
        for start in (*starts[first:], *starts[:first]):
            if not any(taken and taken[0] < start + USUAL_ROOM and start <= taken[-1] for taken in self.ranges.values()):
                return f"ids {start} to {start + USUAL_ROOM - 1}"
        return "none"
