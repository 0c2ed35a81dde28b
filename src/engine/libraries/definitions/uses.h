#pragma once

#include <cstdint>

#include "engine/score/library_asks.h"

// Where the uses of each kind of definition lie is told once, by RenumberUses in uses.cpp; for fonts by
// font_uses.h. A kind is the tag of its definitions.

// Articulations, chord suffixes, percussion maps, executable shapes, fonts, fretted instruments, fret styles,
// shapes, line styles, shape expressions, text expressions and text repeats.
bool IsLibraryKind(int16_t kind);

// What is done to the uses of a definition.
enum LIBOP : int32_t {
    kFindUses = 1,       // answers whether there is one
    kReplaceUses = 2,    // they name the argument
    kShiftUses = 3,      // the argument is added, also to those of all higher numbers
    kScaleUses = 4,      // for fonts, by ScaleFont
    kDeleteUses = 5,     // assignments go, other uses become 0; those inside shapes stay
    kCanDeleteUses = 6,  // answers false when one lies inside a shape
};

// Shapes can name fonts and other shapes: `in_shapes` looks there, too.
bool FindLibraryAssignment(int16_t kind, uint16_t number, LIBOP operation, int16_t argument = 0,
                           bool in_shapes = true);
// Only there.
bool FindInShapes(int16_t kind, uint16_t number, LIBOP operation, int16_t argument = 0);
