#include "app/midi/option_dialogs.h"

#include "app/dialogs/dialog_class.h"
#include "app/settings/duration_palette.h"
#include "app/shell/commands/commands.h"
#include "engine/transcription/midi_files/options.h"
#include "engine/transcription/settings.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/windows/look.h"
#include "texts/304-messages.h"

namespace {

// A few notes as the music font has them for tempo marks.
struct RhythmExample {
    std::string_view notes;
    bool triplet = false;
    bool tied_in_middle = false;

    void operator()(platform::Canvas& canvas, const EHRECT& rect) const {
        constexpr double kSize = 26, kStep = 24, kLeft = 12, kHead = 8, kStem = 26;
        const platform::Color ink = platform::look().text;
        const double line = double(rect.bottom) - 12;
        canvas.set_smooth(true);
        for (size_t i = 0; i < notes.size(); ++i)
            canvas.text({platform::kMusicFamily, kSize},
                        std::u16string(1, char16_t(platform::kMusicPage + notes[i])),
                        {kLeft + kStep * double(i), line}, ink);
        if (triplet) {
            const double top = line - kStem - 4, middle = kLeft + kStep + kHead;
            for (const double side : {-1, 1}) {
                const double end = middle + side * (kStep + kHead);
                canvas.line({middle + side * 6, top}, {end, top}, {.color = ink});
                canvas.line({end, top}, {end, top + 4}, {.color = ink});
            }
            canvas.text({platform::kSerifFamily, 13, platform::kItalic}, u"3", {middle - 3.5, top + 4}, ink);
        }
        if (!tied_in_middle) return;
        const double from = kLeft + kStep + kHead / 2;
        const platform::Canvas::Scope scope(canvas);
        canvas.clip(platform::Rect{from, line + 4, from + kStep, line + 12});
        canvas.stroke_ellipse({from, line - 4, from + kStep, line + 9}, {.color = ink, .width = 1.4});
    }
};

class QuantizationDialog : public KCTamsorDialog {
public:
    QuantizationDialog() : KCTamsorDialog(177) {}

private:
    enum Item : int16_t {
        kPalette = 3,
        kResolution = 4,
        kTuplets = 6,
        kWithoutTuplet = 7,
        kWithTuplet = 8,
        kShowBeats = 9,
        kTiedSyncopation = 10,
        kWholeSyncopation = 11,
    };

    bool OnInitDialog() override {
        palette_.Init(dialog(), kPalette, {.field = kResolution});
        palette_.SetOdus(ODU(StandardQuantResolution));
        CheckDlgButton(kTuplets, FQ_Mode != kFloatingGrid);
        CheckDlgButton(kShowBeats, !softEBEATS);
        SetDialogUserItemProc(dialog(), kWithoutTuplet, RhythmExample{"xex"});
        SetDialogUserItemProc(dialog(), kWithTuplet, RhythmExample{.notes = "eee", .triplet = true});
        SetDialogUserItemProc(dialog(), kTiedSyncopation,
                              RhythmExample{.notes = "eeee", .tied_in_middle = true});
        SetDialogUserItemProc(dialog(), kWholeSyncopation, RhythmExample{"eqe"});
        show_examples();
        return true;
    }

    void show_examples() {
        const auto choose = [this](Item box, Item if_checked, Item if_not) {
            HideDlgControl(IsCheckboxChecked(box) ? if_not : if_checked);
            ShowDlgControl(IsCheckboxChecked(box) ? if_checked : if_not);
        };
        choose(kTuplets, kWithTuplet, kWithoutTuplet);
        choose(kShowBeats, kTiedSyncopation, kWholeSyncopation);
    }

    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        if (item == kResolution) palette_.OnEditFieldWM_COMMAND();
        if (item == kTuplets || item == kShowBeats) show_examples();
        return 0;
    }

    void OnOK() override {
        constexpr ODU kFinest = 4;
        const ODU resolution = palette_.GetOdus();
        if (resolution < kFinest || resolution > INT16_MAX) {
            TmxMessageBox(dialog().window(), kExclamationSign, kWrongSmallestNote);
            return SelectDlgText(dialog(), kResolution, 0, INT16_MAX);
        }
        StandardQuantResolution = int16_t(resolution);
        if (!FQ_USERS_TEMPER) FQ_TEMPER = int16_t(resolution / 2);
        FQ_Mode = IsCheckboxChecked(kTuplets) ? kFloatingGridWithTuplets : kFloatingGrid;
        softEBEATS = !IsCheckboxChecked(kShowBeats);
        KCTamsorDialog::OnOK();
    }

    UDurationPalette palette_;
};

class PastedMidiDialog : public KCTamsorDialog {
public:
    PastedMidiDialog() : KCTamsorDialog(8008) {}

private:
    enum Item : int16_t { kControllers = 3, kTempo = 4, kQuantization = 5 };

    bool OnInitDialog() override {
        CheckDlgButton(kControllers, CaptureMidiExprData);
        CheckDlgButton(kTempo, CaptureTempoChanges);
        return true;
    }
    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        if (item == kQuantization) QuantSettingsDialog(dialog().window());
        return item == kQuantization;
    }
    void OnOK() override {
        CaptureMidiExprData = IsCheckboxChecked(kControllers);
        CaptureTempoChanges = IsCheckboxChecked(kTempo);
        KCTamsorDialog::OnOK();
    }
};

const Commands kMidiOptionCommands{
    {.code = command("Quan"), .run = [] { QuantSettingsDialog(nullptr); }},
    {.code = command("iMIo"), .run = [] { TranscribeMidiToNewFileDlg(nullptr); }},
    {.code = command("eMIo"), .run = [] { MidiFileTypeDialog(nullptr); }},
};

}  // namespace

bool QuantSettingsDialog(WindowRef parent) { return QuantizationDialog().DoModal(parent); }
bool TranscribeMidiFromClipboardDlg(WindowRef parent) { return PastedMidiDialog().DoModal(parent); }
bool TranscribeMidiToNewFileDlg(WindowRef) { return CaptureTempoChanges = true; }
