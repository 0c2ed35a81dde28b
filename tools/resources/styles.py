"""Text styles of the program's own windows by number, all in resources/styles/*.yaml.

    129: {about: Message bar, size: 0.9}
    133: {about: Names of tools, size: 0.85, bold: true}

`size` is a part of the size that the desktop uses for its windows. Packed: the size in thousandths, the style
(1 bold, 2 italic), both 32-bit.
"""
import struct

from reading import read


def pack(folder, fault):
    seen = set()
    for path, styles in read(folder, fault):
        for number, style in styles.items():
            line = styles.lines[number]
            size = style.get("size", 1) if isinstance(style, dict) else None
            if type(number) is not int or number in seen or not isinstance(style, dict) or set(style) - {
                    "about", "size", "bold", "italic"} or "about" not in style:
                fault(path, line, "a style is NUMBER: {about: TEXT, size: PART, bold: true, italic: true}, each number once")
            elif not isinstance(size, (int, float)) or not 0.3 <= size <= 5:
                fault(path, line, "the size is a part of the desktop's own: 0.9 is a little smaller")
            else:
                seen.add(number)
                yield number, struct.pack("<2i", round(size * 1000), style.get("bold", False) + 2 * style.get("italic", False))
