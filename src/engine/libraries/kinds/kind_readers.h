#pragma once

class LIBFILE;

// Each reads the list at whose first packet the file stands. A failure stays in the file.

void ReadOptionLibrary(LIBFILE& file);  // any options, with the fonts and shapes that they name
void ReadPageFormatLibrary(LIBFILE& file);
void ReadOutputRoutesLibrary(LIBFILE& file);
void ReadDrumLibrary(LIBFILE& file);
void ReadRecordTreeLibrary(LIBFILE& file);  // chord suffixes, fret styles and what has no reader of its own
