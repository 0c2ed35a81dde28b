#pragma once

#include <cstdint>
#include <optional>

class LIBFILE;
struct MEASGRAPHICASSIGNLIB;
struct TGRAPHIC;

// A stored shape with its lists, and with the fonts, texts, pictures and arrowheads that its path names.
bool WriteShapeDefLibraryBranch(LIBFILE& file, uint16_t shape);
// The shape at the reader, if it has this number in the file, as a shape of the document: its number, or 0.
uint16_t ReadShapeDefLibraryBranch(LIBFILE& file, std::optional<uint16_t> number = {});
// Deletes a new shape that looks like another one, and answers which of them is to be used. That with the
// number that it had in the file is looked at first.
uint16_t CheckForExistingShapeRecord(uint16_t shape, uint16_t number_in_file);

// A picture with its file, or with what tells where that lies.
bool WritePicture(LIBFILE& file, const TGRAPHIC& picture, int16_t staff, int16_t measure);
// The one at the reader in the terms of the current document, which gets its file. Nothing when it can't.
std::optional<TGRAPHIC> ReadPicture(LIBFILE& file);
