"""The client, for the yardstick that measures terminals side by side. `xdotool` splits its panes.

It starts in copies of a home that is prepared once, when the yardstick asks for the version. The shell of its
terminals is a script that runs what the yardstick wants to see."""
import json
import os
import shlex
import shutil
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]
# Another checkout, as one that is compared with this one, has a service of its own.
HOME = Path(f"/tmp/quillfen-yardstick{str(ROOT).replace('/', '-')}")
APPLICATION = ".config/Quilfen Terminal"
SERVICE = "Library/Application Support/QuilfenSSH/state"


def window_around(cols, rows, left):
    """The window around a terminal that stands alone, whose cells are as near to 8 x 17 pixels as preferences come."""
    return {"x": left, "y": 0, "width": max(980, round(cols * 7.826) + 42), "height": rows * 17 + 124}


VERSION = shlex.join(["node", str(ROOT / "tests/yardstick/prepare.mjs"), str(HOME), json.dumps(window_around(120, 36, 0))])


def start(t, cmd):
    for folder in APPLICATION, SERVICE, ".config/fontconfig":
        shutil.copytree(HOME / folder, t.dir / folder)
    # Through a link, two windows would take each other's service for an older one of their own.
    shutil.copytree(HOME / ".local", t.dir / ".local", symlinks=True, copy_function=os.link)
    (t.dir / APPLICATION / "window-state.json").write_text(json.dumps(window_around(t.cols, t.rows, t.left)))
    run_next(t, cmd)
    t.spawn("node", ROOT / "dist/app/core/start.js")


def split(t, cmd):
    run_next(t, cmd)
    window = window_around(t.cols, t.rows, t.left)
    t.spawn("xdotool", "mousemove", str(window["x"] + window["width"] - 58), "52", "click", "1")


def run_next(t, cmd):
    (t.dir / "command").write_text(f"exec {shlex.join(cmd)}\n")
