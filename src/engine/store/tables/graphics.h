#pragma once

#include <cstdint>

class ORVENAFILE;

// The data of pictures that are part of the current document: a copy of each one's file, by a number from 1
// on. The copies lie in the folder for temporary files as long as the document has them, or could have them
// again by undo or redo. They are only read.

// Copies a file into the document and answers its number; 0 when it can't be copied.
uint16_t CreateGraphic(ORVENAFILE& source);

bool LoadGraphic(uint16_t number);  // whether there is one
// Lets the file object name the document's copy.
bool LoadGraphic(ORVENAFILE& file, uint16_t number);
// The same for all of them in turn; a number of 0 stands before the first.
bool NextGraphic(ORVENAFILE& file, uint16_t& number);

// Copies a graphic with all that belongs to it over another file.
bool CopyGraphicData(ORVENAFILE& source, ORVENAFILE& target);
