#include "engine/score/marks/lyrics.h"

#include "engine/records/text_kinds.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/entry_details.h"

namespace {

constexpr LinkedFields kLinkedFieldsOfLyrics[] = {
    {offsetof(LyricData, horzOffset), offsetof(LyricData, vertOffset), 1},
};

}  // namespace

int16_t lyric_text_kind(int16_t tag) {
    switch (tag) {
        case kVerseTag:
            return kVerseText;
        case kChorusTag:
            return kChorusText;
        case kSectionTag:
            return kSectionText;
        default:
            return 0;
    }
}

// ---- syllables

bool LYRDATA::LoadLyricData(int16_t tag, int32_t entry, int16_t inci) {
    if (lyric_text_kind(tag) && entry > 0 && LoadEntryDetail(tag, entry, inci, this)) return true;
    *this = {};
    return false;
}

int16_t LYRDATA::SaveLyricData(int16_t tag, int32_t entry, int16_t inci, bool force) const {
    if (!lyric_text_kind(tag) || !HENTRY::ExistEntry(entry)) return -1;
    if (inci < 0) return CreateEntryDetail(tag, entry, this);
    if (ExistEntryDetail(tag, entry, inci))
        UnlinkChangedFields(eDetailKey::of_entry(tag, entry, inci), this, kLinkedFieldsOfLyrics, force,
                            kLinkAll);
    return SaveEntryDetail(tag, entry, inci, this) ? inci : int16_t(-1);
}

bool LYRDATA::DeleteLyricData(int16_t tag, int32_t entry, int16_t inci) {
    return lyric_text_kind(tag) && entry > 0 && DeleteEntryDetail(tag, entry, inci);
}

bool LYRDATA::SweepLyricData(int16_t tag, int32_t& entry, int16_t& inci) {
    eDetailKey key = eDetailKey::of_entry(tag, entry, entry ? inci : kAfterLastInci);
    const bool found = lyric_text_kind(tag) && key.SweepEntryDetails(tag);
    entry = found ? key.GetEntryNumber() : 0;
    inci = found ? key.inci : int16_t(0);
    return found;
}

LINK_STATE LYRDATA::GetLinkState(int16_t tag, int32_t entry, int16_t inci) {
    return GetFieldsLinkState(eDetailKey::of_entry(tag, entry, inci), kLinkedFieldsOfLyrics);
}
void LYRDATA::SetLinkState(LINK_STATE state, int16_t tag, int32_t entry, int16_t inci,
                           LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, eDetailKey::of_entry(tag, entry, inci), kLinkedFieldsOfLyrics, items);
}

// ---- all syllables of an entry

bool LyricEntryInfo::LoadLyricEntryInfo(int32_t entry) {
    return LoadEntryDetail(kLyricEntryTag, entry, 0, this);
}
void LyricEntryInfo::SaveLyricEntryInfo(int32_t entry) const {
    if (GetLyricAlign() == LY_ALIGN_NONE && GetLyricJustify() == LY_JUSTIFY_NONE)
        Delete(entry);
    else if (entry > 0)
        SaveEntryDetail(kLyricEntryTag, entry, 0, this);
}
bool LyricEntryInfo::Delete(int32_t entry) { return DeleteEntryDetailsMultiple(kLyricEntryTag, entry); }
bool LyricEntryInfo::Sweep(int32_t& entry) {
    eDetailKey key = eDetailKey::of_entry(kLyricEntryTag, entry, kAfterLastInci);
    const bool found = key.SweepEntryDetails(kLyricEntryTag);
    entry = found ? key.GetEntryNumber() : 0;
    return found;
}

// ---- the document's way

static bool is_kind(LY_SYLL_POS_TYPE kind) { return kind >= kOrdinarySyllable && kind < kSyllableKinds; }
static const LyricSyllableStyle& style_of(LY_SYLL_POS_TYPE kind) {
    return LyricSyllPosStyles[size_t(is_kind(kind) ? kind : kOrdinarySyllable)];
}

LY_ALIGN GetGlobalLyricAlign(LY_SYLL_POS_TYPE kind) { return LY_ALIGN(style_of(kind).align); }
LY_JUSTIFY GetGlobalLyricJustify(LY_SYLL_POS_TYPE kind) { return LY_JUSTIFY(style_of(kind).justify); }
bool GetGlobalLyricSyllPosTypeOn(LY_SYLL_POS_TYPE kind) {
    return !is_kind(kind) || kind == kOrdinarySyllable || style_of(kind).on;
}
void SetGlobalLyricSyllPosTypeOn(LY_SYLL_POS_TYPE kind, bool on) {
    if (is_kind(kind)) LyricSyllPosStyles[size_t(kind)].on = on;
}
