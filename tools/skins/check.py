#!/usr/bin/env python3
"""check.py SKIN...: checks the archives of skins and their pictures with other programs."""
import pathlib
import subprocess
import sys
import tempfile

skins = sys.argv[1:]
assert len(skins) >= 2, "skins are missing"
for skin in skins:
    subprocess.run(["unzip", "-tqq", skin], check=True)
    with tempfile.TemporaryDirectory() as folder:
        subprocess.run(["unzip", "-q", skin, "-d", folder], check=True)
        pictures = sorted(pathlib.Path(folder).rglob("*.png"))
        assert len(pictures) == 2 * 42, f"{skin}: {len(pictures)} pictures"
        subprocess.run(["pngcheck", "-q", *pictures], check=True)
