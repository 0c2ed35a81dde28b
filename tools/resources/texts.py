"""Texts by list and index: resources/texts/LIST-short-name.yaml, one file for each list.

    list: 304
    about: What the list is for, for those who write and translate.
    texts:
      54: A text without arguments, shown as it stands.
      84:
        name: kFileNotOpened
        text: "“%s” can’t be opened (%d)."
        takes: {name of the file: text, number of the error: number}

`name` is what the code calls the text: see tools/name-texts. `takes` lists what the program puts in, in its order: text (%s), number (%d), character (%c), decimal (%g).
A text that needs another order says %2$s, %1$d. Packed: the number of the first index beyond the list, the
offset of each text from 0 on and of the end, the texts.
"""
import re
import struct

from reading import numbered

CONVERSION = re.compile(r"%(?:(\d+)\$)?[-+0#]*\d*(?:\.\d+)?([a-zA-Z%])")
TYPES = {"s": "text", "d": "number", "c": "character", "f": "decimal", "g": "decimal"}


def conversions(text):
    """The argument types that a format uses, by their place from 1."""
    used, place = {}, 0
    for position, letter in CONVERSION.findall(text):
        if letter == "%":
            continue
        place += 1
        used[int(position or place)] = TYPES.get(letter, f"%{letter}")
    return used


def check(entry):
    """Answer (text, what is wrong or None) of one entry."""
    if isinstance(entry, str):
        if conversions(entry):
            return entry, "a text with arguments says what it takes"
        return entry, None
    if not isinstance(entry, dict) or not isinstance(entry.get("text"), str):
        return "", "this is no text; put quotation marks around it"
    if unknown := set(entry) - {"name", "text", "takes"}:
        return "", f"a text has no {unknown.pop()}"
    if "takes" not in entry:
        return check(entry["text"])
    text, takes = entry["text"], entry["takes"]
    wanted = dict(enumerate(takes.values(), 1)) if isinstance(takes, dict) else {}
    if not wanted or not set(wanted.values()) <= set(TYPES.values()):
        return text, f"'takes' is a mapping of names to {', '.join(dict.fromkeys(TYPES.values()))}"
    if conversions(text) != wanted:
        return text, f"the text uses {list(conversions(text).values())}, but it takes {list(wanted.values())}"
    return text, None


def pack(folder, fault):
    lists = {}
    for number, path, contents in numbered(folder, "list", fault):
        texts = contents.get("texts")
        if not isinstance(texts, dict) or not isinstance(contents.get("about"), str):
            fault(path, 1, "a list needs 'about' and 'texts'")
            continue
        lists[number] = {}
        for index, entry in texts.items():
            text, wrong = check(entry)
            if type(index) is not int or not 0 < index < 65536:
                wrong = "an index is a number from 1 on"
            if wrong:
                fault(path, texts.lines[index], f"{index}: {wrong}")
            else:
                lists[number][index] = text

    for number, texts in lists.items():
        end = max(texts, default=0) + 1
        encoded = [texts.get(index, "").encode() for index in range(end)]
        offset = 4 * (end + 2)
        offsets = [offset := offset + len(text) for text in [b"", *encoded]]
        yield number, struct.pack(f"<{end + 2}I", end, *offsets) + b"".join(encoded)
