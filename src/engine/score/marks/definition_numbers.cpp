#include <span>
#include <vector>

#include "engine/records/tags.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/store/tables/others.h"

// Definitions get other numbers, and so does what names them.

namespace {

constexpr int16_t kArticulationTags[] = {kArticulationTag};
constexpr int16_t kTextRepeatTags[] = {kTextRepeatDefinitionTag, kTextRepeatEnclosureTag, kTextRepeatTextTag};

template <class NewNumber>
void renumber_articulations(NewNumber new_number) {
    int16_t index = 0;
    for (int32_t entry = 0; ArticAssign::SweepArticAssigns(entry, index);) {
        ArticAssign assignment(entry, index);
        assignment.articNum = uint16_t(new_number(int16_t(assignment.articNum)));
        assignment.SaveArticAssign(entry, index);
    }
}

template <class NewNumber>
void renumber_text_repeats(NewNumber new_number) {
    for (int16_t measure = 0, index = 0; TextRepeatAssign::Sweep(measure, index);) {
        TextRepeatAssign assignment(measure, index);
        assignment.defNum = new_number(assignment.defNum);
        if (assignment.GetRepeatAction() == kRepeatToText) assignment.target = new_number(assignment.target);
        assignment.SaveTextRepeatAssign(measure, index);
    }
}

void swap_records(std::span<const int16_t> tags, int16_t a, int16_t b) {
    for (const int16_t tag : tags) {
        std::vector<OTHERBLOCK> kept(size_t(CountOtherIncis(tag, uint16_t(a))));
        LoadOthersBlock(tag, uint16_t(a), 0, int16_t(kept.size()), kept.data());
        CopyOthers(tag, uint16_t(b), uint16_t(a));
        SaveAllOthers(tag, uint16_t(b), kept.data(), int(kept.size()));
    }
}
auto swapped(int16_t a, int16_t b) {
    return [=](int16_t number) { return number == a ? b : number == b ? a : number; };
}

// Answers the first number behind it that had no definition: up to there all are one lower now.
int16_t close_gap(std::span<const int16_t> tags, int16_t number) {
    int16_t next = int16_t(number + 1);
    for (const int16_t tag : tags) DeleteOthersMultiple(tag, uint16_t(number));
    for (; ExistOther(tags[0], uint16_t(next)); ++next)
        for (const int16_t tag : tags) MoveOthers(tag, uint16_t(next), uint16_t(next - 1));
    return next;
}
auto closed(int16_t gap, int16_t end) {
    return [=](int16_t number) { return number > gap && number < end ? int16_t(number - 1) : number; };
}

}  // namespace

void ARTICULATION::SwapArticulation(int16_t a, int16_t b) {
    if (a < 1 || b < 1 || a == b) return;
    swap_records(kArticulationTags, a, b);
    renumber_articulations(swapped(a, b));
}
void ARTICULATION::DeleteLibraryElementAndClose(int16_t number) {
    if (ExistArticulation(number))
        renumber_articulations(closed(number, close_gap(kArticulationTags, number)));
}

void TextRepeatDef::Swap(int16_t a, int16_t b) {
    if (a < 1 || b < 1 || a == b) return;
    swap_records(kTextRepeatTags, a, b);
    renumber_text_repeats(swapped(a, b));
}
void TextRepeatDef::DeleteLibraryElementAndClose(int16_t number) {
    if (Exist(number)) renumber_text_repeats(closed(number, close_gap(kTextRepeatTags, number)));
}
