#pragma once

// When the list of symbol fonts has changed since the last look at it, says so, and the open documents
// follow.
void CheckMacSymbolFontFile();
