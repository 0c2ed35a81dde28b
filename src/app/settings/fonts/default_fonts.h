#pragma once

struct DEFAULT_FONT_DATA;

// Gives the document these fonts, within the caller's Edit. Lyrics, chord suffixes and fretboards follow, and
// the music is laid out anew where it needs another room.
void ApplyDefaultFonts(DEFAULT_FONT_DATA fonts);
