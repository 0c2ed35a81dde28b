"""The kinds of files that a dialog offers: resources/file_dialogs/NUMBER-short-name.yaml.

    file dialog: 114
    title: Open Picture
    types:                                       # those of one group form one choice
      - {group: 1, type: TIFF, extension: tif}
      - {group: 2, type: MooV, extension: mov, name: 38}

`name` is a text of list 999; without it the type has its usual name. Packed: the number of types, for each 16
bytes as in the program's FileTypeInfo, the title.
"""
import struct

from reading import numbered

FIELDS = {"group", "type", "extension", "name"}


def code(text):
    """Up to four characters as one number, filled up with spaces."""
    return int.from_bytes(str(text).ljust(4).encode("latin-1"), "big")


def pack(folder, fault):
    for number, path, dialog in numbered(folder, "file dialog", fault):
        types, title = dialog.get("types"), dialog.get("title")
        if not isinstance(title, str) or not isinstance(types, list) or not types:
            fault(path, 1, "a file dialog has a title and types")
            continue
        packed = struct.pack("<I", len(types))
        for entry in types:
            if not isinstance(entry, dict) or set(entry) - FIELDS or not {"group", "type", "extension"} <= set(entry):
                fault(path, getattr(entry, "line", 1), f"a type has {', '.join(sorted(FIELDS))}")
                continue
            packed += struct.pack("<2h3I", entry["group"], entry.get("name", 0), code(entry["type"]), 0,
                                  code(entry["extension"]))
        yield number, packed + title.encode()
