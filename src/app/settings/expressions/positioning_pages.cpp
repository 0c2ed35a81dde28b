#include "app/settings/expressions/positioning_pages.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "app/dialogs/dialog.h"
#include "app/dialogs/display.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/notice.h"
#include "app/settings/expressions/position_examples.h"
#include "app/shell/life/preferences.h"
#include "engine/score/marks/expression_assignments.h"

namespace {

enum PositionItem : int16_t {
    kJustification = 9,
    kHorizontal = 11,
    kHorizontalOffset = 13,
    kVertical = 15,
    kEntryOffset = 16,
    kStaffOffset = 17,
};

template <class Align>
struct PositionOffset {
    int16_t item, label;
    int16_t Align::*member;
    bool (*counts)(int16_t reference);  // by the vertical code; none: always
};

// What the two pages differ in. The codes stand in the order of their popups' entries.
template <class Align>
struct PositionKind;

template <>
struct PositionKind<NoteExprAlign> {
    static constexpr int16_t kPage = 15004, kFirstExample = 21, kClearOfNotes = kOnUpperBaseline;
    static constexpr bool kStaysWhenDeclined = false;
    static constexpr int16_t kPoints[] = {kAtEntry,           kAtHeadsLeft,    kAtMainHeadLeft, kAtStem,
                                          kCentredOnMainHead, kCentredOnHeads, kAtHeadsRight};
    static constexpr int16_t kReferences[] = {kOnStaff,       kOnUpperBaseline,       kOnLowerBaseline,
                                              kOnHighestNote, kOnLowestNote,          kAboveEntry,
                                              kBelowEntry,    kAboveBaselineAndEntry, kBelowBaselineAndEntry};
    static constexpr PositionOffset<NoteExprAlign> kOffsets[] = {
        {kHorizontalOffset, 0, &NoteExprAlign::horzOffset, nullptr},
        {kEntryOffset, 19, &NoteExprAlign::entryOffset, [](int16_t r) { return r >= kOnHighestNote; }},
        {kStaffOffset, 18, &NoteExprAlign::vertOffset,
         [](int16_t r) { return r < kOnHighestNote || r >= kAboveBaselineAndEntry; }}};

    static NoteExprAlign of(const ExpressionDefinition& definition) { return definition.GetNoteExprAlign(); }
    static void store(ExpressionDefinition& definition, const NoteExprAlign& align) {
        definition.SetNoteExprAlign(align);
    }
    static bool is_used(int16_t number) {
        NoteExprAssign assignment;
        int32_t entry = 0;
        for (int16_t inci = 0; NoteExprAssign::Sweep(entry, inci);)
            if (assignment.LoadExprAssign(entry, inci) && assignment.exprID == number &&
                !assignment.has(kNoteExpressionIsText))
                return true;
        return false;
    }
};

template <>
struct PositionKind<MeasExprAlign> {
    static constexpr int16_t kPage = 15005, kFirstExample = 19, kClearOfNotes = kFromUpperBaseline;
    static constexpr bool kStaysWhenDeclined = true;
    static constexpr int16_t kPoints[] = {kAtTime,    kAtBarline,       kAtMetre,        kAtMeasure,
                                          kAtTimeToo, kBetweenBarlines, kCentredOnMusic, kAtMeasureEnd};
    static constexpr int16_t kReferences[] = {kFromStaff, kFromUpperBaseline, kFromStaffToo,
                                              kFromLowerBaseline};
    static constexpr PositionOffset<MeasExprAlign> kOffsets[] = {
        {kHorizontalOffset, 0, &MeasExprAlign::horzOffset, nullptr},
        {kStaffOffset, 18, &MeasExprAlign::vertOffset, nullptr}};

    static MeasExprAlign of(const ExpressionDefinition& definition) { return definition.GetMeasExprAlign(); }
    static void store(ExpressionDefinition& definition, const MeasExprAlign& align) {
        definition.SetMeasExprAlign(align);
    }
    static bool is_used(int16_t number) {
        for (int16_t measure = 0, inci = 0; MeasExprAssign::SweepMeasExprAssigns(measure, inci);)
            if (const MeasExprAssign assignment(measure, inci);
                assignment.exprID == number && assignment.has(kExpressionIsShape))
                return true;
        return false;
    }
};

bool warns_of_moved_expressions = true;
const Preferences kStoredExpressionWarning{Preference(774, warns_of_moved_expressions)};

class KCExpressionAlignmentWarning : public KCNoticeWithEnd {
public:
    KCExpressionAlignmentWarning() : KCNoticeWithEnd(15011, warns_of_moved_expressions) {}

private:
    void OnCancel() override { remember(), KCNoticeWithEnd::OnCancel(); }
};

// 0 and an entry that isn't there keep what there was.
template <size_t count>
void take_code(int16_t& code, const int16_t (&codes)[count], int32_t entry) {
    if (entry >= 1 && entry <= int32_t(count)) code = codes[entry - 1];
}
template <size_t count>
int32_t entry_of_code(const int16_t (&codes)[count], int16_t code) {
    return int32_t(std::ranges::find(codes, code) - codes) + 1;
}
constexpr int16_t kJustifications[] = {kExprLeft, kExprCentre, kExprRight};

}  // namespace

template <class Align>
ExpressionPositioningPage<Align>::ExpressionPositioningPage(ExpressionDefinition& definition, int16_t number)
    : KCTmxPropertyPage(PositionKind<Align>::kPage), definition_(definition), number_(number) {}

template <class Align>
bool ExpressionPositioningPage<Align>::OnInitDialog() {
    constexpr int16_t kExamples = PositionKind<Align>::kFirstExample;
    SetDialogUserItemProc(dialog(), at(kExamples), [this](platform::Canvas& canvas, const EHRECT& box) {
        Align shown = GetNewAlignment();
        shown.vertRef = PositionKind<Align>::kClearOfNotes;
        DrawPositionExample(canvas, box, shown);
    });
    SetDialogUserItemProc(dialog(), at(kExamples + 1), [this](platform::Canvas& canvas, const EHRECT& box) {
        Align shown;
        shown.vertRef = GetNewAlignment().vertRef;
        DrawPositionExample(canvas, box, shown);
    });
    InstallSettings();
    return true;
}

template <class Align>
void ExpressionPositioningPage<Align>::InstallSettings() {
    using Kind = PositionKind<Align>;
    const Align align = Kind::of(definition_);
    SetTamsorPopupByIndex(dialog(), at(kJustification), entry_of_code(kJustifications, align.justify));
    SetTamsorPopupByIndex(dialog(), at(kHorizontal), entry_of_code(Kind::kPoints, align.type));
    SetTamsorPopupByIndex(dialog(), at(kVertical), entry_of_code(Kind::kReferences, align.vertRef));
    for (const auto& offset : Kind::kOffsets) SetDlgItemUserShort(offset.item, align.*offset.member);
    SetExamples();
    installed_ = GetNewAlignment();
}

template <class Align>
Align ExpressionPositioningPage<Align>::GetNewAlignment() const {
    using Kind = PositionKind<Align>;
    Align align;
    take_code(align.justify, kJustifications, GetTamsorPopupIndex(dialog(), at(kJustification)));
    take_code(align.type, Kind::kPoints, GetTamsorPopupIndex(dialog(), at(kHorizontal)));
    take_code(align.vertRef, Kind::kReferences, GetTamsorPopupIndex(dialog(), at(kVertical)));
    for (const auto& offset : Kind::kOffsets) align.*offset.member = GetDlgItemUserShort(offset.item);
    return align;
}

// False when the person wants the expression to stay where it is.
template <class Align>
bool ExpressionPositioningPage<Align>::ExtractSettings() {
    using Kind = PositionKind<Align>;
    const Align now = GetNewAlignment();
    if (now == installed_) return true;
    if (!accepted_ && warns_of_moved_expressions && Kind::is_used(number_)) {
        accepted_ = KCExpressionAlignmentWarning().may_go_on(GetDialogWindow(dialog()));
        if (!accepted_) return false;
    }
    Align align = Kind::of(definition_);  // what no popup offers stays unless another entry was chosen
    const auto take_change = [&](int16_t Align::*member) {
        if (now.*member != installed_.*member) align.*member = now.*member;
    };
    take_change(&Align::type), take_change(&Align::justify), take_change(&Align::vertRef);
    for (const auto& offset : Kind::kOffsets) take_change(offset.member);
    Kind::store(definition_, align);
    installed_ = now;
    return true;
}

template <class Align>
bool ExpressionPositioningPage<Align>::OnKillActive() {
    return std::exchange(cancels_, false) || ExtractSettings() || !PositionKind<Align>::kStaysWhenDeclined;
}

template <class Align>
void ExpressionPositioningPage<Align>::SetExamples() {
    using Kind = PositionKind<Align>;
    const int16_t reference = GetNewAlignment().vertRef;
    for (const auto& offset : Kind::kOffsets)
        if (offset.counts)
            for (const int16_t item : {offset.item, offset.label})
                ShowHideDlgControl(item, offset.counts(reference));
    for (const int16_t example : {Kind::kFirstExample, int16_t(Kind::kFirstExample + 1)})
        UpdateDlgControl(example, true, false);
}

template <class Align>
intptr_t ExpressionPositioningPage<Align>::OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) {
    if (notify != kItemHit || item < kJustification || item > kStaffOffset) return 0;
    SetExamples();
    SetModified();
    return 1;
}

template class ExpressionPositioningPage<NoteExprAlign>;
template class ExpressionPositioningPage<MeasExprAlign>;
