#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "engine/records/text_style.h"

class LIBFILE;
struct LYRCLIP;
struct LyricData;

namespace clips {

class PastedDefinitions;

// A syllable travels with what ends it, and with the commands of its style in front.
void WriteSyllable(LIBFILE& file, int16_t tag, const LyricData& assignment);

// Pasted syllables go to the end of the lyric with their kind and number. Each text is stored once.
class PastedLyrics {
public:
    // The syllable's number in the lyric; 0, after a message, when it can't be taken.
    int16_t append(int16_t tag, const LYRCLIP& syllable, PastedDefinitions& definitions);
    void save() const;

private:
    struct Lyric {
        std::string text;
        TEXTSTYLE style;  // at its end
        int32_t syllables = 0;
        bool is_open = false;  // nothing ends its last syllable
    };
    Lyric& lyric(int16_t kind, uint16_t number);

    std::map<std::pair<int16_t, uint16_t>, Lyric> lyrics_;
    bool has_told_ = false;
};

}  // namespace clips
