#include "engine/files/conversion/early/music_steps.h"
#include "engine/files/conversion/early/old_slots.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/old_measures.h"
#include "engine/records/bits.h"
#include "engine/records/tags.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/old_cells.h"
#include "engine/score/marks/chords.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/text/page_texts.h"

using namespace conversion;

// Records that only moved, or lost a few bits.

namespace {

constexpr int16_t kOldFlagsTag = 128;  // of the document; until release 5
constexpr int16_t kOldChordTag = 1079, kOldMeasureTextTag = 1078, kOldEntryTextTag = 1077;

}  // namespace

void RetagDetails_Tmx30a1(Conversion&) {
    move_details(1075, kDotOffsetTag);
    move_details(1080, kCustomDownStemTag);
    move_details(1073, kPerformanceTag);
}

void ConvertMeasTextAssigns_Tmx30b26(Conversion&) { move_details(kOldMeasureTextTag, kMeasureTextTag); }

void AddOldFlags_Tmx30a1(Conversion&) {
    if (!ExistOther(kOldFlagsTag, 1)) SaveOther(kOldFlagsTag, 1, 0, nullptr);
}

void ConvertDetails1077_Tmx30a1(Conversion&) {
    change_details(kOldEntryTextTag, [](auto& record) { record.words[4] = 0; });
}

// The distance of lines was a number of quarters; now it is in percent.
void ConvertTextLayouts_Tmx30a1(Conversion&) {
    constexpr int16_t kTextLayoutTag = 239;
    change_others(kTextLayoutTag, [](auto& record) {
        constexpr uint16_t kInPercent = 0x1000, kDropped = 0x20F0;
        auto& [font, size, line_distance, reserved, reserved2, flags] = record.words;
        const int quarters = get_field<4, 4>(flags);
        line_distance = uint16_t(quarters ? quarters * 25 : 100);
        flags = uint16_t((flags & ~kDropped) | kInPercent);
    });
}

void ConvertOssiaHeaders_Tmx30a1(Conversion&) {
    change_others<OssiaHeader>(kOssiaHeaderTag,
                               [](OssiaHeader& ossia) { ossia.ConvertBarlineFlags_Tmx30(); });
}

// The two clefs of a staff became bytes of one word.
void ConvertStaffAttributes_Tmx30a1(Conversion&) {
    change_others(kStaffTag, [](auto& record) {
        auto& [clefs, r1, r2, r3, transposition, options] = record.words;
        constexpr uint16_t kTransposedClef = 0x7000, kFirstClef = 0x0007, kIgnoresKeys = 0x0001,
                           kWasAtonal = 0x0020;
        clefs = uint16_t((options & kFirstClef) | (transposition & kTransposedClef) >> 4);
        transposition &= ~kTransposedClef;
        options &= ~kFirstClef;
        set_bits(options, kIgnoresKeys, (options & kWasAtonal) != 0);
    });
}

void ConvertTitles_Tmx30a1(Conversion&) {
    constexpr int16_t kTitleTag = 253, kOldTitleTag = 255;
    change_others(kTitleTag, [](auto& record) {
        constexpr uint16_t kEnclosure = 0x0F00, kFromBaseline = 0x0040, kFromTop = 0x0080;
        auto& [x, y, font, effects, page, flags] = record.words;
        font = uint16_t(font << 8 | font >> 8);
        set_bits(flags, kEnclosure, false);
        set_bits(flags, kFromTop, !(flags & kFromBaseline));
        set_bits(flags, kFromBaseline, false);
    });
    SweepDeleteOthers(kOldTitleTag);
}

void ConvertRehearsalMarks_Tmx30a1(Conversion&) {
    change_others(kRehearsalMarkTag, [](auto& record) { record.words[4] &= 0xF0FF; });
}

// Lists of staves that the program keeps for itself got lower numbers.
void MoveStaffLists_Tmx30a1(Conversion&) {
    constexpr int16_t kDropped = 202;
    constexpr uint16_t kFirst = 65530, kFirstNow = 65500;
    SweepDeleteOthers(kDropped);
    for (uint16_t i = 0; i < 4; ++i) MoveOthers(kOldSlotTag, kFirst + i, kFirstNow + i);
}

void ConvertChordFlags_Tmx30b21(Conversion&) {
    change_details(kOldChordTag, [](auto& record) {
        constexpr uint16_t kHidden = 0x00E0, kRootHidden = 0x0080, kBassHidden = 0x0020;
        auto& words = record.words;
        const bool root_was_shown = (words[0] & kRootHidden) != 0;
        words[0] ^= kHidden;
        words[1] ^= kBassHidden;
        if (!root_was_shown) return;
        words[0] &= ~kBassHidden;
        words[1] &= ~kBassHidden;
    });
}

void ConvertMusicFlags_TmxR35(Conversion&) {
    change_others(kStaffTag,
                  [](auto& record) { record.words[5] &= ~(kStaffNoRepeatBars | kStaffNoBarlines); });
    OLDMSPEC measure;
    for (int16_t number = 1; LoadOLDMSPEC(number, measure); ++number) {
        constexpr uint16_t kDropped = 0x4000;
        if (!(measure.flags1 & kDropped)) continue;
        set_bits(measure.flags1, kDropped, false);
        SaveOLDMSPEC(number, measure);
    }
}

void HideNumbersOfTapTempoStaff_TmxR11(Conversion&) {
    OTHERBLOCK options;
    if (!LoadOther(kStaffTag, kTapTempoStaff, 1, &options)) return;
    options.words[5] |= kStaffHidesMeasureNumbers;
    SaveOther(kStaffTag, kTapTempoStaff, 1, &options);
}

void DeleteStaffSpec0_TmxR12(Conversion&) { DeleteOthersMultiple(kStaffTag, 0); }

void DeleteBrokenCells_TmxR5(Conversion&) {
    for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);)
        if (!GFHOLD_preR9v14().LoadGFHOLD(staff, measure)) GFHOLD::DeleteGFHOLD(staff, measure);
}

void ConvertOldChords_TmxR5(Conversion&) {
    for (eDetailKey key; key.SweepDetails(kOldChordTag);) {
        DETAILBLOCK old;
        LoadDetail(key, &old);
        ChordAssign chord;
        chord.CopyFromOldChord(old.words);
        chord.SaveChordAssign(key.GetEntryNumber(), -1);
    }
    SweepDeleteDetails(kOldChordTag);
}

// They had fewer records.
void SaveStaffGroups_TmxR5(Conversion&) {
    for (eDetailKey key; key.SweepDetails(kStaffGroupTag); key.inci = kAfterLastInci) {
        NEWGROUP group;
        LoadArrayFromDetails(kStaffGroupTag, key.cmper1, key.cmper2, 0, &group, sizeof group);
        group.SaveNewGroup(key.cmper1, int16_t(key.cmper2));
    }
}

// Texts of pages had one record; it has two today.
void ConvertPageTexts_TmxR37b5(Conversion&) {
    for (eOtherKey key; key.SweepOthers(kPageTextTag); key.inci = kAfterLastInci) {
        const int16_t count = CountOtherIncis(kPageTextTag, key.cmper);
        std::vector<PageTextAssign> texts(static_cast<size_t>(count));
        for (int16_t i = 0; i < count; ++i) {
            texts[size_t(i)].LoadPageTextAssign_Tmx370b5(key.cmper, i);
            set_bits(texts[size_t(i)].flags, kPageTextOwnRightPlace, false);
        }
        constexpr size_t kRecords = sizeof(PageTextAssign) / kOtherSize;
        texts.resize(std::min(texts.size(), kMaxIncis / kRecords));
        SaveAllOthers(kPageTextTag, key.cmper, texts.data(), int(texts.size() * kRecords));
    }
}
