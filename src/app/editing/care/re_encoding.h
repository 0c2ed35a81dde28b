#pragma once

#include "engine/files/text_encoding.h"

// All texts of a document that was written on Windows. The readers ask for it in engine/files/asks.h.

// One undoable step, unless it only counts. False, and nothing has changed, when there is no converter. The
// header then says that the texts are the Mac's, and is saved.
bool EncodeText(TEXT_ENCODING source, OrvenaFileHeader& header, ENCODETEXT_DATA& data);

// The command. It asks first when the document is known to hold Mac text.
void DataCheck_EncodeText();

// Whether documents are converted when they open, and whether the counts are shown afterwards.
inline bool gCharEncode_AutoConvert = true, gCharEncode_ShowStatusDialog = false;

void DoCharEncodeStatusDialog(const ENCODETEXT_DATA& data);
// What would happen to the texts in each font of the document. No command of this edition shows it.
void DoCharEncodeOptionsDialog();
