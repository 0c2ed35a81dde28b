#include "app/tools/ossias/ossia_dialogs.h"

#include <algorithm>
#include <array>

#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "app/settings/bracket_dialog.h"
#include "app/settings/choosers/paper_paint.h"
#include "app/settings/signatures/key_dialog.h"
#include "app/settings/signatures/metre_dialog.h"
#include "engine/engraving/signs/signs.h"
#include "engine/engraving/signs/staff_lines.h"
#include "engine/records/measure_data.h"
#include "engine/records/tags.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"

namespace {

class DesignerDialog : public KCTamsorDialog {
public:
    DesignerDialog(const OssiaRecords& ossia, const OssiaAnchor& anchor)
        : KCTamsorDialog(163), ossia(ossia), anchor(anchor) {}

    OssiaRecords ossia;
    OssiaAnchor anchor;

private:
    enum Item : int16_t {
        kInMeasure = 6,
        kMeasure = 7,
        kOnPage = 8,
        kPage = 9,
        kSourceStaff = 11,
        kSourceMeasure = 13,
        kBrackets = 15,
        kEditBrackets = 16,
        kKey = 17,
        kMetre = 18,
        kClef = 20,
        kFirstBarline = 23,
        kLastBarline = 29,
        kPercent = 41,
        kVert = 44,
        kHorz = 46,
        kRight = 48,
        kBeforeMusic = 50,
    };
    // By their radio buttons.
    static constexpr Barline kBarlines[] = {kNormalBarline, kDoubleBarline, kFinalBarline, kThickBarline,
                                            kDashedBarline, kNoBarline,     kTickBarline};
    struct ShownPart {
        int16_t item;
        OssiaMusicFlag hidden;
    };
    static constexpr ShownPart kShownParts[] = {{38, kOssiaHidesClef},        {32, kOssiaHidesRepeats},
                                                {36, kOssiaHidesKey},         {34, kOssiaHidesLeftBarline},
                                                {33, kOssiaHidesExpressions}, {35, kOssiaHidesLines},
                                                {37, kOssiaHidesMetre}};

    bool OnInitDialog() override {
        for (const Item item : {kInMeasure, kOnPage}) SetDlgItemRadioGroupNum(item, 1);
        CheckDlgButton(kInMeasure, anchor.in_measure);
        CheckDlgButton(kOnPage, !anchor.in_measure);
        for (const Item item : {kInMeasure, kMeasure})
            EnableDlgItem(item, anchor.can_change || anchor.in_measure);
        for (const Item item : {kOnPage, kPage}) EnableDlgItem(item, anchor.can_change || !anchor.in_measure);
        SetDlgItemMeasureNumber(kMeasure, anchor.measure, kSingleMeasureField);
        SetDlgItemSignedShort(kPage, anchor.page);

        SetDlgItemSignedShort(kSourceStaff, ossia.music.staff);
        SetDlgItemMeasureNumber(kSourceMeasure, ossia.music.measure, kSingleMeasureField);
        SetDlgItemSignedShort(kPercent, ossia.music.percent);
        for (const ShownPart& part : kShownParts)
            CheckDlgButton(part.item, !(ossia.music.flags & part.hidden));
        SetDlgItemUnsignedShort(kBrackets, ossia.header.brackets);
        const auto* barline = std::ranges::find(kBarlines, ossia.header.GetBarlineStyle());
        CheckRadioButton(kFirstBarline, kLastBarline,
                         barline == std::end(kBarlines) ? 0 : int16_t(kFirstBarline + (barline - kBarlines)));
        SetDlgItemUserLong(kVert, OVPU(ossia.bounds.vert));
        SetDlgItemUserLong(kHorz, OVPU(ossia.bounds.horz));
        SetDlgItemUserShort(kRight, ossia.bounds.right);
        SetDlgItemUserShort(kBeforeMusic, ossia.bounds.beforeMusic);
        SetDialogUserItemProc(dialog(), kClef, [this](platform::Canvas& canvas, const EHRECT& place) {
            draw_clef(canvas, place);
        });
        return SetDlgFocus(kSourceStaff), false;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        switch (item) {
            case kEditBrackets:
                return EditBrackets(), 1;
            case kKey:
                return KeySignatureDialog(GetDialogWindow(dialog()), ossia.header.key), 1;
            case kMetre: {
                TIMESIG metre = ossia.header.GetTimeSig();
                if (TimeSignatureDialog(GetDialogWindow(dialog()), 0, metre, nullptr, nullptr))
                    ossia.header.SetTimeSig(metre);
                return 1;
            }
        }
        return 0;
    }

    // A kind of barline that has no button stays until one is chosen.
    void OnOK() override {
        anchor.in_measure = IsRadioButtonChecked(kInMeasure);
        const OssiaMusic before = ossia.music;
        ossia.music.staff = GetDlgItemSignedShort(kSourceStaff);
        ossia.music.measure = GetDlgItemMeasureNumber(kSourceMeasure);
        // No dialog chooses a clef: it is that of the music.
        if (before.staff != ossia.music.staff || before.measure != ossia.music.measure)
            ossia.header.clef = GetCurrentClef(ossia.music.staff, ossia.music.measure, 0);
        ossia.music.percent = GetDlgItemSignedShort(kPercent);
        for (const ShownPart& part : kShownParts)
            set_bits(ossia.music.flags, part.hidden, !IsCheckboxChecked(part.item));
        ossia.header.brackets = GetDlgItemUnsignedShort(kBrackets);
        if (const int16_t chosen = WhichRadioIsChecked(kFirstBarline, kLastBarline))
            ossia.header.SetBarlineStyle(kBarlines[chosen - kFirstBarline]);
        ossia.bounds.vert = GetDlgItemUserLong(kVert).value;
        ossia.bounds.horz = GetDlgItemUserLong(kHorz).value;
        ossia.bounds.right = GetDlgItemUserShort(kRight);
        ossia.bounds.beforeMusic = GetDlgItemUserShort(kBeforeMusic);
        KCTamsorDialog::OnOK();
    }

    void EditBrackets() {
        std::array<BRACKSPEC, kMostBrackets> brackets{};
        uint16_t list = GetDlgItemUnsignedShort(kBrackets);
        if (!list || !LoadBracketList(list, brackets.data(), kMostBrackets)) list = 0, brackets = {};
        if (!BracketDialog(GetDialogWindow(dialog()), brackets)) return;
        list = SaveBracketList(list, brackets.data(), kMostBrackets);
        if (list) SetDlgItemUnsignedShort(kBrackets, list);
    }

    void draw_clef(platform::Canvas& canvas, const EHRECT& place) const {
        const PaperPaint paint(canvas, 83);
        const GrafGlobals at_origin;
        const ERECT box = GState::CurGState.EHRECTtoERECT(place);
        const OVPU top_line = (box.top + box.bottom) / 2 + 2 * kStaffSpace;
        DrawFiveLineStaff(top_line, box.left, box.right);
        const int16_t clef = std::clamp<int16_t>(ossia.header.clef, 0, kClefs - 1);
        drawclef(ClefChart[size_t(clef)], box.left + OVPU(24), top_line, 100, 0, kDrawSign);
    }
};

// The distances of a page's assignment, or of a measure's, which has no width.
template <class Assignment>
class AssignmentDialog : public KCTamsorDialog {
public:
    AssignmentDialog(int16_t id, const Assignment& assignment) : KCTamsorDialog(id), assignment(assignment) {}

    Assignment assignment;

private:
    enum Item : int16_t { kHorz = 7, kVert = 9, kWidth = 11 };

    bool OnInitDialog() override {
        SetDlgItemUserShort(kHorz, assignment.horz);
        SetDlgItemUserShort(kVert, assignment.vert);
        if constexpr (requires { assignment.width; }) SetDlgItemUserShort(kWidth, assignment.width);
        return true;
    }

    void OnOK() override {
        assignment.horz = GetDlgItemUserShort(kHorz);
        assignment.vert = GetDlgItemUserShort(kVert);
        if constexpr (requires { assignment.width; }) assignment.width = GetDlgItemUserShort(kWidth);
        KCTamsorDialog::OnOK();
    }
};

template <class Assignment>
bool edit_assignment(int16_t dialog_id, Assignment& assignment) {
    AssignmentDialog dialog(dialog_id, assignment);
    if (!dialog.DoModal()) return false;
    assignment = dialog.assignment;
    return true;
}

}  // namespace

bool OssiaRecords::Load(uint16_t ossia) {
    if (!LoadOther(kOssiaMusicTag, ossia, 0, &music)) return false;
    LoadOther(kOssiaHeaderTag, ossia, 0, &header);
    LoadOther(kOssiaBoundsTag, ossia, 0, &bounds);
    return true;
}

void OssiaRecords::Save(uint16_t ossia) const {
    SaveOther(kOssiaMusicTag, ossia, 0, &music);
    SaveOther(kOssiaHeaderTag, ossia, 0, &header);
    SaveOther(kOssiaBoundsTag, ossia, 0, &bounds);
}

bool OssiaMeasureDesignerDialog(OssiaRecords& ossia, OssiaAnchor& anchor) {
    DesignerDialog dialog(ossia, anchor);
    if (!dialog.DoModal()) return false;
    ossia = dialog.ossia, anchor = dialog.anchor;
    return true;
}

bool MeasOssiaAssignDialog(MeasOssiaAssign& assignment) { return edit_assignment(155, assignment); }
bool PageOssiaAssignDialog(PageOssiaAssign& assignment) { return edit_assignment(156, assignment); }
