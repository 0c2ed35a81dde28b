#include "app/tools/mirrors/mirror_attributes_dialog.h"

#include "app/dialogs/dialog.h"
#include "app/dialogs/dialog_class.h"
#include "app/settings/transpose_dialog.h"
#include "app/tools/mirrors/mirror_parts_dialogs.h"
#include "engine/records/bits.h"
#include "engine/records/entry_flags.h"
#include "engine/score/frames/frame_records.h"

namespace {

constexpr uint32_t kAllEntryFlags = 0xFFFFFFFF;

enum Item : int16_t {
    kTranspose = 5,
    kLeavesOut = 6,
    kFirstMask = 9,
    kFixesStems = 20,
    kStemsUp = 21,
    kStemsDown = 22,
    kSelectsNotes = 23,
    kListNumber = 24,
    kEmptyIsRest = 25,
    kEmptyVoice2IsRest = 26,
    kEmptyHasNote = 27,
    kSubstitute = 28,
    kEmptyHasNone = 29,
    kRebeams = 30,
    kBeamsByMetre = 31,
    kBeamsByChart = 32,
    kEmptyIsHidden = 35,
};

// What the boxes from kFirstMask on leave out.
constexpr uint32_t kMasks[] = {
    kHasNoteAlterations,
    kHasArticulations | kValidEntry,
    kIgnoredEntry,
    kHasLyrics,
    kHasBeamExtensions,
    kHasBeamBreaks,
    kHasBeamAlterations,
    kHasCrossStaffNotes,
    kReverseDownStem | kReverseUpStem,
    kSplitStem | kDoubleStem,
    kHasChords,
};
constexpr int16_t kLastMask = kFirstMask + std::size(kMasks) - 1;

class AttributesDialog : public KCTamsorDialog {
public:
    AttributesDialog(const FRAMEATTS& attributes, const MirrorPlace& place)
        : KCTamsorDialog(8020), chosen(attributes), place_(place) {}

    FRAMEATTS chosen;

private:
    bool has(FrameAttribute flag) const { return (chosen.flags & flag) != 0; }
    void set(uint16_t flags, bool on) { set_bits(chosen.flags, flags, on); }

    bool OnInitDialog() override {
        SetDlgItemSignedShort(kSubstitute, chosen.substitutePitch);
        if (!chosen.entryMask) set(kMirrorMasksFlags, false);
        if (!has(kMirrorTransposes)) chosen.transposition = 0;
        if (!chosen.transposition) set(kMirrorTransposes | kMirrorChromatic, false);
        Refresh();
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit) return 0;
        if (item >= kFirstMask && item <= kLastMask) {
            set_bits(chosen.entryMask, kMasks[item - kFirstMask], !IsCheckboxChecked(int16_t(item)));
            return 1;
        }
        chosen.substitutePitch = GetDlgItemSignedShort(kSubstitute);
        switch (item) {
            case kTranspose:
                ChooseTransposition();
                break;
            case kLeavesOut:
                set(kMirrorMasksFlags, !has(kMirrorMasksFlags));
                chosen.entryMask = has(kMirrorMasksFlags) ? kAllEntryFlags : 0;
                break;
            case kFixesStems:
                set(kMirrorFixesStems | kMirrorStemsUp, !has(kMirrorFixesStems));
                break;
            case kStemsUp:
            case kStemsDown:
                set(kMirrorStemsUp, item == kStemsUp);
                break;
            case kSelectsNotes:
                ChooseNotes();
                break;
            case kEmptyIsRest:
            case kEmptyVoice2IsRest:
            case kEmptyIsHidden:
                set(kMirrorEmptyIsRest, item == kEmptyIsRest);
                set(kMirrorEmptyVoice2IsRest, item == kEmptyVoice2IsRest);
                break;
            case kEmptyHasNote:
            case kEmptyHasNone:
                set(kMirrorEmptyIsFixed, item == kEmptyHasNote);
                break;
            case kRebeams:
                set(kMirrorRebeams, !has(kMirrorRebeams));
                break;
            case kBeamsByMetre:
                set(kMirrorBeamChart, false);
                break;
            case kBeamsByChart:
                set(kMirrorBeamChart, MirrorBeamsDialog(place_.staff, place_.measure, place_.frame));
                break;
            default:
                return 0;
        }
        return Refresh(), 1;
    }

    void OnOK() override {
        chosen.substitutePitch = GetDlgItemSignedShort(kSubstitute);
        KCTamsorDialog::OnOK();
    }

    // Cancel takes a transposition away.
    void ChooseTransposition() {
        int16_t diatonic = chosen.transposition, chromatic = chosen.transposition;
        const WindowRef over = GetDialogWindow(dialog());
        const bool ok = chosen.transposition ? ForcedTransposeDialog(over, diatonic, chromatic, nullptr,
                                                                     !has(kMirrorChromatic))
                                             : TransposeDialog(over, diatonic = 0, chromatic = 0, nullptr);
        chosen.transposition = !ok ? int16_t(0) : diatonic ? diatonic : chromatic;
        set(kMirrorChromatic, ok && !diatonic);
    }

    void ChooseNotes() {
        if (has(kMirrorSelectsNotes)) return set(kMirrorSelectsNotes, false);
        SelectiveMirrorDialog(place_.staff, place_.measure, place_.frame, chosen.noteList);
        set(kMirrorSelectsNotes, chosen.noteList != 0);
        if (chosen.noteList) set(kMirrorEmptyIsFixed, false);
    }

    // What depends on a box that isn't ticked has no value.
    void Refresh() {
        if (!has(kMirrorSelectsNotes) || !chosen.noteList) {
            chosen.noteList = 0;
            set(kMirrorSelectsNotes | kMirrorEmptyIsRest | kMirrorEmptyVoice2IsRest | kMirrorEmptyIsFixed,
                false);
        }
        if (!has(kMirrorEmptyIsFixed)) chosen.substitutePitch = 0;
        if (!has(kMirrorFixesStems)) set(kMirrorStemsUp, false);
        if (!has(kMirrorRebeams)) set(kMirrorBeamChart, false);
        set(kMirrorTransposes, chosen.transposition != 0);

        CheckDlgButton(kTranspose, has(kMirrorTransposes));
        CheckDlgButton(kLeavesOut, has(kMirrorMasksFlags));
        for (int16_t item = kFirstMask; item <= kLastMask; ++item) {
            EnableDlgItem(item, has(kMirrorMasksFlags));
            CheckDlgButton(item, has(kMirrorMasksFlags) && !(chosen.entryMask & kMasks[item - kFirstMask]));
        }
        ShowChoice(kFixesStems, has(kMirrorFixesStems), {kStemsUp, kStemsDown},
                   has(kMirrorStemsUp) ? kStemsUp : kStemsDown);
        ShowChoice(kRebeams, has(kMirrorRebeams), {kBeamsByMetre, kBeamsByChart},
                   has(kMirrorBeamChart) ? kBeamsByChart : kBeamsByMetre);
        ShowChoice(kSelectsNotes, has(kMirrorSelectsNotes),
                   {kEmptyIsRest, kEmptyVoice2IsRest, kEmptyIsHidden},
                   has(kMirrorEmptyIsRest)         ? kEmptyIsRest
                   : has(kMirrorEmptyVoice2IsRest) ? kEmptyVoice2IsRest
                                                   : kEmptyIsHidden);
        ShowChoice(kSelectsNotes, has(kMirrorSelectsNotes), {kEmptyHasNote, kEmptyHasNone},
                   has(kMirrorEmptyIsFixed) ? kEmptyHasNote : kEmptyHasNone);
        EnableDlgItem(kSubstitute, has(kMirrorEmptyIsFixed));
        SetDlgItemText(kListNumber, chosen.noteList ? std::to_string(chosen.noteList) : "");
        SetDlgItemSignedShort(kSubstitute, chosen.substitutePitch);
        EnableDlgItem(kSelectsNotes, place_.frame != 0);
        EnableDlgItem(kRebeams, place_.frame != 0);
    }

    // A box, and the radio buttons that say how.
    void ShowChoice(Item box, bool on, std::initializer_list<Item> ways, Item way) {
        CheckDlgButton(box, on);
        for (const Item each : ways) {
            EnableDlgItem(each, on);
            CheckDlgButton(each, on && each == way);
        }
    }

    const MirrorPlace place_;
};

}  // namespace

bool MirrorAttsDlg(FRAMEATTS& attributes, const MirrorPlace& place) {
    AttributesDialog dialog(attributes, place);
    if (!dialog.DoModal()) return false;
    attributes = dialog.chosen;
    return true;
}
