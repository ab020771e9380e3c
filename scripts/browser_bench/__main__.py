"""Compares the photo browser with its peers, as somebody in front of the screen sees them."""

import argparse
import contextlib
import os
import shutil
import signal
import statistics
import sys
import tempfile
import time

import measures
from photographs import make_folder
from programs import OURS, PEERS, Running
from screen import Screen

# Name: unit, limit relative to the best result of the other programs, fixed limit, and the best result of an earlier
# comparison, which --quick uses.
ROWS = {
    "window painted": ("s", 0.5, None, 0.53),
    "first screen of thumbnails": ("s", 0.5, None, 2.4),
    "first screen, from the cache": ("s", 0.5, None, 0.79),
    "all thumbnails": ("s", 0.5, None, 43),
    "memory afterwards": ("MB", 0.5, None, 161),
    "photograph opened": ("ms", 0.5, None, 120),
    "next photograph": ("ms", 0.5, 16, 110),
    "10,000 files counted": ("s", 0.5, None, 0.8),
    "scrolling, 99 in 100": ("ms", None, 16, None),
    "memory after 10,000 changes": ("%", None, 101, None),
}


STARTS = 5  # short measurements are repeated, and the median counts


def read_all(folder):
    """Loads all files into the disk cache, so that the first program has no disadvantage."""
    for entry in os.scandir(folder):
        with open(entry.path, "rb") as file:
            file.read()


def measure(program, photographs, count, small, home, screen):
    """Returns all results of a program, without the measurements that have failed."""
    figures = {}

    def install():
        shutil.rmtree(home, ignore_errors=True)
        os.makedirs(home, mode=0o700)
        program.prepare(home, photographs, screen)

    @contextlib.contextmanager
    def started(folder):
        time.sleep(0.5)
        running = Running(program, home, folder, screen)
        try:
            yield running
        except measures.GaveUp as problem:
            print(f"  {program.name}: {problem}", file=sys.stderr)
        finally:
            running.end()

    def note(name, figure):
        figures.setdefault(name, []).append(figure)

    read_all(photographs)
    read_all(small)
    for start in range(STARTS):
        install()
        with started(photographs) as running:
            note("window painted", measures.window_painted(screen, running))
            seconds, first = measures.first_screen(screen, running)
            note("first screen of thumbnails", seconds)
            note("(thumbnails on it)", len(first))
            if start == STARTS - 1:
                try:
                    note("all thumbnails", measures.all_thumbnails(screen, running, program, count, first))
                finally:  # after a failure, this is the least memory that all would need
                    time.sleep(2)
                    note("memory afterwards", running.memory())
                    note("(processor time until then)", running.work())
    for start in range(STARTS):
        with started(photographs) as running:
            note("window painted", measures.window_painted(screen, running))
            note("first screen, from the cache", measures.first_screen(screen, running)[0])
            note("photograph opened", measures.photograph_opened(screen, running, program))
            if start == STARTS - 1:
                note("next photograph", measures.next_photograph(screen, running, program))
    for start in range(STARTS):
        with started(small) as running:
            note("10,000 files counted", measures.files_counted(screen, running, program))
            if start == STARTS - 1:
                note("scrolling, 99 in 100", measures.scrolling(screen, running, program))
    for name, values in figures.items():
        print(f"  {program.name}: {name}", *(f"{value:.3g}" for value in values), file=sys.stderr)
    return {name: statistics.median(values) for name, values in figures.items()}


def table(all_figures, count):
    ours, peers = all_figures[OURS.name], {name: all_figures[name] for name in all_figures if name != OURS.name}
    print(f"{f'{count:,} photographs':30}{'ours':>10}  {'best peer':22}{'limit':>8}")
    for name, (unit, share, fixed, earlier) in ROWS.items():
        best = min(((figures[name], peer) for peer, figures in peers.items() if name in figures), default=None)
        if best is None and not peers and earlier:
            best = earlier * (count / 2000 if name == "all thumbnails" else 1), "earlier"
        limits = [fixed] if fixed else []
        if share and best:
            limits.append(share * best[0])
        limit = min(limits, default=None)
        own = ours.get(name)
        is_met = own is not None and (limit is None or own <= limit)
        print(f"{name:30}{'-' if own is None else f'{own:.3g} {unit}':>10}  "
              f"{f'{best[0]:.3g} {unit} ({best[1]})' if best else '':22}"
              f"{'' if limit is None else f'{limit:.3g} {unit}':>8}  {'met' if is_met else 'not met'}")


def main():
    parser = argparse.ArgumentParser(prog="./bench browser", description=__doc__)
    parser.add_argument("--quick", action="store_true", help="without the peers, with fewer photographs")
    parser.add_argument("--photographs", type=int, help="how many there are; 2,000 if nothing is said")
    parser.add_argument("--only", help="this program alone")
    parser.add_argument("--keep", metavar="FOLDER", help="makes the photographs here, or uses those that are there")
    options = parser.parse_args()
    signal.signal(signal.SIGTERM, lambda *_: sys.exit(1))  # so that everything is cleaned up
    count = options.photographs or (600 if options.quick else 2000)
    programs = [OURS] if options.quick else [OURS, *PEERS]
    if options.only:
        programs = [each for each in programs if each.name.lower() == options.only.lower()]

    with tempfile.TemporaryDirectory(prefix="browser_bench_") as work:
        place = options.keep or work
        folders = {"photographs": (count, 4000, 3000, 12, True), "small": (10_000, 320, 240, 3, False),
                   "changing": (50, 320, 240, 3, False)}
        for name, size in folders.items():
            if not os.path.isdir(f"{place}/{name}"):
                make_folder(f"{place}/{name}", *size)
        with contextlib.closing(Screen()) as screen:
            all_figures = {}
            for program in programs:
                home = f"{work}/{program.command.rsplit('/', 1)[-1]}"
                figures = measure(program, f"{place}/photographs", count, f"{place}/small", home, screen)
                all_figures[program.name] = figures
            if OURS in programs:
                first, last = measures.changing_folder(screen, OURS, f"{work}/KPX5", f"{place}/changing")
                all_figures[OURS.name]["memory after 10,000 changes"] = 100 * last / first
    if OURS in programs:
        table(all_figures, count)


if __name__ == "__main__":
    main()
