#pragma once

#include "engine/libraries/packets/library_file.h"

// Copied music lies in a temporary file, which outlives its document. There is one for the clipboard and one
// for drags. Who reads one works on a copy of the object.
inline LIBFILE TamsorClipBoardFile, TamsorDragClipFile;

inline LIBFILE& ClipFile(bool drag) { return drag ? TamsorDragClipFile : TamsorClipBoardFile; }

// An empty file that only its owner can read.
ORVENA_ERROR CreateClipFile(LIBFILE& file);

bool InitClipFile();
void KillClipFile();

// Whether nothing was copied yet.
bool IsClipFileEmpty();
