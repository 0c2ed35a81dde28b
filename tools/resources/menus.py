"""Menus by number: resources/menus/ID-short-name.yaml, one file for each menu of the bar, each context menu
and each submenu that the program knows by its number.

    menu: 601
    title: File
    help: files            # the help page that a context menu offers behind its items
    items:
      - {code: open, text: Open…, keys: Ctrl+O}
      - line
      - {text: Open Recent, menu: 200}
      - {text: Export, items: [{code: eXML, text: MusicXML…}]}

`code` is the command's four characters. `keys` are shown beside the text; the program itself looks them up
when a key is pressed, so they name one command in the whole program. An item opens a submenu: another file's
menu, or items of its own. Packed, one line each, fields between tabs: the title and the help; for each item its depth,
code, keys, menu and text; a line has the text "-".
"""
from reading import numbered

KEYS = {"Home", "End", "PgUp", "PgDown", "Del", "Backspace", "Enter", "Return", "Tab", "Esc", "Left", "Right", "Up",
        "Down", "Space", "Clear"} | {f"F{n}" for n in range(1, 16)} | {f"Num {key}" for key in "0123456789+-*/.="}


def keys_fault(keys):
    """What is wrong with "Ctrl+Shift+N", or None."""
    *modifiers, key = keys[:-1].split("+")
    key += keys[-1:]  # which may be a plus itself
    if modifiers != [name for name in ("Ctrl", "Alt", "Shift", "Win") if name in modifiers]:
        return "keys are written Ctrl+Alt+Shift+Win+KEY, those that are held in this order"
    if key not in KEYS and (len(key) != 1 or key != key.upper() or not "!" <= key <= "~"):
        return f"{key} is no key"
    return None


def item_fault(item):
    if item == "line":
        return None
    if not isinstance(item, dict) or not isinstance(item.get("text"), str) or set(item) - {
            "code", "text", "keys", "menu", "items"}:
        return "an item is 'line', or has a text and may have code, keys, menu or items"
    if "\t" in item["text"] or "\n" in item["text"] or item["text"] == "-":
        return "the text can't be shown"
    code = item.get("code", "")
    if not isinstance(code, str) or len(code) not in (0, 4) or not code.isascii():
        return "a code is four characters; put quotation marks around digits and blanks"
    return keys_fault(item["keys"]) if "keys" in item else None


def pack(folder, fault):
    menus = {number: (path, menu) for number, path, menu in numbered(folder, "menu", fault)}
    keys_of = {}

    def lines(path, items, depth, above):
        if not isinstance(items, list):
            fault(path, 1, "items are a list")
            return
        for item in items:
            wrong = item_fault(item)
            if wrong:
                fault(path, getattr(item, "line", 1), wrong)
                continue
            if item == "line":
                yield f"{depth}\t\t\t0\t-"
                continue
            code, keys, menu = item.get("code", ""), item.get("keys", ""), item.get("menu", 0)
            if depth and not code and not menu and "items" not in item:
                fault(path, item.line, "below a menu without a number each item needs a code")
            if keys and keys_of.setdefault(keys, code) != code:
                fault(path, item.line, f"{keys} stands for {keys_of[keys]!r} already")
            if menu and (menu not in menus or menu in above):
                fault(path, item.line, f"there is no menu {menu}" if menu not in menus else "a menu can't hold itself")
            yield f"{depth}\t{code}\t{keys}\t{menu}\t{item['text']}"
            if "items" in item:
                yield from lines(path, item["items"], depth + 1, above)

    def holders(number, seen=()):
        """The menus that hold this one, itself first."""
        result = {number}
        for other, (_, menu) in menus.items():
            if other not in seen and any(isinstance(i, dict) and i.get("menu") == number for i in menu.get("items") or []):
                result |= holders(other, (*seen, number))
        return result

    for number, (path, menu) in menus.items():
        if not isinstance(menu.get("title"), str) or "\n" in menu["title"] or set(menu) - {"menu", "title", "help", "items"}:
            fault(path, 1, "a menu has a title, items and help")
            continue
        packed = [f"{menu['title']}\t{menu.get('help', '')}", *lines(path, menu.get("items", []), 0, holders(number))]
        yield number, "\n".join(packed).encode()
