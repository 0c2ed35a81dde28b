#include "app/settings/choosers/selection_list.h"

#include <algorithm>
#include <numeric>

#include "app/settings/choosers/asks.h"
#include "app/settings/choosers/selection_cells.h"
#include "engine/containers/list.h"
#include "engine/engraving/expressions/shape_expression.h"
#include "engine/graphics/fonts/interface_text.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/libraries/definitions/elements.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/marks/metatools.h"
#include "engine/store/tables/others.h"
#include "engine/utility/texts/texts.h"

namespace {

constexpr int kCharacterCodes = 256, kPresetArrowheads = 4;

std::vector<uint16_t> numbers_from(int first, int count) {
    std::vector<uint16_t> numbers(size_t(std::max(count, 0)));
    std::iota(numbers.begin(), numbers.end(), uint16_t(first));
    return numbers;
}

bool is_listed(const SelectionList& list, uint16_t number) {
    if (list.kind == kShapeExpressionTag) return ShapeExprDef(int16_t(number)).has(kHasOwnShape);
    if (list.kind == kShapeTag && (list.type == kArrowheadShape || list.type == kFretboardShape)) {
        SHAPEDEF shape;
        return shape.LoadShapeDef(int16_t(number)) && shape.shape_type == list.type;
    }
    return !list.with_fretboards_only || ExistOther(kFretGroupTag, number);
}

// No more cells than there are characters, in about the same proportions.
SelectionGrid::Size grid_of_characters(CellSize cell, double width, double height) {
    SelectionGrid::Size size{std::max(int(height / cell.height), 1), std::max(int(width / cell.width), 1)};
    if (size.rows * size.columns <= kCharacterCodes) return size;
    while (size.rows * size.columns > kCharacterCodes && size.rows > 1 && size.columns > 1)
        --size.rows, --size.columns;
    if (size.rows * size.columns < kCharacterCodes) ++size.columns;
    return size;
}

const ChordAssign& chord_of_list(const SelectionList& list) {
    return std::get<CreateEditFretboardCallbackData>(list.data).chord;
}

}  // namespace

void SelectionList::CreateCmperList() {
    if (kind == kSelectCharacter) return void(numbers = numbers_from(0, kCharacterCodes));
    if (kind == kSelectArrowhead) return void(numbers = numbers_from(0, kPresetArrowheads));
    if (kind == kSelectStemConnection) return void(numbers = numbers_from(0, CountStemConnections()));
    numbers.clear();
    if (kind == kFretGroupTag) {
        if (std::holds_alternative<CreateEditFretboardCallbackData>(data))
            numbers = numbers_from(1, KCFretGroup::CountIncidents(chord_of_list(*this)));
        return;
    }
    if (with_fretboards_only)
        for (const uint16_t group : {kMajorFretGroups, kMinorFretGroups})
            if (ExistOther(kFretGroupTag, group)) numbers.push_back(group);
    TMXLIST<uint16_t> stored;
    BuildOtherCmperList(kind, 1, CHSUFFIX::kHighestNumber, stored);
    for (const uint16_t number : stored)
        if (is_listed(*this, number)) numbers.push_back(number);
}

int SelectionList::CMPERToIndex(int number) const {
    const auto found = std::ranges::find(numbers, uint16_t(number));
    return found == numbers.end() ? -1 : int(found - numbers.begin());
}

uint16_t SelectionList::IndexToCMPER(int index) const {
    return index >= 0 && index < CountObjects() ? numbers[size_t(index)] : uint16_t(0xFFFF);
}

SelectionGrid::Size SelectionList::GridFor(double width, double height) const {
    const auto rows_of = [=](double row) { return std::max(int(height / row), 1); };
    switch (kind) {
        case kSelectCharacter: {
            const auto* font = std::get_if<ORVENAFONT>(&data);
            return grid_of_characters(CalcFontDimensions(font ? *font : ORVENAFONT()), width, height);
        }
        case kSelectStemConnection:
            return {rows_of(CalcStemConnectionsDimensions().height), 4};
        case kPercussionMapTag:
            return {rows_of(CalcCellTextHeight() + 2), 1};
        case kTextExpressionTag:
            return {rows_of(2 * CalcCellTextHeight()), 1};
        case kArticulationTag:
        case kChordSuffixTag:
            return {5, 4};
        case kFretGroupTag:
            return {3, 4};
        case kLineStyleTag:
            return {4, 1};
        default:
            return {5, 6};
    }
}

void SelectionList::Draw(platform::Canvas& canvas, int index, const platform::Rect& cell) const {
    DrawObjectInRect(canvas, IndexToCMPER(index), kind, cell, data);
}

bool SelectionList::CreateOrEdit(WindowRef parent, int16_t& number, bool create) const {
    if (kind == kTextExpressionTag) {
        auto* const* expression = std::get_if<CreateEditExprData*>(&data);
        return expression && CreateEditTextExpressionCallback(parent, &number, **expression, create);
    }
    if (!callback) return true;
    if (kind != kSelectStemConnection) return callback(parent, &number, type, data);
    return callback(parent, &number, type, create ? kCreateStemConnection : kEditStemConnection);
}

bool SelectionList::Duplicate(WindowRef parent, int16_t& number) const {
    if (kind == kSelectStemConnection)
        return callback && callback(parent, &number, type, kDuplicateStemConnection);
    if (kind == kFretGroupTag) {
        number = int16_t(KCFretGroup::Duplicate(chord_of_list(*this), int16_t(number - 1)) + 1);
        return number > 0;
    }
    const int16_t original = std::exchange(number, int16_t(0));
    return DuplicateLibraryElement(kind, original, number);
}

void SelectionList::Swap(WindowRef parent, int index, int step) const {
    if (kind == kSelectStemConnection) {
        auto number = int16_t(index);
        if (callback)
            callback(parent, &number, type, step < 0 ? kMoveStemConnectionEarlier : kMoveStemConnectionLater);
    } else if (kind == kFretGroupTag) {
        const ChordAssign& chord = chord_of_list(*this);
        KCFretGroup::SwapIncidents(chord, int16_t(index), int16_t(index + step));
        METACHORD::SwapFretIncis(chord.suffix, int16_t(index), int16_t(index + step));
    } else {
        SwapLibraryElements(kind, IndexToCMPER(index), IndexToCMPER(index + step));  // presets follow
    }
}
