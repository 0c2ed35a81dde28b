"""Palettes of tools by number: resources/palettes/ID-short-name.yaml.

    palette: 129
    title: Notes
    buttons:
      - tool: 104
        command: TOeQ
        name: "Quarter note: what a person can do with it."
        icon: <glyph code="E1D5" x="12" y="12" em="20"/>

`command` is that of the menu item that chooses the same tool. The name up to its colon is the button's hint,
the whole of it stands in the message bar. An icon is the inside of an SVG picture of 24 by 24 dots; lines are
round, 1.5 wide and in the current colour unless they say otherwise. <glyph> is a character of the music font's
source by its code point, with the middle of its box at x, y, and so many dots to the em (four staff spaces).
Packed, one line each, fields between tabs: the title; for each button its tool, command, name and picture.
"""
import xml.etree.ElementTree as xml

from fontTools.pens.boundsPen import BoundsPen
from fontTools.pens.svgPathPen import SVGPathPen
from fontTools.pens.transformPen import TransformPen
from fontTools.ttLib import TTFont

from reading import numbered

FRAME = ('<svg viewBox="0 0 24 24"><g fill="none" stroke="currentColor" stroke-width="1.5" stroke-linecap="round"'
         ' stroke-linejoin="round">{}</g></svg>')
FIELDS = {"tool": int, "command": str, "name": str, "icon": str}


def outline(font, code, x, y, em):
    glyphs = font.getGlyphSet()
    glyph = glyphs[font.getBestCmap()[int(code, 16)]]
    box = BoundsPen(glyphs)
    glyph.draw(box)
    left, bottom, right, top = box.bounds
    scale = float(em) / font["head"].unitsPerEm
    path = SVGPathPen(glyphs, ntos=lambda number: f"{number:.2f}")
    shift = float(x) - scale * (left + right) / 2, float(y) + scale * (top + bottom) / 2
    glyph.draw(TransformPen(path, (scale, 0, 0, -scale, *shift)))
    return path.getCommands()


def picture(font, icon):
    """The whole SVG file in one line, with paths in the place of glyphs."""
    root = xml.fromstring(FRAME.format(icon))
    for glyph in list(root.iter("glyph")):
        # A hair of outline: stems that are right on paper would vanish at this size.
        glyph.attrib = {"d": outline(font, **glyph.attrib), "fill": "currentColor", "stroke-width": "0.35"}
        glyph.tag = "path"
    return " ".join(xml.tostring(root, encoding="unicode").split())


def pack(folder, fault):
    font = TTFont(folder.parent / "fonts/bravura.otf")
    seen = set()
    for number, path, palette in numbered(folder, "palette", fault):
        if not isinstance(palette.get("title"), str) or not isinstance(palette.get("buttons"), list):
            fault(path, 1, "a palette has a title and buttons")
            continue
        lines = [palette["title"]]
        for button in palette["buttons"]:
            line = getattr(button, "line", 1)
            if not isinstance(button, dict) or {key: type(value) for key, value in button.items()} != FIELDS:
                fault(path, line, "a button has tool, command, name and icon")
            elif button["tool"] in seen or len(button["command"]) not in (0, 4):
                fault(path, line, "a tool has one button, and a command is four characters or empty")
            else:
                seen.add(button["tool"])
                try:
                    fields = button["tool"], button["command"], " ".join(button["name"].split()), picture(font, button["icon"])
                    lines.append("\t".join(map(str, fields)))
                except (xml.ParseError, KeyError, TypeError, ValueError) as error:
                    fault(path, line, f"the icon can't be drawn: {error!r}")
        yield number, "\n".join(lines).encode()
