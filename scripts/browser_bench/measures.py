"""What somebody in front of the screen waits for."""

import os
import time

import numpy

from photographs import numbers_of
from programs import Running

PATIENCE = 90  # seconds for each measurement
WIDEST_THUMBNAIL = 100  # of the half band; excludes larger pictures beside the thumbnails


class GaveUp(Exception):
    pass


def wait_for(condition, running, patience=PATIENCE, pause=0.002):
    end = time.perf_counter() + patience
    while not (found := condition()):
        if running.process.poll() is not None:
            raise GaveUp("the program ended")
        if time.perf_counter() > end:
            raise GaveUp("nothing came")
        time.sleep(pause)
    return found


def window_painted(screen, running):
    """Waits until texts and icons are painted, not only the frame."""
    empty = screen.empty_details
    wait_for(lambda: screen.details() > empty + 3000, running)
    return running.age()


def first_screen(screen, running, quiet=1.0):
    """Waits until no more photographs appear. Returns the time of the last one, and the numbers of all."""
    shown, last = set(), running.age()
    while not shown or running.age() < last + quiet:
        if (now := set(screen.photographs(most=WIDEST_THUMBNAIL))) - shown:
            shown, last = shown | now, running.age()
        if running.age() > PATIENCE:
            raise GaveUp("no photographs came")
        time.sleep(0.002)
    return last, shown


def all_thumbnails(screen, running, program, count, first, patience=PATIENCE):
    """Waits until each thumbnail has been visible, and scrolls whenever the screen is full."""
    screen.move(*(program.focus or program.thumbnail))
    screen.click()

    def shown():
        return set(screen.photographs(most=WIDEST_THUMBNAIL))

    last, end = max(first), count - 1 - program.tints
    row = len({x for x, _, _ in screen.photographs(most=WIDEST_THUMBNAIL).values()})
    while last < end:
        before, pressed = shown(), time.perf_counter()
        screen.key("Next" if last < end - row else "End")  # the last page may not show an incomplete last row
        while True:
            now = shown()
            if now and max(now) > last and max(now) - min(now) + 1 - len(now) <= program.tints and (
                    len(now) >= len(first) - row or max(now) >= end):
                last = max(now)
                break
            stands = now and before and min(now) <= min(before) + program.tints
            if stands and time.perf_counter() > pressed + 0.5:
                break  # the first keys may only move the focus
            if running.age() > patience:
                raise GaveUp(f"{last} of {count} thumbnails came in {patience:.0f} s")
            time.sleep(0.002)
    return running.age()


def last_change(place, running, quiet, earliest_end=0):
    """Returns the program's age at the last change of these pixels."""
    last, changed = place.copy(), running.age()
    while running.age() < max(changed + quiet, earliest_end):
        if not numpy.array_equal(place, last):
            last, changed = place.copy(), running.age()
        time.sleep(0.001)
    return changed


def files_counted(screen, running, program):
    """Waits until the displayed number of files no longer changes."""
    left, top, right, bottom = program.count
    return last_change(screen.live[top:bottom, left:right], running, quiet=1.5, earliest_end=3)


def scrolling(screen, running, program, notches=150):
    """From each notch of the wheel to the first changed pixels; the 99th percentile, in milliseconds."""
    x, y = program.thumbnail
    view = screen.live[y - 150:y + 300:3, x - 160:x + 160]
    screen.move(x, y)
    times = []
    for button in (5, 4):  # down, which may load previews, then up, which is measured
        times.clear()
        for _ in range(notches):
            before = view.copy()
            start = time.perf_counter()
            screen.click(button)
            while numpy.array_equal(view, before) and time.perf_counter() < start + 0.5:
                pass
            times.append((time.perf_counter() - start) * 1000)
            time.sleep(0.03)
        time.sleep(1)
    return sorted(times)[len(times) * 99 // 100 - 1]


def photograph_opened(screen, running, program):
    """The time from the click on a thumbnail until the photograph is shown in its final quality, in milliseconds."""
    screen.move(*program.thumbnail)
    time.sleep(0.1)
    start = running.age()
    screen.click(times=2 if program.opens else 1)
    x, y = program.large
    return (last_change(screen.live[y:y + 8, x:x + 64], running, quiet=1.5) - start) * 1000


def next_photograph(screen, running, program, steps=20, pause=0.5):
    """From the key to the next photograph in the open viewer; the median in milliseconds."""
    number, (x, y, width) = wait_for(lambda: next(iter(screen.photographs(least=250).items()), None), running, 10)
    times = []
    for _ in range(steps):
        place = screen.live[y:y + 1, x + width // 2]
        number += 1
        start = time.perf_counter()
        screen.key(program.next_key)
        while numbers_of(place)[0] != number:
            if time.perf_counter() > start + 5:
                raise GaveUp("the next photograph didn't come")
        times.append((time.perf_counter() - start) * 1000)
        time.sleep(pause)
    return sorted(times)[len(times) // 2]


def changing_folder(screen, program, home, folder, changes=10_000):
    """Memory after the first 1,000 changes of the open folder, and after all."""
    running = Running(program, home, folder, screen)
    try:
        first_screen(screen, running)
        with open(folder + "/DSC_00000.jpg", "rb") as file:
            content = file.read()
        figures = []
        for step in range(4, changes + 4):
            name = f"{folder}/new_{step // 4 % 10}.jpg"
            if step % 4 == 0:
                with open(name, "wb") as file:
                    file.write(content)
            elif step % 4 == 1:
                os.utime(name)
            elif step % 4 == 2:
                os.rename(name, name + ".jpg")
            else:
                os.remove(name + ".jpg")
            time.sleep(0.002)
            if step in (1003, changes + 3):
                time.sleep(2)
                figures.append(running.memory())
        return figures
    finally:
        running.end()
