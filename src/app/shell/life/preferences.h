#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "platform/files/files.h"

// The settings that outlive the program, in numbered blocks of one file. Each room registers its own, in the
// file that holds them:
//
//     const Preferences kStoredNudging{
//         Preference(322, sECheckExtraNotes),
//         Preference(364, gPixelNudgeAmount).wide().within(1, 6400),
//         Preference(754, true, GetUseEntryCaret, SetUseEntryCaret),
//     };
//
// Loading sets every one of them: to what is stored, or to its default when that is missing or unsound.

inline constexpr int16_t kGeneralBlock = 256;
inline constexpr int16_t kQuitBlock = 272;

// One number at its place in a block: 16 bits of the general block, unless told otherwise. Places count bytes
// from the block's beginning, its header of 12 included.
struct Preference {
    // A variable; what it holds before main() is its default.
    template <class Number>
    Preference(uint16_t place, Number& variable)
        : Preference(
              place, variable, [&variable] { return variable; }, [&variable](Number n) { variable = n; }) {}

    // Behind a pair of calls.
    template <class Get, class Set, class Number = std::invoke_result_t<Get>>
    Preference(uint16_t at, std::type_identity_t<Number> at_first, Get getter, Set setter)
        : place(at),
          initial(static_cast<int32_t>(at_first)),
          get([getter] { return static_cast<int32_t>(getter()); }),
          set([setter](int32_t value) { setter(static_cast<Number>(value)); }) {}

    Preference wide() const;    // 32 bits
    Preference narrow() const;  // 8 bits, without a sign
    Preference in_block(int16_t number) const;
    // A stored value outside gives way to the default. Whatever becomes an index or a divisor needs this.
    Preference within(int32_t least, int32_t most) const;

    int16_t block = kGeneralBlock;
    uint16_t place;
    uint8_t bytes = 2;
    int32_t initial;
    int32_t lowest = std::numeric_limits<int32_t>::min();
    int32_t highest = std::numeric_limits<int32_t>::max();
    std::function<int32_t()> get;
    std::function<void(int32_t)> set;
};

class Preferences {
public:
    Preferences(std::initializer_list<Preference> values);
};

inline constexpr uint32_t kPreferenceType = 0x54505246;  // "TPRF"

// A block that one owner reads and writes as a whole. Numbers in it have their high byte first.
struct PreferenceBlock {
    int16_t number = 0;
    bool headed = false;  // the header is written and checked here: `get` and `set` don't see it
    uint32_t size = 0;    // without the header; a stored block of another size is unsound. 0: any
    std::function<std::optional<std::string>()> get = {};  // nothing: no block is kept
    std::function<void(std::string_view)> set = {};        // empty: none is stored, the default holds
    uint32_t type = kPreferenceType;
};

// The block that keeps a file or a folder; by default the path is empty.
PreferenceBlock PathBlock(int16_t number, platform::FilePath& path);

class PreferenceBlocks {
public:
    PreferenceBlocks(std::initializer_list<PreferenceBlock> blocks);
};

// Reads the file and sets all that is registered. Start-up does it first of all.
void InitProgramOptions();

// Replaces the file. False, after telling the person, when it can't be written.
bool SaveProgramOptions();

// An entry of the file that is kept at once, whether or not the settings are saved: a recent file, a window's
// place. Empty when there is none; storing an empty one removes it.
std::string LoadPreferenceEntry(uint32_t type, int16_t number);
struct PreferenceEntry {
    uint32_t type;
    int16_t number;
    std::string bytes;
};
bool SavePreferenceEntries(const std::vector<PreferenceEntry>& entries);

// For the numbers of a block. Reading behind the end answers 0; writing there makes the block longer.
int32_t NumberInBlock(std::string_view block, size_t place, size_t bytes = 2);
void PutNumberInBlock(std::string& block, size_t place, int32_t value, size_t bytes = 2);
