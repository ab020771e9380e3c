#!/usr/bin/env python3
"""Paints the sample pictures for computers without any: make.py FOLDER. Needs numpy and ImageMagick."""
import pathlib
import subprocess
import sys

import numpy as np

# name: seed, size, sky at the top and above the ground, nearest and farthest hills, height of the sun or none, lake
SCENES = {
    "Dawn over the lake": (3, (1800, 1200), (62, 74, 122), (246, 178, 130), (34, 36, 58), (196, 146, 142), 0.46, True),
    "Blue hour": (8, (1800, 1200), (16, 26, 62), (122, 138, 178), (10, 16, 34), (84, 102, 146), None, True),
    "Green ridges": (14, (1800, 1200), (96, 150, 206), (226, 236, 238), (34, 66, 34), (150, 186, 178), 0.2, False),
    "Evening desert": (21, (1800, 1200), (88, 92, 140), (252, 196, 124), (92, 40, 26), (226, 152, 106), 0.5, False),
    "First snow": (30, (1200, 1800), (112, 142, 178), (232, 236, 240), (58, 74, 94), (206, 216, 226), None, False),
    "Summer noon": (37, (1800, 1200), (52, 116, 190), (206, 228, 240), (44, 82, 46), (148, 182, 190), None, True),
}


def fractal(random, width, roughness, octaves=9):
    """A line of heights between about -1 and 1."""
    line = np.zeros(width)
    for octave in range(octaves):
        knots = random.uniform(-1, 1, 2 ** (octave + 1) + 2)
        place = np.linspace(0, len(knots) - 1.001, width)
        left = place.astype(int)
        part = place - left
        part = part * part * (3 - 2 * part)
        line += (knots[left] * (1 - part) + knots[left + 1] * part) * roughness**octave
    return line / 1.6


def clouds(random, height, width):
    field = np.zeros((height, width))
    for octave in range(2, 8):
        rows, columns = 2**octave + 2, 2 ** max(octave - 2, 1) + 2
        grid = random.uniform(0, 1, (rows, columns))
        y = np.linspace(0, rows - 1.001, height)[:, None]
        x = np.linspace(0, columns - 1.001, width)[None, :]
        top, left = y.astype(int), x.astype(int)
        dy, dx = y - top, x - left
        dy, dx = dy * dy * (3 - 2 * dy), dx * dx * (3 - 2 * dx)
        field += 0.55**octave * ((grid[top, left] * (1 - dx) + grid[top, left + 1] * dx) * (1 - dy)
                                 + (grid[top + 1, left] * (1 - dx) + grid[top + 1, left + 1] * dx) * dy)
    field -= field.min()
    return np.clip(field / field.max() * 2.1 - 1.05, 0, 1)


def paint(seed, size, high, low, near, far, sun, lake):
    random = np.random.default_rng(seed)
    width, height = size
    high, low, near, far = (np.array(color, float) for color in (high, low, near, far))
    y = np.linspace(0, 1, height)[:, None]
    x = np.linspace(0, 1, width)[None, :]
    shore = 0.7 if lake else 1.0

    depth = np.clip(y / 0.62, 0, 1)[..., None] ** 1.3
    picture = high * (1 - depth) + low * depth + np.zeros((height, width, 1))
    veil = (clouds(random, height, width) * np.clip(1.1 - y * 1.7, 0, 1))[..., None]
    picture += (np.array([255, 250, 244]) * 0.5 + low * 0.5 - picture) * veil * 0.55
    if sun is not None:
        distance = np.hypot((x - 0.63) * width, (y - sun) * height) / min(size)
        picture += (np.array([255, 246, 226]) - picture) * np.clip(0.018 / (distance**1.25 + 0.01), 0, 1)[..., None]

    layers = 6
    for layer in range(layers):
        share = layer / (layers - 1)
        base = 0.47 + 0.5 * share**1.5 * (shore - 0.42)
        ridge = base - fractal(random, width, 0.52 if layer < 4 else 0.44) * (0.15 - 0.07 * share)
        inside = np.clip((y - ridge[None, :]) * height, 0, 1)[..., None]
        slope = np.convolve(np.gradient(ridge) * width, np.ones(41) / 41, "same")
        light = 1 + np.clip(slope, -1, 1)[None, :, None] * 0.22 * np.exp(-np.clip(y - ridge, 0, 1) * 14)[..., None]
        grain = 1 + random.normal(0, 0.025, (height, width, 1)) * (0.3 + share)
        mist = np.clip((y - ridge[None, :]) * 3.2, 0, 0.5)[..., None] * (1 - share)
        color = far * (1 - share) + near * share
        picture += ((color * light * grain) * (1 - mist) + low * mist - picture) * inside

    if lake:
        first = int(height * shore)
        rows = np.arange(height - first)
        wave = (np.sin(rows * 0.55) * 2 + random.normal(0, 1.4, len(rows))) * (0.4 + rows / 120)
        for row in rows:
            source = picture[max(first - 1 - int(row * 1.25 + abs(wave[row])), 0)]
            picture[first + row] = np.roll(source, int(wave[row] * 1.5), axis=0) * 0.78 + high * 0.12
    picture += random.normal(0, 1.6, picture.shape)
    return np.clip(picture, 0, 255).astype(np.uint8)


def main():
    folder = pathlib.Path(sys.argv[1])
    folder.mkdir(parents=True, exist_ok=True)
    for name, scene in SCENES.items():
        pixels = paint(*scene)
        height, width, _ = pixels.shape
        subprocess.run(["convert", "-size", f"{width}x{height}", "-depth", "8", "rgb:-", "-quality", "84",
                        str(folder / f"{name}.jpg")], input=pixels.tobytes(), check=True)


main()
