#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/records/fonts.h"

class CFontMetrics;
class CharacterSet;

// A font of the document's table. Its name follows it in the table: texts name their fonts by number, so that
// a document keeps them by name. Names are UTF-8 here; their case doesn't matter.
struct EFONTINFO {
    uint16_t character_set = 0x1000;  // what its codes mean, see CharacterSet::of
    uint16_t reserved[5] = {};

    // What the machine knows of a family.
    static EFONTINFO GetOSFontInfo(std::string_view name);
    // How its name is written where it is kept: in its own letters, in Roman ones if it has none.
    const CharacterSet& name_letters() const;
    bool operator==(const EFONTINFO&) const = default;
};
static_assert(sizeof(EFONTINFO) == 12);

// False, and a font as from the machine's own, when the document has none of this number.
bool GetOrvenaFontInfo(int16_t id, EFONTINFO& info);
bool ExistOrvenaFont(int16_t id);
std::string GetOrvenaFontName(int16_t id);  // empty when there is none
void SetOrvenaFontInfo(int16_t id, std::string_view name, const EFONTINFO& info);
uint16_t HighestOrvenaFontCmper();  // 0xFFFF when the table is empty

// The first font of this name from a number on, or -1. With `info` only one whose codes mean the same.
int16_t MatchOrvenaFontName(std::string_view name, int16_t lowest, const EFONTINFO* info = nullptr);
// That font; it is added, as an undoable edit, when there is none. -1 for an empty name or a full table.
int16_t AddOrvenaFontName(std::string_view name, int16_t lowest);
int16_t AddOrvenaFont(std::string_view name, int16_t lowest, const EFONTINFO& info);

// What the font table comes to: the machine's font, and what its codes mean. A number that isn't there gets
// the fonts of the program.
const CFontMetrics& MetricsOf(const ORVENAFONT& font);
const CharacterSet& CharacterSetOf(int16_t id);
