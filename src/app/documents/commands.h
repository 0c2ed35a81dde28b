#pragma once

#include "app/shell/document_asks.h"  // DoOpen

class Document;

// The commands that work on whole documents. Each tells the person itself what goes wrong.

// Null when no document was made.
Document* DoNew(bool from_default_file);
// Asks about changes, closes all documents and ends the program; or goes on, when the person cancels or a
// document can't be saved.
void DoQuit();

void DoUndo();
void DoRedo();
