"""Makes "Quillet Music" and its annotations from the outlines of resources/fonts/bravura.otf.

music-font.tsv says which glyph stands at which byte: code, glyph, shifts in OVPU, scale, meaning, the
glyph's code point in the source, and OVPU added to its advance. A glyph that is to be turned
before it is shifted has the degrees, anticlockwise, behind that. Code n becomes the character U+F000 + n.
Several vertical shifts, with commas between them, lay copies over each other and so make a stroke heavier.
An em is four staff spaces, 96 OVPU, in both fonts.
"""
import csv
import io
import math
import struct

from fontTools.fontBuilder import FontBuilder
from fontTools.misc.transform import Transform
from fontTools.pens.boundsPen import BoundsPen
from fontTools.pens.recordingPen import DecomposingRecordingPen
from fontTools.pens.t2CharStringPen import T2CharStringPen
from fontTools.pens.transformPen import TransformPen
from fontTools.ttLib import TTFont, TTLibError

FONT, ANNOTATIONS = 1, 2  # the numbers that src/platform/drawing/fonts.h names

FAMILY, POSTSCRIPT_NAME = "Quillet Music", "QuilletMusic"
EM, ASCENT, DESCENT = 1000, 750, 250
OVPU = EM / 96
PAGE = 0xF000
SPACES = {32: 250, 202: 250}  # blank, and the blank that doesn't break

# Annotations are in OFIX, 1/64 OVPU, for a size of 96 points: four times 24 points.
OFIX = 64 * 4 / OVPU
ANNOTATION_SEGMENT, NAME_RECORD, CHARACTER_RECORD = 14, 1, 2


def pack(folder, fault):
    source, table = folder / "bravura.otf", folder / "music-font.tsv"
    try:
        glyphs = read_glyphs(TTFont(source), table, fault)
    except TTLibError as error:
        fault(source, 1, str(error))
        return
    yield FONT, build_font(glyphs)
    yield ANNOTATIONS, annotations(glyphs)


def read_glyphs(source, table, fault):
    """{code: (name, advance, outline)}, in the units of the new font."""
    outlines, characters = source.getGlyphSet(), source.getBestCmap()
    glyphs = {code: (f"blank{code}", advance, DecomposingRecordingPen(None)) for code, advance in SPACES.items()}
    with open(table, encoding="utf-8", newline="") as file:
        rows = csv.DictReader(file, delimiter="\t")
        for row in rows:
            code, name = int(row["code"]), characters.get(int(row["point"], 16))
            if name is None or code in glyphs or not 32 < code < 256:
                fault(table, rows.line_num, f"code {code} stands here twice, or its glyph isn't in the font")
                continue
            scale = float(row["scale"])
            outline = DecomposingRecordingPen(outlines)
            for up in row["shift y"].split(","):
                placed = Transform(scale, 0, 0, scale, float(row["shift x"]) * OVPU, float(up) * OVPU)
                placed = placed.rotate(math.radians(float(row["turn"] or 0)))
                outlines[name].draw(TransformPen(outline, placed))
            advance = round(outlines[name].width * scale + float(row["widen"]) * OVPU)
            glyphs[code] = (f"{row['glyph']}.{code}", advance, outline)
    return dict(sorted(glyphs.items()))


def charstring(outline, advance):
    pen = T2CharStringPen(advance, None)
    outline.replay(pen)
    return pen.getCharString()


def missing_glyph():
    outline = DecomposingRecordingPen(None)
    for inset, corners in ((0, (0, 1, 2, 3)), (20, (0, 3, 2, 1))):  # the inner frame turns the other way
        left, right, bottom, top = 20 + inset, 230 - inset, inset, 250 - inset
        points = [((left, bottom), (right, bottom), (right, top), (left, top))[corner] for corner in corners]
        outline.moveTo(points[0])
        for point in points[1:]:
            outline.lineTo(point)
        outline.closePath()
    return outline


def build_font(glyphs):
    all_glyphs = {".notdef": (250, missing_glyph())}
    all_glyphs.update({name: (advance, outline) for name, advance, outline in glyphs.values()})
    strings = {name: charstring(outline, advance) for name, (advance, outline) in all_glyphs.items()}

    builder = FontBuilder(EM, isTTF=False)
    builder.setupGlyphOrder(list(all_glyphs))
    builder.setupCharacterMap({PAGE + code: name for code, (name, _, _) in glyphs.items()})
    builder.setupCFF(POSTSCRIPT_NAME, {"FullName": FAMILY, "FamilyName": FAMILY, "Weight": "Regular"}, strings, {})
    left_edges = {name: string.calcBounds(None) for name, string in strings.items()}
    builder.setupHorizontalMetrics(
        {name: (all_glyphs[name][0], int(box[0]) if box else 0) for name, box in left_edges.items()})
    builder.setupHorizontalHeader(ascent=ASCENT, descent=-DESCENT)
    builder.setupNameTable({
        "familyName": FAMILY, "styleName": "Regular", "fullName": FAMILY, "psName": POSTSCRIPT_NAME,
        "uniqueFontIdentifier": POSTSCRIPT_NAME, "version": "Version 1.000",
        "copyright": "Copyright 2021 Steinberg Media Technologies GmbH",
        "licenseDescription": "This Font Software is licensed under the SIL Open Font License, Version 1.1.",
        "licenseInfoURL": "http://scripts.sil.org/OFL"})
    builder.setupOS2(sTypoAscender=ASCENT, sTypoDescender=-DESCENT, sTypoLineGap=0,
                     usWinAscent=ASCENT, usWinDescent=DESCENT, fsType=0)
    builder.setupPost()
    # The same table must give the same bytes on every machine.
    builder.font["head"].created = builder.font["head"].modified = 0
    builder.font.recalcTimestamp = False

    file = io.BytesIO()
    builder.font.save(file)
    return file.getvalue()


def annotations(glyphs):
    """An annotation file without its header: what each glyph's box adds to the cell of its advance and the
    font's ascent and descent."""
    name = struct.pack("<hh32s", NAME_RECORD, 36, FAMILY.encode())
    records = b"".join(struct.pack("<hhh6i", CHARACTER_RECORD, 30, code, *annotation(advance, outline))
                       for code, (_, advance, outline) in glyphs.items())
    return struct.pack("<hi", ANNOTATION_SEGMENT, 6 + len(name + records)) + name + records


def annotation(advance, outline):
    """Reference y and x, then what top, bottom, right and left add to the cell."""
    pen = BoundsPen(None)
    outline.replay(pen)
    left, bottom, right, top = pen.bounds or (0, 0, advance, 0)
    return [round(length * OFIX) for length in (0, 0, top - ASCENT, bottom + DESCENT, right - advance, left)]
