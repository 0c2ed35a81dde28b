"""The help pages: resources/help/NAME.htm, with their pictures and their style. The build copies them beside the
program, so nothing is packed. Here it sees to it that every link and picture leads somewhere within the folder, and
so does the page that a dialog or a menu names with `help:`, or the Help menu by text list 10191.

quillet_csh.htm is the contents. shortcuts.htm is a template, which tools/write-shortcuts.cpp fills.
"""
from html.parser import HTMLParser

from reading import read

MENU_PAGES = 10191


class Page(HTMLParser):
    def __init__(self, text):
        super().__init__()
        self.places, self.links = set(), []  # links: (line, address)
        self.feed(text)

    def handle_starttag(self, tag, attributes):
        for name, value in attributes:
            if name == "id":
                self.places.add(value)
            elif name in ("href", "src"):
                self.links.append((self.getpos()[0], value))


def pack(folder, fault):
    pages = {path.name: Page(path.read_text(encoding="utf-8")) for path in sorted(folder.glob("*.htm"))}
    linked = {"quillet_csh.htm"}
    for name, page in pages.items():
        for line, address in page.links:
            file, _, place = address.partition("#")
            target = file or name
            linked.add(target)
            if not (folder / target).is_file() or place and place not in pages[target].places:
                fault(folder / name, line, f"{address} leads nowhere")

    resources = folder.parent
    for family in "dialogs", "menus":
        for path, named in read(resources / family, lambda *_: None):
            if "help" in named and f"{named['help']}.htm" not in pages:
                fault(path, named.lines["help"], f"there is no help page {named['help']}")
    for path, texts in read(resources / "texts", lambda *_: None):
        for text in texts["texts"].values() if texts.get("list") == MENU_PAGES else ():
            page = text["text"] if isinstance(text, dict) else text
            if f"{page}.htm" not in pages:
                fault(path, 1, f"there is no help page {page}")

    for path in folder.iterdir():
        if path.name not in linked:
            fault(path, 1, "no page leads here")
    return ()
