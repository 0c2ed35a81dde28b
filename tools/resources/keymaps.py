"""The commands of a mode of the keyboard, and their default keys: resources/keymaps/MODE-short-name.yaml.

    mode: 2
    commands:
      10033: {name: 39, menu: SEde, context: xEDE, keys: [Backspace, Shift+Clear]}

`name` is an index into text list 10250, `menu` and `context` are the codes of the command's items in the tool's
menus and in its context menu. Keys are written as in menus.py; the first is the one that menus show. Packed, as
32-bit numbers with the low byte first: for each command its number, name, two codes and how many keys it has, then
for each key its value and its modifiers as in src/platform/event.h.
"""
import struct

from menus import keys_fault
from reading import numbered

MODIFIERS = {"Ctrl+": 0x0100, "Alt+": 0x0800, "Shift+": 0x0200, "Win+": 0x1000}
NAMED = {"Home": 1, "Enter": 3, "End": 4, "Backspace": 8, "Tab": 9, "PgUp": 11, "PgDown": 12, "Return": 13, "Esc": 27,
         "Left": 28, "Right": 29, "Up": 30, "Down": 31, "Space": 32, "Del": 127, "Clear": 539}
KEYPAD = 512


def stroke(keys):
    """(key, modifiers); a ValueError says what is wrong."""
    if not isinstance(keys, str) or keys_fault(keys):
        raise ValueError(f"{keys} are no keys; digits and signs need quotation marks")
    modifiers = 0
    for name, bit in MODIFIERS.items():
        if keys.startswith(name):
            keys, modifiers = keys[len(name):], modifiers | bit
    if keys.startswith("Num "):
        return KEYPAD + ord(keys[-1]), modifiers
    if keys not in NAMED and len(keys) != 1:
        raise ValueError(f"{keys} can't be a default key")
    return NAMED.get(keys) or ord(keys), modifiers


def code(text):
    if len(text) not in (0, 4):
        raise ValueError("a code is four characters")
    return int.from_bytes(text.encode("ascii"), "big")


def pack(folder, fault):
    for mode, path, table in numbered(folder, "mode", fault):
        numbers, taken = [], set()
        for command, row in table["commands"].items():
            try:
                strokes = [stroke(keys) for keys in row.get("keys", [])]
                if taken & set(strokes):
                    raise ValueError("another command has these keys already")
                taken |= set(strokes)
                numbers += [command, row["name"], code(row.get("menu", "")), code(row.get("context", "")), len(strokes)]
                numbers += [number for pair in strokes for number in pair]
            except (KeyError, ValueError) as error:
                fault(path, row.line, str(error))
        yield mode, struct.pack(f"<{len(numbers)}i", *numbers)
