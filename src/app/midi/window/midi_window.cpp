#include "app/midi/window/midi_window.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popups.h"
#include "app/midi/edits/edit_dialogs.h"
#include "app/midi/edits/note_dialog.h"
#include "app/midi/tool/midi_commands.h"
#include "app/midi/tool/picked_music.h"
#include "app/midi/tool/tool_state.h"
#include "app/midi/window/graph.h"
#include "app/midi/window/music_strip.h"
#include "app/midi/window/time_slices.h"
#include "app/mixer/transport/session.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "engine/playback/run/clicks.h"
#include "engine/records/staff_lists.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/score/performance/performance_data.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/store/undo/undo_info.h"
#include "engine/text/staff_names.h"
#include "engine/utility/scoped_value.h"
#include "engine/utility/texts/texts.h"
#include "platform/drawing/canvas.h"
#include "platform/event.h"
#include "platform/windows/view.h"
#include "texts/10010-waiting-for-a-click.h"

namespace {

using platform::Event;
using platform::EventKind;

class Pane : public platform::View {
public:
    Pane(std::function<void(platform::Canvas&)> paint, std::function<void(const Event&)> mouse)
        : paint_(std::move(paint)), mouse_(std::move(mouse)) {}

private:
    void paint(platform::Canvas& canvas, const platform::Rect&) override { paint_(canvas); }
    void mouse(const Event& event) override {
        if (mouse_) mouse_(event);
    }

    std::function<void(platform::Canvas&)> paint_;
    std::function<void(const Event&)> mouse_;
};

constexpr platform::Color kPaper{255, 255, 255}, kPicked{60, 120, 220, 60}, kLevel{150, 150, 150},
    kHandleColor{60, 120, 220}, kChosenColor{210, 40, 40, 150};

class MidiWindow : public KCTamsorDialog {
public:
    MidiWindow(int16_t staff, int16_t measure, bool one_measure)
        : KCTamsorDialog(9997), staff_(staff), measure_(measure), one_measure_(one_measure) {}

private:
    enum Item : int16_t {
        kVelocity = 2,
        kDurations = 3,
        kController = 4,
        kSounds = 5,
        kPressure = 6,
        kWheel = 7,
        kScale = 8,
        kGraph = 9,
        kTimes = 10,
        kStaffBefore = 11,
        kMeasureBefore = 12,
        kNextMeasure = 13,
        kNextStaff = 14,
        kLayer = 15,
        kMusic = 16,
        kStaffName = 18,
        kMeasureNumber = 20,
        kTempo = 21,
    };
    static constexpr struct {
        Item item;
        MidiView view;
        int16_t status;
    } kViewButtons[] = {{kVelocity, kKeyVelocityView, 0},
                        {kDurations, kNoteDurationsView, 0},
                        {kController, kContinuousDataView, MidiExprs::kController},
                        {kSounds, kContinuousDataView, MidiExprs::kProgram},
                        {kPressure, kContinuousDataView, MidiExprs::kPressure},
                        {kWheel, kContinuousDataView, MidiExprs::kPitchWheel},
                        {kTempo, kTempoView, 0}};

    // Of the program's MIDI menu.
    static constexpr Command kCommonCommands[] = {command("MIDs"), command("MIDt"), command("NtOf")};

    // ---- opening

    bool OnInitDialog() override {
        const auto add = [this](Item item, Pane*& pane, auto paint, auto mouse) {
            auto made = std::make_unique<Pane>(paint, mouse);
            pane = made.get();
            SetDlgItemView(dialog(), item, std::move(made), false);
        };
        add(
            kMusic, music_, [this](platform::Canvas& canvas) { PaintMusic(canvas); },
            [this](const Event& event) { PickNotes(event); });
        add(
            kGraph, graph_pane_, [this](platform::Canvas& canvas) { PaintGraph(canvas); },
            [this](const Event& event) { PickTime(event); });
        add(
            kScale, scale_, [this](platform::Canvas& canvas) { PaintScale(canvas); },
            [this](const Event& event) { DragScale(event); });
        add(
            kTimes, times_, [this](platform::Canvas& canvas) { LayOut(), PaintTimeAxis(canvas, strip_); },
            std::function<void(const Event&)>());
        SetTamsorPopupByIndex(dialog(), kLayer, GetCurrentLayer() + 1);
        if (gMidiTool.view == kTempoView) BringTempoIntoSight();
        GoToStaff(staff_);
        ShowOtherMusic();
        return true;
    }

    // The tap-tempo staff has nothing but tempos; behind it the view is the one from before.
    void GoToStaff(int16_t staff) {
        staff_ = staff;
        only_tempo_.reset();
        if (has_only_tempo()) only_tempo_.emplace(gMidiTool.view, kTempoView), BringTempoIntoSight();
    }
    bool has_only_tempo() const { return staff_ == kTapTempoStaff; }

    void GoToNeighbour(int16_t step) {
        const IULIST staves(list_);
        int16_t slot = staves.GetIUSlotFromInst(staff_, kStaffTrack);
        while ((slot = int16_t(slot + step)) > 0 && slot <= staves.count())
            if (const int16_t staff = staves.GetInstFromIUSlot(slot, kStaffTrack)) return GoToStaff(staff);
    }

    void ShowOtherMusic() {
        SetDlgItemText(kStaffName, GetStaffName(staff_, measure_, kStaffTrack));
        SetDlgItemMeasureNumber(kMeasureNumber, measure_, kNoMeasureField);
        slices_.Clear(), graph_.chosen.clear();
        laid_out_ = false;
        ShowView();
    }

    void ShowView() {
        for (const auto& button : kViewButtons)
            EnableDlgItem(button.item, button.view == kTempoView || !has_only_tempo());
        for (const auto& [item, view, status] : kViewButtons)
            if (view == gMidiTool.view && (view != kContinuousDataView || status == gMidiTool.status))
                CheckRadioButton(kVelocity, kTempo, item);
        Redraw();
    }

    void BringTempoIntoSight() const {
        constexpr int kAboveTempo = 63;
        TempoDef tempo;
        if (!tempo.LoadTempoDef(measure_, 0) || tempo.is_relative()) return;
        const TIMESIG metre(0, measure_);
        const int beats = scaled(metre.RTURatioToBPMValue(tempo.GetRatio(uSECS)), 1, 100);
        gMidiTool.tempo_top = std::min(beats + kAboveTempo, MidiGraph::kHighestTempoTop);
    }

    void Redraw() {
        for (Pane* pane : {music_, graph_pane_, scale_, times_}) pane->invalidate();
    }

    // ---- painting. The panes get their sizes only when the window is shown.

    void LayOut() {
        const std::pair size(music_->width(), music_->height());
        if (laid_out_ && size == size_) return;
        strip_.LayOut({staff_, measure_, one_measure_, size.first, size.second});
        laid_out_ = true, size_ = size;
    }

    void PaintMusic(platform::Canvas& canvas) {
        constexpr double kHandle = 4;
        LayOut();
        canvas.fill_rectangle(music_->bounds(), kPaper);
        strip_.Paint(canvas);
        if (!picks_notes()) return;
        for (const MusicStrip::Note& note : strip_.notes()) {
            const platform::Rect handle{note.head.x - kHandle, note.head.y - kHandle, note.head.x + kHandle,
                                        note.head.y + kHandle};
            if (graph_.chosen.contains({note.entry, note.id}))
                canvas.fill_rectangle(handle, kChosenColor);
            else
                canvas.stroke_rectangle(handle, {.color = kHandleColor});
        }
        if (band_) canvas.stroke_rectangle(*band_, {.color = kLevel});
    }

    void PaintGraph(platform::Canvas& canvas) {
        LayOut();
        canvas.fill_rectangle(graph_pane_->bounds(), kPaper);
        graph_.Paint(canvas, strip_, graph_pane_->height());
        for (const TimeSlices::Slice& slice : slices_.all())
            canvas.fill_rectangle({slice.left, 0, slice.right, graph_pane_->height()}, kPicked);
    }

    void PaintScale(platform::Canvas& canvas) {
        graph_.PaintScale(canvas, scale_->bounds());
        if (level_) canvas.line({0, *level_}, {scale_->width(), *level_}, {.color = kLevel});
    }

    // ---- picking

    bool picks_notes() const { return gMidiTool.action(MidiEditKind::kSetTo).edits_notes(); }

    void PickNotes(const Event& event) {
        if (!picks_notes()) return;
        if (event.kind == EventKind::mouse_down) {
            if (!event.shift()) graph_.chosen.clear();
            slices_.Clear();
            before_ = graph_.chosen, press_ = event.point;
        }
        if (!press_ || event.kind == EventKind::mouse_leave) return;
        constexpr double kReach = 5;
        const auto [left, right] = std::minmax(press_->x, event.point.x);
        const auto [top, bottom] = std::minmax(press_->y, event.point.y);
        band_ = platform::Rect{left, top, right, bottom};
        graph_.chosen = before_;
        for (const MusicStrip::Note& note : strip_.notes()) {
            const bool inside = note.head.x > left - kReach && note.head.x < right + kReach &&
                                note.head.y > top - kReach && note.head.y < bottom + kReach;
            const std::pair key(note.entry, note.id);
            if (inside && !graph_.chosen.insert(key).second) graph_.chosen.erase(key);
        }
        if (event.kind == EventKind::mouse_up) press_.reset(), band_.reset();
        Redraw();
        if (event.kind == EventKind::mouse_down && event.clicks == 2)
            press_.reset(), band_.reset(), EditNote();
    }

    // The first that is picked, which then is the only one.
    void EditNote() {
        for (const MusicStrip::Note& note : strip_.notes()) {
            if (!graph_.chosen.contains({note.entry, note.id})) continue;
            graph_.chosen = {{note.entry, note.id}};
            EditMidiNote(Picked()->region, note.entry, note.id, note.key);
            return Redraw();
        }
    }

    void PickTime(const Event& event) {
        level_ = event.kind == EventKind::mouse_leave ? std::nullopt : std::optional(event.point.y);
        scale_->invalidate();
        const double x = std::clamp(event.point.x, 0., graph_pane_->width());
        if (event.kind == EventKind::mouse_down) slices_.Begin(x, event.shift()), drags_slice_ = true;
        if (!drags_slice_) return;
        if (event.kind == EventKind::mouse_move) slices_.DragTo(x);
        if (event.kind == EventKind::mouse_up) slices_.DragTo(x), slices_.End(), drags_slice_ = false;
        ChooseNotesInSlices();
        Redraw();
    }

    // By where they are heard to start, in the view that shows that.
    void ChooseNotesInSlices() {
        graph_.chosen.clear();
        if (!picks_notes()) return;
        for (const MusicStrip::Note& note : strip_.notes()) {
            const ODU late(gMidiTool.view == kNoteDurationsView ? PERFDATA(note.entry, note.id).startOffset
                                                                : 0);
            if (slices_.hold(strip_.XOf(note.measure, note.start + late)))
                graph_.chosen.insert({note.entry, note.id});
        }
    }

    void DragScale(const Event& event) {
        if (event.kind == EventKind::mouse_down) dragged_from_ = event.point.y;
        if (event.kind == EventKind::mouse_up) dragged_from_.reset();
        if (event.kind != EventKind::mouse_move || !dragged_from_) return;
        const auto drag = [&](int& top, int lowest, int highest, int dots) {
            const int moved = int(event.point.y - *dragged_from_) / dots;
            top = std::clamp(top + moved, lowest, highest);
            *dragged_from_ += moved * dots;
        };
        if (gMidiTool.view == kNoteDurationsView)
            drag(gMidiTool.key_top, MidiGraph::kLowestKeyTop, MidiGraph::kHighestKeyTop, 2);
        if (gMidiTool.view == kTempoView)
            drag(gMidiTool.tempo_top, MidiGraph::kLowestTempoTop, MidiGraph::kHighestTempoTop, 1);
        Redraw();
    }

    // ---- what the tool's commands work on

    std::optional<PickedMusic> Picked() const {
        PickedMusic picked;
        MEASPOINT first, last;
        const auto widen = [&](MEASPOINT from, MEASPOINT to) {
            if (!first.measure || from < first) first = from;
            if (last < to) last = to;
        };
        const auto region = [this](MEASPOINT from, MEASPOINT to) {
            return MakeRegion(list_, staff_, from.measure, from.odu, staff_, to.measure, to.odu);
        };
        if (picks_notes()) {
            picked.selection.notes = graph_.chosen;
            for (const MusicStrip::Note& note : strip_.notes())
                if (graph_.chosen.contains({note.entry, note.id}))
                    widen({note.measure, note.start}, {note.measure, note.start});
        } else {
            for (const TimeSlices::Slice& slice : slices_.all()) {
                const MEASPOINT from = strip_.TimeAt(slice.left), to = strip_.TimeAt(slice.right);
                picked.selection.stretches.push_back(region(from, {to.measure, to.odu - 1}));
                widen(from, to);
            }
        }
        if (!first.measure) return {};
        picked.region = region(first, last);
        return picked;
    }

    // ---- commands

    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override {
        const auto is = [wParam](uint16_t key) { return wParam == intptr_t(key); };
        if (message == WM_KEYDOWN &&
            (is(platform::kDeleteKey) || is(platform::kBackspaceKey) || is(platform::kKeypadClearKey)))
            return DoCommand(kClearMidi), 1;
        if (message != MAC_SPECIFIC || wParam != MC_ADJUSTMENUS)
            return KCTamsorDialog::OnMSG(message, wParam, lParam);
        AdjustMenu(*reinterpret_cast<platform::Menu*>(lParam));
        return 1;
    }

    void AdjustMenu(platform::Menu& menu) const {
        const StPickedMusic picked(Picked());
        AdjustMIDIToolMenu(menu);
        DOCUNDOINFO step;
        const auto set = [&menu](Command code, bool enabled, bool checked = false) {
            if (platform::MenuItem* item = menu.find(code)) item->enabled = enabled, item->checked = checked;
        };
        for (const Command code : {command("cut "), command("copy"), command("past")}) set(code, false);
        set(command("undo"), step.GetCurrentUndoInfo(false) && IsMidiEditName(step.name_id));
        set(command("redo"), step.GetCurrentRedoInfo(false) && IsMidiEditName(step.name_id));
        set(command("sall"), true);
        set(kShowOnlyPicked, picks_notes(), gMidiTool.only_chosen_notes);
        set(kEditNote, !graph_.chosen.empty());
        set(kPlayStaff, !has_only_tempo());
        if (has_only_tempo())
            for (const auto& button : kViewButtons)
                if (button.view != kTempoView) set(button.view, false);
        for (const Command code : kCommonCommands)
            if (const CommandRule* rule = RuleOf(code))
                set(code, !rule->enabled || rule->enabled(), rule->checked && rule->checked());
    }

    // What the window shows; a click ends it.
    void Play() {
        LayOut();
        if (strip_.measures().empty()) return;
        PlaySession session(PlaySession::kClickEnds);
        const StStaffAlone staff(staff_);
        const StValue scrolling(ScrollingPlaybackOverride, false);
        session.play({.start = {measure_, 0},
                      .end = {int16_t(strip_.measures().back().cell.measure + 1), 0},
                      .staves = kTemporaryStaves},
                     kPlayingUntilClick);
    }

    void DoCommand(Command code) {
        if (PlaySession::current()) return;
        DOCUNDOINFO step;
        const MidiView view = gMidiTool.view;
        if (code == command("undo")) {
            if (step.GetCurrentUndoInfo(false) && IsMidiEditName(step.name_id)) TamsorUndo();
        } else if (code == command("redo")) {
            if (step.GetCurrentRedoInfo(false) && IsMidiEditName(step.name_id)) TamsorRedo();
        } else if (code == command("sall")) {
            slices_.SetTo({0, graph_pane_->width()});
            ChooseNotesInSlices();
        } else if (code == kShowOnlyPicked) {
            gMidiTool.only_chosen_notes = !gMidiTool.only_chosen_notes;
        } else if (code == kEditNote) {
            EditNote();
        } else if (code == kPlayStaff) {
            Play();
        } else if (std::ranges::count(kCommonCommands, code)) {
            DoMenuCommand(code);
        } else {
            const StPickedMusic picked(Picked());
            MIDICommand(code);
        }
        if (gMidiTool.view != view && gMidiTool.view == kTempoView) BringTempoIntoSight();
        ShowView();
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t lParam) override {
        if (is_menu_command(lParam)) return DoCommand(Command(item)), 1;
        if (notify != kItemHit) return 0;
        const auto* button = std::ranges::find(kViewButtons, item, [](const auto& b) { return int(b.item); });
        if (button != std::end(kViewButtons)) return ChooseView(button->view, button->status), 1;
        switch (item) {
            case kStaffBefore:
                GoToNeighbour(-1);
                break;
            case kNextStaff:
                GoToNeighbour(1);
                break;
            case kMeasureBefore:
                measure_ = std::max<int16_t>(int16_t(measure_ - 1), 1);
                break;
            case kNextMeasure:
                measure_ = std::min<int16_t>(int16_t(measure_ + 1), CountMeasures());
                break;
            case kLayer:
                SetCurrentLayer(int16_t(GetTamsorPopupIndex(dialog(), kLayer) - 1));
                break;
            default:
                return 0;
        }
        ShowOtherMusic();
        return 1;
    }

    void ChooseView(MidiView view, int16_t status) {
        int16_t kind = status;
        if (status != MidiExprs::kController || MIDIExpressionDialog(kind, gMidiTool.controller, true)) {
            gMidiTool.view = view;
            if (status) gMidiTool.status = status;
            if (view == kTempoView) BringTempoIntoSight();
        }
        slices_.Clear(), graph_.chosen.clear();
        ShowView();
    }

    int16_t staff_, measure_;
    const bool one_measure_;
    const uint16_t list_ = GetTmxView() == kStudioView ? uint16_t(kStudioStaves) : uint16_t(kScoreStaves);
    std::optional<StValue<MidiView>> only_tempo_;
    Pane *music_ = nullptr, *graph_pane_ = nullptr, *scale_ = nullptr, *times_ = nullptr;

    MusicStrip strip_;
    bool laid_out_ = false;
    std::pair<double, double> size_;
    MidiGraph graph_;
    TimeSlices slices_;

    bool drags_slice_ = false;
    std::optional<platform::Point> press_;  // of a band around notes
    std::optional<platform::Rect> band_;
    std::set<std::pair<int32_t, int16_t>> before_;
    std::optional<double> dragged_from_, level_;
};

// A person works on one layer at a time there.
struct StLayerAlone {
    StLayerAlone() { SetShowCurrentLayerOnly(true); }
    ~StLayerAlone() { SetCurrentLayer(layer), SetShowCurrentLayerOnly(alone); }
    StLayerAlone(const StLayerAlone&) = delete;
    StLayerAlone& operator=(const StLayerAlone&) = delete;

    const int16_t layer = GetCurrentLayer();
    const bool alone = GetShowCurrentLayerOnly();
};

}  // namespace

void midi_window(int16_t staff, int16_t measure, bool one_measure) {
    if (!staff || !MSPEC::Exist(measure)) return;
    const StLayerAlone layer;
    MidiWindow(staff, measure, one_measure).DoModal();
}
