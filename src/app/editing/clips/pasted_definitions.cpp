#include "app/editing/clips/pasted_definitions.h"

#include <cstring>

#include "app/editing/clips/clip_writer.h"
#include "app/editing/clips/failure.h"
#include "engine/engraving/expressions/shape_expression.h"
#include "engine/engraving/expressions/text_expression.h"
#include "engine/libraries/branches/definitions.h"
#include "engine/libraries/branches/record_trees.h"
#include "engine/libraries/branches/shapes.h"
#include "engine/libraries/branches/texts.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/tables/others.h"

namespace clips {
namespace {

// Which definition is to be used for a new one: that with its number in the clip when it is equal, else the
// first equal one, else the new one itself.
template <class IsEqual, class Delete>
uint16_t equal_or_new(int16_t tag, int made, int in_clip, IsEqual is_equal, Delete erase) {
    const auto serves = [&](uint16_t other) {
        return other != made && ExistOther(tag, other) && is_equal(int16_t(other));
    };
    uint16_t found = made && serves(uint16_t(in_clip)) ? uint16_t(in_clip) : 0;
    for (eOtherKey key; made && !found && key.SweepOthers(tag); key.inci = kAfterLastInci)
        if (serves(key.cmper)) found = key.cmper;
    if (found) erase(int16_t(made));
    return found ? found : uint16_t(made);
}

template <class Expression>
void delete_new_expression(const Expression& expression) {
    if (expression.has(kHasExecShape)) EXECSHAPE::DeleteExecShape(expression.playValue);
    Expression::Delete(expression.number);
}

uint16_t read_text_expression(LIBFILE& file, int16_t in_clip) {
    TextExpression made, other;
    if (!made.LoadTextExpressionForDiffing(ReadExpressionLibraryBranch(file, kTextExpressionTag))) return 0;
    return equal_or_new(
        kTextExpressionTag, made.number, in_clip,
        [&](int16_t number) {
            return other.LoadTextExpressionForDiffing(number) && TextExpression::IsEquivalent(made, other);
        },
        [&](int16_t) { delete_new_expression(made); });
}

uint16_t read_shape_expression(LIBFILE& file, int16_t in_clip) {
    const ShapeExpression made(ReadExpressionLibraryBranch(file, kShapeExpressionTag));
    return equal_or_new(
        kShapeExpressionTag, made.number, in_clip,
        [&](int16_t number) { return ShapeExpression::IsEquivalent(made, ShapeExpression(number), true); },
        [&](int16_t) { delete_new_expression(made); });
}

}  // namespace

template <class Read>
uint16_t PastedDefinitions::read_at(int16_t id, int number, Read read) {
    const READLIB before = file_.reader;
    const auto made = uint16_t(file_.reader.seek(id, uint16_t(number)) ? read() : 0);
    file_.reader = before;
    if (file_.error)
        throw PasteFailure{file_.error == kReadingStopped ? PasteFailure::kCancelled : file_.error};
    return made;
}

template <class Read>
uint16_t PastedDefinitions::once(int16_t id, int number, Read read) {
    if (!number) return 0;
    if (const uint16_t* known = file_.used.SearchLibrUsed(id, uint16_t(number))) return *known;
    uint16_t made = read_at(id, number, read);
    file_.used.LibraryHasBeenRead(id, uint16_t(number), made);
    return made;
}

int16_t PastedDefinitions::font(int16_t number) {
    // One more than the font, since 0 is a font too.
    const uint16_t found =
        once(kFontNamePacket, number, [&] { return ReadFontLibraryBranch(file_).value_or(-1) + 1; });
    return found ? int16_t(found - 1) : number;
}

uint16_t PastedDefinitions::shape(uint16_t number) {
    return once(kShapeTag, number, [&] { return ReadShapeDefLibraryBranch(file_); });
}

uint16_t PastedDefinitions::articulation(uint16_t number) {
    return once(kArticulationTag, number, [&] {
        const int16_t made = ReadArticulationLibraryBranch(file_);
        const ARTICULATION symbol(made);
        return equal_or_new(
            kArticulationTag, made, number, [&](int16_t other) { return ARTICULATION(other) == symbol; },
            ARTICULATION::DeleteArticulation);
    });
}

int16_t PastedDefinitions::LoadExpressionDefinition(bool is_text, int16_t number) {
    return int16_t(once(is_text ? kTextExpressionTag : kShapeExpressionTag, number, [&] {
        return is_text ? read_text_expression(file_, number) : read_shape_expression(file_, number);
    }));
}

int16_t PastedDefinitions::text_repeat(int16_t number) {
    return int16_t(once(kTextRepeatDefinitionTag, number, [&] {
        const int16_t made = ReadLibTextRepeatDef(file_);
        return equal_or_new(
            kTextRepeatDefinitionTag, made, number,
            [&](int16_t other) {
                return TextRepeatDef::IsEquivalent(made, TextRepeatDef(made), other, TextRepeatDef(other));
            },
            TextRepeatDef::DeleteDeep);
    }));
}

uint16_t PastedDefinitions::line_style(uint16_t number) {
    return once(kLineStyleTag, number, [&] {
        const uint16_t made = ReadLineStyleLibraryBranch(file_);
        const SSLINESTYLE style(made);
        return equal_or_new(
            kLineStyleTag, made, number,
            [&](int16_t other) { return style.DeepCompare(SSLINESTYLE(uint16_t(other))); },
            [&](int16_t) { SSLINESTYLE::Delete(made); });
    });
}

int16_t PastedDefinitions::staff_style(int16_t number) {
    return int16_t(once(kStaffStyleTag, number, [&] {
        const int16_t made = ReadStaffStyleLibraryRecord(file_);
        const STAFFSTYLE style(made);
        return equal_or_new(
            kStaffStyleTag, made, number,
            [&](int16_t other) { return !style.DeepDiff(made, other, STAFFSTYLE(other)); },
            STAFFSTYLE::DeepDelete);
    }));
}

uint16_t PastedDefinitions::key(uint16_t key) {
    if (IsPredefinedKey(key)) return key;
    const uint16_t format = once(kKeyFormatTag, is_linear_key(key) ? key_mode(key) : key, [&] {
        const std::optional<uint16_t> made = ReadKeySigLibraryBranch(file_);
        return made ? GiveWayToEqualKey(*made) : uint16_t(0);
    });
    return is_linear_key(key) ? uint16_t(format << 8 | (key & 0xFF)) : format;
}

void PastedDefinitions::merge_fret_groups(uint16_t in_clip, uint16_t read_under, uint16_t target) {
    std::vector<KCFretGroup> groups(size_t(KCFretGroup::CountIncidents(read_under)));
    if (groups.empty() || read_under == target) return;
    for (int16_t index = 0; KCFretGroup & group : groups) group.LoadFretGroup(read_under, index++, true);
    KCFretGroup::AppendFretGroups(target, read_under, false);
    for (const KCFretGroup& group : groups) {
        KCFretGroup other;
        int16_t index = 0;
        while (other.LoadFretGroup(target, index, true) && other != group) ++index;
        fret_groups_[in_clip].push_back(KCFretGroup::Exist(target, index) ? index : int16_t(0));
    }
}

void PastedDefinitions::chord(ChordAssign& chord) {
    const uint16_t suffix =
        chord.suffix == kNoSuffixCapital || chord.suffix == kNoSuffixLowerCase ? 0 : chord.suffix;
    chord.suffix = suffix;
    const uint16_t groups = chord.GetFretGroupNumber();
    chord.suffix = once(kChordSuffixTag, suffix, [&] {
        const uint16_t made = ReadLibTree(file_, kChordSuffixTag, suffix, true);
        const uint16_t used = equal_or_new(
            kChordSuffixTag, made, suffix,
            [&](int16_t other) { return CHSUFFIX::IsEquivalent(made, uint16_t(other)); },
            [&](int16_t) {
                DeleteOthersMultiple(kChordSuffixTag, made), DeleteOthersMultiple(kSuffixPlaybackTag, made);
            });
        merge_fret_groups(groups, made, used);
        return used;
    });
    if (!suffix)
        once(kFretGroupTag, groups, [&] {
            TreeReading tree{
                .tag = kFretGroupTag, .number = groups, .allocate = false, .new_number = kNoSuffixCapital};
            while (ReadLibTreeOther(file_, tree)) continue;
            merge_fret_groups(groups, tree.new_number, groups);
            return groups;
        });
    if (const auto& arrived = fret_groups_[groups]; chord.GetFretGroupInci() < std::ssize(arrived))
        chord.SetFretGroupInci(arrived[size_t(chord.GetFretGroupInci())]);

    const uint16_t style = once(kFretStyleTag, chord.fretStyle, [&] {
        return GiveWayToEqualOthers(kFretStyleTag, ReadLibTree(file_, kFretStyleTag, chord.fretStyle));
    });
    if (chord.fretStyle) chord.fretStyle = style ? style : ChordAssign().fretStyle;
}

TIMESIG PastedDefinitions::metre(TIMESIG metre) {
    const auto list = [&](int16_t tag, uint16_t& number) {
        number = read_at(tag, number, [&] { return ReadLibOtherBasic(file_, tag, number); });
    };
    if (metre.flags & kMetreCompositeBeats) list(kCompositeBeatsTag, metre.beats);
    if (metre.flags & kMetreCompositeDurations) list(kCompositeDurationsTag, metre.beatDur);
    return metre;
}

ShowStaffList PastedDefinitions::ReadStaffList(int16_t number) {
    constexpr size_t kLongestName = 127;
    ShowStaffList list;
    read_at(kStaffListNameTag, number, [&] {
        list.SetListName(ReadLibString(file_, kStaffListNameTag, uint16_t(number), kLongestName).c_str());
        for (const int16_t tag :
             {kScoreStaffListTag, kForcedScoreStaffListTag, kPartsStaffListTag, kForcedPartsStaffListTag})
            while (const auto packet = file_.take<OTLIB>(tag, number))
                for (const uint16_t staff : packet->record.words)
                    if (staff) list.AddListElement(tag, int16_t(staff));
        return 0;
    });
    return list;
}

void PastedDefinitions::others(int16_t tag, uint16_t from, uint16_t to) {
    DeleteOthersMultiple(tag, to);
    read_at(tag, from, [&] {
        while (const auto packet = file_.take<OTLIB>(tag, from)) CreateOther(tag, to, &packet->record);
        return 0;
    });
}

}  // namespace clips
