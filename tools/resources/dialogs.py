"""Dialogs by number: resources/dialogs/ID-short-name.yaml, one file for each dialog and each page of a sheet.

    dialog: 214
    title: Page Margins
    rows:                                  # from top to bottom; the toolkit lays them out
      - ["&Top:", {edit: 3, width: 6}]     # a row; words before a field are its name and its key (Alt+T)
      - {check: 4, text: Same on &all pages}
      - line
      - group: 5
        text: Change
        rows: [{radio: 6, text: This page}, {radio: 7, text: All pages}]
    buttons: [OK, Cancel, {button: 8, text: Defaults…}]    # numbered from 1; others say their number
    menus: [550]                           # of resources/menus, in a bar of the dialog's own
    help: page-margins                     # the help page that F1 and a Help button open

An item is named by its kind; the value is the number by which the program knows it, 0 for none. Bare words in
a row are a label without a number. The Tab key follows the order of the file. "&&" is an ampersand. A row may
hold columns ({rows: [...]}), and {grid: [[...], [...]]} aligns all columns of its rows; "" leaves a place
empty. `pages` is the place for the pages of a sheet. KINDS and COMMON list what an item may say. Packed, one line each, fields between tabs, \\n for a new
line within a text: the title; the help; the menus; for each item its depth, kind, number, text, and what else it says as KEY=VALUE.
"""
import re
from pathlib import Path

from reading import numbered

# What each kind of item may say beside COMMON.
KINDS = {
    "label": set(),
    "button": {"default", "icon", "beside"},  # beside: among `buttons` it stands with OK, not apart
    "check": {"value"},
    "radio": {"value"},
    "edit": {"lines", "limit", "locked"},  # lines: a field of several lines; locked: only to be read
    # the program paints it; frame: false leaves the border out; least: lines that will do on a small screen
    "drawn": {"lines", "frame", "least"},
    "line": set(),
    "picture": {"icon"},  # a file of resources/icons
    # entries: [Inches, "-", Points]; value: the chosen one, from 1; narrow: while closed it shows no words
    "popup": {"entries", "value", "narrow"},
    "spinner": set(),  # two little arrows; the Up and Down keys of the field before it press them
    "scroller": {"least", "most", "value", "upright"},
    "slider": {"least", "most", "value", "upright"},
    "dial": {"least", "most", "value"},
    "swatch": set(),  # a colour, black at first
    "progress": {"least", "most", "value"},
    "list": {"lines", "entries"},
    "table": {"lines"},  # also trees; the program gives the columns
    "tabs": {"entries"},
}
COMMON = {
    "text": str,
    "name": str,  # for screen readers, where no words stand before the item
    "hint": str,  # shown when the mouse rests on it
    "width": int,  # in digits of the font
    "grow": bool,  # takes the room that is left; only a dialog in which something tall grows can be resized
    "hidden": bool,
    "disabled": bool,
}
OWN = {"default": bool, "value": int, "lines": int, "limit": int, "frame": bool, "icon": str, "beside": bool,
       "locked": bool, "entries": list, "least": int, "most": int, "upright": bool, "narrow": bool}
HOLDERS = {"group": {"text", "hidden", "disabled", "rows"}, "rows": {"grow"}, "grid": {"grow"}}


def say(value):
    """A value as it is packed."""
    if isinstance(value, list):
        return say("\n".join(map(str, value)))
    if isinstance(value, bool):
        return str(int(value))
    return str(value).replace("\\", "\\\\").replace("\n", "\\n").replace("\t", " ")


class Packer:
    def __init__(self, path, fault):
        self.path, self.fault = path, fault
        self.roots = [path.parent.parent, Path(__file__).parents[2] / "resources"]
        self.lines, self.numbers, self.keys = [], {}, set()

    def add(self, depth, kind, number=0, text="", more=()):
        self.lines.append("\t".join([str(depth), kind, str(number), say(text), *more]))

    def key(self, text, line):
        """The letter after a single "&" leads to one item."""
        for letter in re.findall("&(.)", str(text).replace("&&", "").lower()):
            if letter in self.keys:
                self.fault(self.path, line, f"Alt+{letter.upper()} leads to another item already")
            self.keys.add(letter)

    def element(self, element, depth, line):
        """One thing in the rows of a dialog or in one row."""
        if element in ("line", "pages"):
            self.add(depth, element)
        elif isinstance(element, str):
            self.key(element, line)
            self.add(depth, "label", 0, element)
        elif isinstance(element, list):
            self.add(depth, "row")
            self.elements(element, depth + 1, line)
        elif isinstance(element, dict):
            self.item(element, depth, element.line)
        else:
            self.fault(self.path, line, f"{element!r} is no item; put quotation marks around words")

    def elements(self, elements, depth, line):
        if not isinstance(elements, list) or not elements:
            self.fault(self.path, line, "rows and columns are lists of items")
            return
        for element in elements:
            self.element(element, depth, line)

    def item(self, item, depth, line):
        kinds = [key for key in item if key in KINDS or key in HOLDERS]
        kind = kinds[0] if kinds else None
        if kinds == ["group", "rows"] or kinds == ["rows", "group"]:
            kind = "group"
        elif len(kinds) != 1:
            self.fault(self.path, line, f"an item is one of {', '.join([*KINDS, *HOLDERS])}")
            return
        allowed = HOLDERS[kind] if kind in HOLDERS else KINDS[kind] | set(COMMON)
        more = []
        for key, value in item.items():
            if key == kind or key == "rows":
                continue
            if key not in allowed:
                self.fault(self.path, item.lines[key], f"{kind} knows no {key!r}")
            elif key == "icon" and not any((root / "icons" / str(value)).is_file() for root in self.roots):
                self.fault(self.path, item.lines[key], f"there is no icon {value!r}")
            elif type(value) is not {**COMMON, **OWN}[key]:
                wanted = "words; put quotation marks around them" if {**COMMON, **OWN}[key] is str else "something else"
                self.fault(self.path, item.lines[key], f"{key} is {wanted}, not {value!r}")
            elif key != "text":
                more.append(f"{key}={say(value)}")
        number = item[kind] if kind not in ("rows", "grid") else 0
        if type(number) is not int or not 0 <= number < 30000:
            self.fault(self.path, line, f"{kind}: NUMBER, or 0 for an item that the program never asks for")
            return
        if number and number in self.numbers:
            self.fault(self.path, line, f"item {number} stands in line {self.numbers[number]} too")
        self.numbers[number] = line
        self.key(item.get("text", ""), line)
        self.add(depth, kind, number, item.get("text", ""), more)
        if kind in HOLDERS:
            self.elements(item.get("rows" if kind == "group" else kind), depth + 1, line)

    def buttons(self, buttons, line):
        if not isinstance(buttons, list):
            self.fault(self.path, line, "buttons are a list")
            return
        self.add(0, "buttons", more=["help=1"] if "help" in self.top else [])
        for place, button in enumerate(buttons, 1):
            if isinstance(button, str):
                button = type(self.top)({"button": place, "text": button})
                button.line, button.lines = line, {}
            self.element(button, 1, line)


def pack(folder, fault):
    for number, path, dialog in numbered(folder, "dialog", fault):
        title = dialog.get("title", "")
        if not isinstance(title, str) or "\n" in title or set(dialog) - {
                "dialog", "title", "rows", "buttons", "menus", "help"}:
            fault(path, 1, "a dialog has a title, rows, buttons, menus and help")
            continue
        menus = dialog.get("menus", [])
        for menu in menus:
            # The dialogs of tests may name the program's menus too.
            if not any(any((home / "menus").glob(f"{menu}-*.yaml")) for home in (folder.parent, Path("resources"))):
                fault(path, dialog.lines["menus"], f"there is no menu {menu}")
        packer = Packer(path, fault)
        packer.top = dialog
        if "rows" in dialog:
            packer.elements(dialog["rows"], 0, dialog.lines["rows"])
        if "buttons" in dialog:
            packer.buttons(dialog["buttons"], dialog.lines["buttons"])
        yield number, "\n".join([say(title), say(dialog.get("help", "")), " ".join(map(str, menus)), *packer.lines]).encode()
