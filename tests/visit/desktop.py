"""A desktop of its own for one program: an X server with a window manager, a sound server whose output is
recorded, no printer, and the accessibility bus, by which windows, menus and buttons are found under the names that
a person reads. Nothing here waits for a fixed time."""

import os
import re
import subprocess
import sys
import time
from pathlib import Path

PATIENCE = 60  # seconds; only a failure uses them up


def fail(what):
    raise AssertionError(what)


def wait_for(what, condition, patience=PATIENCE):
    """The first answer of `condition` that is true."""
    end = time.monotonic() + patience
    while True:
        answer = condition()
        if answer:
            return answer
        if time.monotonic() > end:
            fail(f"waited in vain for {what}")
        time.sleep(0.02)


def on_its_own_bus():
    """Starts the running script again where names are told to it alone."""
    if "QUILLET_VISIT" not in os.environ:
        os.execvpe("dbus-run-session", ["dbus-run-session", "--", sys.executable, *sys.argv],
                   os.environ | {"QUILLET_VISIT": "1"})


class Desktop:
    def __init__(self, folder):
        self.folder = Path(folder)
        self.running = []
        for name in ("home", "run"):
            (self.folder / name).mkdir(mode=0o700)
        os.environ |= {"HOME": str(self.folder / "home"), "XDG_RUNTIME_DIR": str(self.folder / "run"),
                       "QT_LINUX_ACCESSIBILITY_ALWAYS_ON": "1", "LC_ALL": "C.UTF-8",
                       "CUPS_SERVER": str(self.folder / "run" / "no-printers"),
                       # The toolkit complains of a look at something that has just gone.
                       "QT_LOGGING_RULES": "qt.accessibility.atspi.warning=false"}
        for name in ("XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "QT_QPA_PLATFORM", "WAYLAND_DISPLAY"):
            os.environ.pop(name, None)
        self._start_screen()
        self._start_sound()
        self.start("/usr/libexec/at-spi-bus-launcher", "--launch-immediately")
        from gi import require_version
        require_version("Atspi", "2.0")
        from gi.repository import Atspi
        self.names = Atspi
        wait_for("the accessibility bus", lambda: Atspi.get_desktop(0))

    def start(self, *words, **how):
        how = {"stdin": subprocess.DEVNULL, "stdout": subprocess.DEVNULL, "stderr": subprocess.DEVNULL} | how
        process = subprocess.Popen([str(word) for word in words], **how)
        self.running.append(process)
        return process

    def close(self):
        for process in reversed(self.running):
            process.terminate()  # killed, the accessibility bus would leave a process of its own behind
            try:
                process.wait(timeout=5)
            except subprocess.TimeoutExpired:
                process.kill()
                process.wait()

    def _start_screen(self):
        read, write = os.pipe()
        self.start("Xvfb", "-displayfd", write, "-screen", "0", "1366x768x24", "-nolisten", "tcp", pass_fds=[write])
        os.close(write)
        with os.fdopen(read) as answer:
            os.environ["DISPLAY"] = ":" + answer.readline().strip()
        # With room for a panel at the top
        settings = self.folder / "openbox.xml"
        settings.write_text(Path("/etc/xdg/openbox/rc.xml").read_text().replace("<top>0</top>", "<top>30</top>"))
        self.start("openbox", "--config-file", settings)
        wait_for("the window manager", lambda: "window id" in subprocess.run(
            ["xprop", "-root", "_NET_SUPPORTING_WM_CHECK"], capture_output=True, text=True).stdout)

    def _start_sound(self):
        socket = self.folder / "run" / "sound"
        self.start("pulseaudio", "-n", "--exit-idle-time=-1", "--use-pid-file=no", "--disable-shm=yes",
                   "-L", "module-null-sink norewinds=1", "-L",
                   f"module-native-protocol-unix auth-anonymous=1 socket={socket}")
        wait_for("the sound server", socket.exists)
        os.environ["PULSE_SERVER"] = f"unix:{socket}"

    def record(self, rate):
        """The file into which all that is heard from now on goes, in 16-bit samples."""
        file = self.folder / "recording"
        with open(file, "wb") as out:
            self.start("parec", "--format=s16le", "--channels=1", f"--rate={rate}", stdout=out)
        wait_for("the recording to run", lambda: file.stat().st_size > 0)
        return file

    # What is on the screen

    def shown(self, name, role=None):
        """The accessible object with this name that a person sees, or None."""
        def search(node, depth):
            if node is None or depth > 14:
                return None
            shown = (node.get_name() or "").split("\t")[0]  # a menu's item has its keys behind a tab
            if shown == name and depth and role in (None, self.role(node)) and self._extents(node):
                return node
            if node.get_role_name() in ("list", "table", "tree"):  # the toolkit complains when empty ones are looked into
                return None
            for index in range(node.get_child_count()):
                if found := search(node.get_child_at_index(index), depth + 1):
                    return found
            return None
        try:
            return search(self.names.get_desktop(0), 0)
        except Exception:  # it went while it was looked at
            return None

    def role(self, node):
        """Older releases of the toolkit call buttons push buttons."""
        return node.get_role_name().removeprefix("push ")

    def _extents(self, node):
        if not node.get_state_set().contains(self.names.StateType.SHOWING):
            return None
        try:
            box = node.get_component_iface().get_extents(self.names.CoordType.SCREEN)
        except Exception:
            return None
        return box if box.width > 0 and box.height > 0 else None

    def place(self, name, role=None):
        """Its rectangle on the screen as (x, y, width, height), once it is there."""
        def look():
            node = self.shown(name, role)
            box = node and self._extents(node)
            return box and (box.x, box.y, box.width, box.height)
        return wait_for(f"{role or 'something'} named {name!r}", look)

    def titles(self):
        found = subprocess.run(["xdotool", "search", "--onlyvisible", "--name", ".", "getwindowname", "%@"],
                               capture_output=True, text=True)
        return found.stdout.splitlines()

    def window(self, pattern):
        """Waits until a window has such a title."""
        return wait_for(f"a window titled {pattern!r}",
                        lambda: next((title for title in self.titles() if re.search(pattern, title)), None))

    def no_window(self, pattern):
        wait_for(f"{pattern!r} to close", lambda: not any(re.search(pattern, title) for title in self.titles()))

    def picture(self, box=None):
        """The screen, or (x, y, width, height) of it, as rows of grey bytes."""
        x, y, width, height = box or (0, 0, 1366, 768)
        dots = subprocess.run(["import", "-silent", "-window", "root", "-crop", f"{width}x{height}+{x}+{y}", "+repage",
                               "-depth", "8", "gray:-"], capture_output=True, check=True).stdout
        return [dots[row * width:(row + 1) * width] for row in range(height)]

    def still(self, box=None):
        """The picture once nothing moves in it: three looks that are equal."""
        looks = []

        def settled():
            looks.append(self.picture(box))
            time.sleep(0.05)
            return len(looks) > 2 and looks[-1] == looks[-2] == looks[-3] and looks[-1]
        return wait_for("the screen to come to rest", settled)

    def save_picture(self, path):
        subprocess.run(["import", "-silent", "-window", "root", str(path)], check=False)

    # What a person does

    def keys(self, *keys):
        subprocess.run(["xdotool", "key", "--delay", "20", *keys], check=True)

    def write(self, text):
        subprocess.run(["xdotool", "type", "--delay", "20", "--", text], check=True)

    def point(self, x, y, times=1, key=None):
        held = (["keydown", key], ["keyup", key]) if key else ([], [])
        subprocess.run(["xdotool", "mousemove", str(x), str(y), *held[0], "click", "--repeat", str(times), "--delay", "60",
                        "1", *held[1]], check=True)

    def click(self, name, role=None):
        x, y, width, height = self.place(name, role)
        self.point(x + width // 2, y + height // 2)

    def press(self, button):
        self.click(button, "button")

    def choose(self, *path):
        """From the menus, as in choose("File", "Save As…")."""
        for name in path:
            self.click(name, "menu item")
