#include "engine/libraries/definitions/duplicates.h"

#include <numeric>
#include <vector>

#include "engine/engraving/expressions/shape_expression.h"
#include "engine/engraving/expressions/text_expression.h"
#include "engine/engraving/items/chord_suffixes.h"
#include "engine/libraries/definitions/asks.h"
#include "engine/libraries/definitions/elements.h"
#include "engine/libraries/definitions/presets.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/library_asks.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/definition_numbers.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/store/tables/others.h"
#include "engine/utility/texts/texts.h"
#include "texts/10220-integrity-check.h"

namespace {

// The definitions of a kind from 1 to the first free number, and which of them are copies.
class Duplicates {
public:
    explicit Duplicates(int16_t kind) : kind_(kind), originals_(CountOtherCmpers(kind, 1, true) + 1u) {
        std::iota(originals_.begin(), originals_.end(), uint16_t(0));
    }

    int16_t kind() const { return kind_; }
    int last() const { return int(originals_.size()) - 1; }
    int count() const { return copies_; }
    uint16_t original_of(int number) const { return originals_[size_t(number)]; }
    bool is_copy(int number) const { return original_of(number) != number; }

    // By their numbers.
    template <class Load>
    auto load_all(Load load) const {
        std::vector<decltype(load(1))> definitions(1);
        for (int number = 1; number <= last(); ++number) definitions.push_back(load(number));
        return definitions;
    }

    // It is a copy of the first one below a number for which alike(original, number) holds.
    template <class Alike>
    void look_for_original(int number, int below, Alike alike) {
        for (int original = 1; original < below; ++original) {
            if (is_copy(original) || !alike(original, number)) continue;
            originals_[size_t(number)] = uint16_t(original);
            ++copies_;
            return;
        }
    }

    // `erase` deletes one.
    template <class Erase>
    void remove(Erase erase) const {
        if (!copies_) return;
        std::vector<uint16_t> numbers(originals_.size());
        for (size_t number = 1, next = 1; number < numbers.size(); ++number)
            numbers[number] = is_copy(int(number)) ? numbers[originals_[number]] : uint16_t(next++);
        RenumberUses(kind_,
                     [&](uint16_t number) { return number < numbers.size() ? numbers[number] : number; });
        for (size_t number = 1; number < numbers.size(); ++number) {
            if (is_copy(int(number))) {
                erase(kind_, uint16_t(number));
            } else {
                MoveDefinitionRecords(kind_, uint16_t(number), numbers[number]);
            }
        }
    }

private:
    int16_t kind_;
    std::vector<uint16_t> originals_;
    int copies_ = 0;
};

// Expressions, text repeats and articulations: what keys can call.
struct CalledByKeys {
    int16_t kind;
    int32_t title;
    uint16_t first_new;
    bool keep_own_keys, share_texts;
    PassStatus* status;
    StripDupLibItems::Counts& counts;

    template <class Load, class Alike>
    OD_STAT strip(Load load, Alike alike) const {
        PassStatus unseen;
        PassStatus& shown = status ? *status : unseen;
        Duplicates duplicates(kind);
        counts = {duplicates.last()};
        shown.ShowOldDataType(title);
        shown.ShowOldDataLimit(counts.examined);
        shown.ShowOldDataCount(-1);
        shown.ShowOldDataPass(1);
        const auto definitions = duplicates.load_all(load);
        std::vector<uint16_t> keys = FirstPresetKeys(kind, uint16_t(duplicates.last())), freed_keys;

        shown.ShowOldDataPass(2);
        for (int number = std::max<int>(first_new, 1); number <= duplicates.last(); ++number) {
            shown.ShowOldDataCount(number);
            if (const OD_STAT stop = shown.CheckStatusAbort()) return stop;
            duplicates.look_for_original(number, number, [&](size_t a, size_t b) {
                return !(keep_own_keys && keys[a] && keys[b]) && alike(definitions[a], definitions[b]);
            });
            const uint16_t key = keys[size_t(number)];
            if (!duplicates.is_copy(number) || !key) continue;
            uint16_t& key_of_original = keys[duplicates.original_of(number)];
            if (key_of_original) {
                freed_keys.push_back(key);
            } else {
                key_of_original = key;
            }
        }

        shown.ShowOldDataPass(3);
        for (const uint16_t key : freed_keys) DeletePreset(kind, key);
        duplicates.remove([this](int16_t of_kind, uint16_t number) {
            share_texts ? void(DeleteDefinitionRecords(of_kind, number))
                        : DeleteLibraryElementDeep(of_kind, number);
        });
        counts.removed = duplicates.count();
        return OD_STAT_CONTINUE;
    }
};

// Answers how many new ones there were, and how many of them were like an old one.
template <class Load, class Alike>
StripDupLibItems::Counts strip_copies_of_old(int16_t kind, uint16_t first_new, Load load, Alike alike) {
    Duplicates duplicates(kind);
    if (!first_new || first_new > duplicates.last()) return {};
    const auto definitions = duplicates.load_all(load);
    for (int number = first_new; number <= duplicates.last(); ++number)
        duplicates.look_for_original(
            number, first_new, [&](size_t a, size_t b) { return alike(definitions[a], definitions[b]); });
    duplicates.remove(DeleteLibraryElementDeep);
    return {duplicates.last() - first_new + 1, duplicates.count()};
}

StripDupLibItems::Counts strip_fretted_instruments(uint16_t first_new) {
    Duplicates duplicates(kFrettedInstrumentTag);
    if (!first_new || first_new > duplicates.last()) return {};
    const auto instruments = duplicates.load_all([](int number) { return KCFretInst(uint16_t(number)); });
    for (int number = first_new; number <= duplicates.last(); ++number)
        duplicates.look_for_original(number, number,
                                     [&](size_t a, size_t b) { return instruments[a] == instruments[b]; });
    duplicates.remove(DeleteDefinitionRecords);
    return {duplicates.last() - first_new + 1, duplicates.count()};
}

void strip_chord_suffixes(uint16_t first_new, bool chords_follow) {
    Duplicates duplicates(kChordSuffixTag);
    if (!first_new || first_new > duplicates.last()) return;
    const auto characters =
        duplicates.load_all([](int number) { return LoadChordSuffixList(uint16_t(number)); });
    for (int number = first_new; number <= duplicates.last(); ++number)
        duplicates.look_for_original(number, number, [&](size_t a, size_t b) {
            return characters[a] == characters[b] && CHSUFFIX::IsEquivalent(uint16_t(a), uint16_t(b));
        });
    for (int number = duplicates.last(); number >= first_new; --number)
        KCFretGroup::AppendFretGroups(duplicates.original_of(number), uint16_t(number), chords_follow);
    duplicates.remove(DeleteDefinitionRecords);
}

}  // namespace

OD_STAT StripDupLibItems::StripDupTextExprs(uint16_t first_new, bool keep_own_keys) {
    const auto load = [](int number) {
        TextExpression expression;
        expression.LoadTextExpressionForDiffing(int16_t(number));
        return expression;
    };
    return CalledByKeys{
        kTextExpressionTag, kStrippingTextExpressions, first_new, keep_own_keys, share_texts, status,
        text_expressions}
        .strip(load, TextExpression::IsEquivalent);
}

OD_STAT StripDupLibItems::StripDupShapeExprs(uint16_t first_new, bool keep_own_keys) {
    const auto alike = [](const ShapeExpression& a, const ShapeExpression& b) {
        return a.has(kHasOwnShape) && b.has(kHasOwnShape) && ShapeExpression::IsEquivalent(a, b, true);
    };
    return CalledByKeys{
        kShapeExpressionTag, kStrippingShapeExpressions, first_new, keep_own_keys, share_texts, status,
        shape_expressions}
        .strip([](int number) { return ShapeExpression(int16_t(number)); }, alike);
}

OD_STAT StripDupLibItems::StripDupTextRepeats(uint16_t first_new, bool keep_own_keys) {
    const auto alike = [](int16_t a, int16_t b) {
        return TextRepeatDef::IsEquivalent(a, TextRepeatDef(a), b, TextRepeatDef(b));
    };
    return CalledByKeys{kTextRepeatDefinitionTag,
                        kStrippingTextRepeats,
                        first_new,
                        keep_own_keys,
                        share_texts,
                        status,
                        text_repeats}
        .strip([](int number) { return int16_t(number); }, alike);
}

OD_STAT StripDupLibItems::StripDupArtics(uint16_t first_new, bool keep_own_keys) {
    return CalledByKeys{
        kArticulationTag, kStrippingArticulations, first_new, keep_own_keys, share_texts, status,
        articulations}
        .strip([](int number) { return ARTICULATION(int16_t(number)); }, std::equal_to());
}

OD_STAT StripDupLibItems::StripDuplicateLibElements(bool keep_own_keys, bool of_texts, bool of_shapes,
                                                    bool of_articulations) {
    OD_STAT result = OD_STAT_CONTINUE;
    if (of_texts) result = StripDupTextExprs(1, keep_own_keys);
    if (of_shapes && !result) result = StripDupShapeExprs(1, keep_own_keys);
    if (of_articulations && !result) result = StripDupArtics(1, keep_own_keys);
    return result;
}

OD_STAT StripDupLibItems::StripDupShapes(uint16_t first_new) {
    const auto strip = [=] {
        return strip_copies_of_old(
            kShapeTag, first_new, [](int number) { return EGraphicsPath(int16_t(number)); }, std::equal_to());
    };
    Counts round = strip();
    shapes.examined += round.examined;
    // A shape whose arrowhead was a copy is like an old one only now.
    for (; round.removed; round = strip()) shapes.removed += round.removed;
    return OD_STAT_CONTINUE;
}

OD_STAT StripDupLibItems::StripDupSmartLineStyles(uint16_t first_new) {
    const Counts round = strip_copies_of_old(
        kLineStyleTag, first_new, [](int number) { return SSLINESTYLE(uint16_t(number)); },
        std::mem_fn(&SSLINESTYLE::DeepCompare));
    line_styles.examined += round.examined;
    line_styles.removed += round.removed;
    return OD_STAT_CONTINUE;
}

void StripDupLibItems::StripDupExecShapes(uint16_t first_new) {
    strip_copies_of_old(
        kExecShapeTag, first_new, [](int number) { return int16_t(number); }, EXECSHAPE::PlayAlike);
}

void StripDupLibItems::StripDupChordSuffixes(uint16_t first_suffix, uint16_t first_instrument,
                                             uint16_t capital_carrier, uint16_t lower_case_carrier,
                                             bool from_library) {
    const Counts round = strip_fretted_instruments(first_instrument);
    fretted_instruments = {round.examined, fretted_instruments.removed + round.removed};
    const auto unload = [=](uint16_t carrier, uint16_t group) {
        // A suffix that the document had before is no carrier, whatever the library lacked.
        if (!carrier || (from_library && carrier < first_suffix)) return;
        KCFretGroup::AppendFretGroups(group, carrier, !from_library);
        if (from_library) DeleteDefinitionRecords(kChordSuffixTag, carrier);
    };
    unload(lower_case_carrier, kMinorFretGroups);
    unload(capital_carrier, kMajorFretGroups);
    strip_chord_suffixes(first_suffix, !from_library);
}
