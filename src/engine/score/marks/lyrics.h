#pragma once

#include <cstdint>

#include "engine/records/links.h"
#include "engine/records/lyric_data.h"
#include "engine/records/tags.h"

// Kinds of lyrics are named by the tag of their syllables, kVerseTag, kChorusTag or kSectionTag; other tags
// fail. Their texts are raw texts of the kind that this answers.
int16_t lyric_text_kind(int16_t tag);

struct LYRDATA : LyricData {
    LYRDATA() = default;
    LYRDATA(const LyricData& data) : LyricData(data) {}

    bool LoadLyricData(int16_t tag, int32_t entry, int16_t inci);
    // A negative inci appends. The inci written, or -1.
    int16_t SaveLyricData(int16_t tag, int32_t entry, int16_t inci, bool force = false) const;
    static bool DeleteLyricData(int16_t tag, int32_t entry, int16_t inci);
    static bool SweepLyricData(int16_t tag, int32_t& entry, int16_t& inci);
    static LINK_STATE GetLinkState(int16_t tag, int32_t entry, int16_t inci);
    static void SetLinkState(LINK_STATE state, int16_t tag, int32_t entry, int16_t inci,
                             LINK_ITEMS_TYPE items);
};

// How the syllables of one entry stand under it, where it differs from the document's way.
struct LyricEntryInfo {
    int16_t reserved[4] = {};
    uint16_t alignment = 0;

    bool LoadLyricEntryInfo(int32_t entry);
    void SaveLyricEntryInfo(int32_t entry) const;  // nothing set: deletes the record
    static bool Delete(int32_t entry);
    static bool Sweep(int32_t& entry);

    LY_JUSTIFY GetLyricJustify() const { return LY_JUSTIFY(alignment & 3); }
    void SetLyricJustify(LY_JUSTIFY justify) { alignment = uint16_t((alignment & ~3) | justify); }
    LY_ALIGN GetLyricAlign() const { return LY_ALIGN(alignment >> 8 & 3); }
    void SetLyricAlign(LY_ALIGN align) { alignment = uint16_t((alignment & ~0x300) | align << 8); }
};
static_assert(sizeof(LyricEntryInfo) == 10);

// The document's way, by the kind of syllable.
LY_ALIGN GetGlobalLyricAlign(LY_SYLL_POS_TYPE kind);
LY_JUSTIFY GetGlobalLyricJustify(LY_SYLL_POS_TYPE kind);
bool GetGlobalLyricSyllPosTypeOn(LY_SYLL_POS_TYPE kind);
void SetGlobalLyricSyllPosTypeOn(LY_SYLL_POS_TYPE kind, bool on);
