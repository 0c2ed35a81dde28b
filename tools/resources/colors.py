"""Colours by number: resources/colors/short-name.yaml, one file for what belongs together.

    about: The mixer's strips.
    colors:
      10131: "#202020"
      10132: "#808080"

Packed: red, green and blue, 16 bits each.
"""
import re
import struct

from reading import read


def pack(folder, fault):
    seen = set()
    for path, contents in read(folder, fault):
        colors = contents.get("colors")
        if not isinstance(colors, dict):
            fault(path, 1, "'colors' is missing")
            continue
        for number, color in colors.items():
            if number in seen:
                fault(path, colors.lines[number], f"colour {number} stands in another file too")
            elif type(number) is not int or not re.fullmatch("#[0-9A-Fa-f]{6}", str(color)):
                fault(path, colors.lines[number], "a colour is NUMBER: \"#RRGGBB\"")
            else:
                seen.add(number)
                yield number, struct.pack("<3H", *(257 * byte for byte in bytes.fromhex(color[1:])))
