"""The programs to be compared: how to start them, and the positions of their parts on the screen."""

import os
import re
import signal
import subprocess
import time
from dataclasses import dataclass

HERE = os.path.dirname(os.path.abspath(__file__))


def answer_first_start(home, folder, screen):
    os.makedirs(home + "/.config/kavex")
    with open(home + "/.config/kavex/settings.txt", "w") as file:
        file.write("[user\\Software\\KAVEX\\Kavex Pictorium 5\\Preferences\\Folders]\n"
                   f'"MyPicturesFolder"="{folder}"\n')


def show_thumbnails_in_geeqie(home, folder, screen):
    """Geeqie shows a list of names by default. Its settings file is written when it ends, and then changed here."""
    running = Running(GEEQIE, home, folder, screen)
    path = home + "/.config/geeqie/geeqierc.xml"
    for _ in range(5):
        time.sleep(2)  # if the command comes too early, it starts a second instance
        subprocess.run(["geeqie", "--remote", "--quit"], env=running.environment, stdout=subprocess.DEVNULL,
                       stderr=subprocess.DEVNULL)
        if os.path.exists(path):
            break
    time.sleep(0.5)
    running.end()
    with open(path) as file:
        settings = file.read()
    for name, value in {"file_view_type": "1", "show_thumbnails": "true", "main_window.hdivider_pos": "900",
                        "main_window.vdivider_pos": "100", "thumbnails.max_width": "160",
                        "thumbnails.max_height": "120"}.items():
        settings = re.sub(rf'(\s{re.escape(name)} = )"[^"]*"', rf'\1"{value}"', settings)
    with open(path, "w") as file:
        file.write(settings)


@dataclass(frozen=True)
class Program:
    name: str
    command: str
    count: tuple  # the area with the number of files: left, top, right, bottom
    thumbnail: tuple = (700, 300)  # a position on a thumbnail
    focus: tuple = None  # where a click moves the focus to the thumbnails, if not on a thumbnail
    large: tuple = (600, 600)  # a position on an opened photograph, below its band
    next_key: str = "Right"  # in the viewer
    tints: bool = False  # the selected thumbnail is tinted, so that it can't be identified
    opens: bool = True  # by a double click; otherwise a click shows the photograph beside the thumbnails
    prepare: callable = lambda home, folder, screen: None


OURS = Program("ours", os.path.normpath(HERE + "/../../build/bin/KPX5"), (1020, 774, 1104, 792), next_key="Next",
               prepare=answer_first_start)
GTHUMB = Program("gThumb", "gthumb", (0, 770, 90, 800), focus=(452, 258), next_key="Next", tints=True)
GWENVIEW = Program("Gwenview", "gwenview", (560, 776, 720, 800))
GEEQIE = Program("Geeqie", "geeqie", (262, 760, 622, 796), thumbnail=(431, 400), large=(1000, 560), opens=False,
                 prepare=show_thumbnails_in_geeqie)
PEERS = [GTHUMB, GWENVIEW, GEEQIE]


class Running:
    """A running program with its own home folder. age() is the time since it was started."""

    def __init__(self, program, home, folder, screen):
        self.environment = {name: value for name, value in os.environ.items() if not name.startswith("XDG_")} | {
            "DISPLAY": screen.name, "HOME": home, "XDG_RUNTIME_DIR": home, "LANG": "C.UTF-8", "NO_AT_BRIDGE": "1",
            "DBUS_SESSION_BUS_ADDRESS": "disabled:", "GSETTINGS_BACKEND": "memory", "GIO_USE_VFS": "local"}
        self.start = time.perf_counter()
        self.process = subprocess.Popen([program.command, folder], env=self.environment, stdout=subprocess.DEVNULL,
                                        stderr=subprocess.DEVNULL, start_new_session=True)

    def age(self):
        return time.perf_counter() - self.start

    def _family(self):
        """The ids of the process and of all its descendants."""
        found = [self.process.pid]
        for pid in found:
            try:
                for thread in os.listdir(f"/proc/{pid}/task"):
                    with open(f"/proc/{pid}/task/{thread}/children") as file:
                        found += map(int, file.read().split())
            except OSError:
                pass  # it has ended meanwhile
        return found

    def memory(self):
        """In MB. Memory that is shared with other processes counts in proportion."""
        total = 0
        for pid in self._family():
            with open(f"/proc/{pid}/smaps_rollup") as file:
                total += int(re.search(r"^Pss:\s+(\d+)", file.read(), re.M)[1])
        return total / 1000

    def work(self):
        """Seconds of processor time."""
        with open(f"/proc/{self.process.pid}/stat") as file:
            fields = file.read().rsplit(")", 1)[1].split()
        return sum(map(int, fields[11:15])) / os.sysconf("SC_CLK_TCK")

    def end(self):
        if self.process.poll() is None:
            os.killpg(self.process.pid, signal.SIGTERM)
            try:
                self.process.wait(5)
            except subprocess.TimeoutExpired:
                os.killpg(self.process.pid, signal.SIGKILL)
                self.process.wait()
