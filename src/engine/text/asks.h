#pragma once

#include <cstdint>
#include <string>

#include "engine/records/units.h"
#include "engine/utility/texts/local_forms.h"

class FORMATTED_TEXT_BLOCK;

// What texts need from rooms above; they define these functions. All texts are UTF-8.

// ---- engine/files: when the document's file was saved last; empty when it never was.
std::string FormatOrvenaFileModifiedDate(EDATEFORM form);

// ---- engine/playback: how long the piece takes, in one of six forms; empty while that can't be told.
std::string FormatPerformanceTime(uint32_t form);

// ---- app/documents: the current document's file without its folder; empty when it was never saved.
std::string GetDocumentFileName();

// ---- engine/postscript: a text that other programs keep as one object, not as lines. Its strings are drawn
// between the two. False when nothing was begun.
bool BeginTextObject(const FORMATTED_TEXT_BLOCK& text, OVPU dx, OVPU dy);
void EndTextObject();
