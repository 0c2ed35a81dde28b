#pragma once

class ORVENAFILE;

// Saves a score with a little of everything that a page can show. Its second staff is a linked part too, with
// its own widths, pages and voicing, and mirrors the first one at its end.
void SaveFullScore(ORVENAFILE& file);
