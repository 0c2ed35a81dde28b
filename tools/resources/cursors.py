"""Shapes of the mouse by number: resources/cursors/NUMBER-short-name.svg, 32 by 32 dots at the usual size.

data-spot="X Y" on the outermost element is the place that points. The arrow, the hand and others that every
desktop has are not here: src/platform/windows/cursors.cpp names them. Packed: X and Y, one byte each, the SVG file.
"""
import xml.etree.ElementTree


def pack(folder, fault):
    seen = set()
    for path in sorted(folder.glob("*")):
        number = path.name.split("-")[0]
        try:
            picture = xml.etree.ElementTree.fromstring(path.read_text(encoding="utf-8"))
            x, y = (round(float(part)) for part in picture.get("data-spot", "").split())
        except (xml.etree.ElementTree.ParseError, ValueError) as error:
            fault(path, 1, f"this is no SVG picture with data-spot=\"X Y\": {error}")
            continue
        if not number.isdigit() or int(number) in seen or picture.get("viewBox") != "0 0 32 32" or not {x, y} <= set(range(32)):
            fault(path, 1, "a cursor is NUMBER-NAME.svg, each number once, with the viewBox 0 0 32 32")
            continue
        seen.add(int(number))
        yield int(number), bytes([x, y]) + path.read_bytes()
