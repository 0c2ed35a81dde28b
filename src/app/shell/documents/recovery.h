#pragma once

// When the program has to end without asking, copies of the changed documents go into the auto-save folder,
// or beside the document when that takes none. The program never removes or overwrites one.

// Takes back what is half edited, and shows nothing. False when a copy couldn't be written; the error output
// says why.
bool WriteRecoveryCopies();

// Tells of the copies that an earlier run left, once, and opens them if that is wanted.
void OfferRecoveryCopies();
