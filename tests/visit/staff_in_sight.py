"""Where the music stands on the screen, found by its ink."""


class StaffInSight:
    """The uppermost staff."""

    def __init__(self, desktop):
        self.desktop = desktop

    def find(self):
        """The middles of the noteheads, and behind them of rests."""
        dark = [[byte < 110 for byte in row] for row in self.desktop.still()]
        lines = [y for y, row in enumerate(dark) if len(row) // 3 < sum(row) < len(row)]
        if len(lines) < 5 or lines[4] > len(dark) - 100:
            return []
        top, bottom = lines[0], lines[4]
        space = round((bottom - top) / 4)
        left = next(x for x in range(len(dark[top])) if all(dark[top][x:x + 20 * space]))
        right = dark[bottom].index(False, left)
        # Its ends, its middle and its barlines.
        self.left = left
        self.middle = top + 2 * space
        self.barlines = [x for x in range(left, right) if all(dark[y][x] for y in range(top, bottom))]

        # Nothing but heads and rests is dark over more than half a space in both directions.
        reach = range(-(space // 4), space // 4 + 1)
        heads = []
        for x in range(left + 17 * space // 2, right - space):
            for y in range(top - 4 * space, bottom + 2 * space):
                if all(dark[y + dy][x + dx] for dx in reach for dy in reach):
                    if not heads or x > heads[-1][0] + space:
                        heads.append((x, y))
                    break
        return heads
