#include "app/midi/track_map/map_dialog.h"

#include <algorithm>
#include <utility>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/table.h"
#include "app/dialogs/items/user_units.h"
#include "app/documents/file_dialogs.h"
#include "app/midi/midi_file.h"
#include "app/midi/track_map/slot_dialog.h"
#include "app/midi/track_map/split_dialogs.h"
#include "engine/score/pitch/common_transpositions.h"
#include "engine/transcription/midi_files/track_map_file.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/texts/texts.h"
#include "texts/29591-track-map.h"

namespace {

constexpr int kMapTexts = 29591, kTranspositionTexts = 29592;

// ---- Staff Spacing

class SlotSpacingDialog : public KCTamsorDialog {
public:
    SlotSpacingDialog() : KCTamsorDialog(375) {}
    OVPU start, step = -240;

private:
    enum Item : int16_t { kStart = 6, kStep = 7 };

    bool OnInitDialog() override {
        SetDlgItemUserLong(kStart, start);
        SetDlgItemUserLong(kStep, step);
        return true;
    }
    void OnOK() override {
        start = GetDlgItemUserLong(kStart), step = GetDlgItemUserLong(kStep);
        KCTamsorDialog::OnOK();
    }
};

// ---- What a track holds, channel by channel

class ChannelsDialog : public KCTamsorDialog {
public:
    explicit ChannelsDialog(const MidiTracks& tracks) : KCTamsorDialog(28173), tracks_(tracks) {}

private:
    enum Item : int16_t { kLook = 3, kTrack = 5, kGrid = 8 };
    static constexpr int kChannels = 16, kKinds = 4;

    struct Grid : UDlgTable {
        int InitialColumnCount() const override { return kChannels + 1; }
        void SetInitialTitles() override {
            constexpr int kLabelWidth = 130, kChannelWidth = 28;
            SetInitialColumn(0, HardGetString(kMapChannelColumn), kJustifyLeft, kLabelWidth);
            for (int channel = 1; channel <= kChannels; ++channel)
                SetInitialColumn(channel, std::to_string(channel), kJustifyCentre, kChannelWidth);
        }
        void SetInitialCells() override {
            AppendRow(kKinds);
            for (int kind = 0; kind < kKinds; ++kind)
                SetCellText({kind, 0}, HardGetString(text_id(kMapTexts, 14 + kind)));
        }
    };

    bool OnInitDialog() override {
        grid_.OnInitDialog(dialog(), kGrid);
        SetDlgItemSignedShort(kTrack, 1);
        return true;
    }
    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        if (item == kLook) look();
        return item == kLook;
    }

    // The row; -1 for what isn't shown.
    static int kind_of(const MidiFileEvent& event) {
        if (event.is_note()) return 0;
        if (!event.is_message()) return -1;
        constexpr uint8_t kShown[] = {kMidiController, kMidiProgram, kMidiPitchWheel};
        const auto kind = std::ranges::find(kShown, event.kind());
        return kind == std::end(kShown) ? -1 : int(kind - kShown) + 1;
    }

    void look() {
        const int track = GetDlgItemUnsignedShort(kTrack);
        bool found[kKinds][kChannels] = {};
        if (track < tracks_.count())
            tracks_.Sweep(uint8_t(track), kLastTick, [&](const MidiFileEvent& event) {
                if (const int kind = kind_of(event); kind >= 0) found[kind][event.channel()] = true;
            });
        for (int kind = 0; kind < kKinds; ++kind)
            for (int channel = 0; channel < kChannels; ++channel)
                grid_.SetCellText({kind, channel + 1}, found[kind][channel] ? "X" : "");
    }

    const MidiTracks& tracks_;
    Grid grid_;
};

// ---- The map

class TrackMapTable : public UDlgTable {
public:
    // A row for each staff, and an empty one for a new slot.
    void show(const TrackSlots& slots) {
        DeleteAllRows();
        slots_of_rows_.clear();
        for (size_t slot = 0; slot < slots.size(); ++slot)
            for (size_t staff = 0; staff < slots[slot].staves.size(); ++staff)
                add_row(slot, describe(slots[slot], slots[slot].staves[staff], staff == 0));
        add_row(slots.size(), {});
    }
    // -1: none is selected.
    int selected_slot() const {
        const int row = GetSelection();
        return row < 0 ? -1 : int(slots_of_rows_[size_t(row)]);
    }

private:
    enum Column { kSources, kSplit, kName, kTransposed, kClef, kSeparation, kColumns };
    using Cells = std::array<std::string, kColumns>;

    static Cells describe(const MIDI_TRKSLOT& slot, const INSTDEF& staff, bool is_first) {
        Cells cells;
        if (is_first) {
            for (const SourceTrack& source : slot.sources)
                cells[kSources] += (cells[kSources].empty() ? "" : " ") + NameOfSource(source);
            cells[kSplit] = HardGetString(text_id(kMapTexts, 2 + slot.splitType));
        }
        cells[kName] = staff.name;
        if (const int16_t usual = GetInstTransOffset(staff.transposition))
            cells[kTransposed] = HardGetString(text_id(kTranspositionTexts, usual));
        cells[kClef] = std::to_string(staff.clef);
        cells[kSeparation] = OVPUsToUserUnits(staff.separation.value);
        return cells;
    }
    void add_row(size_t slot, const Cells& cells) {
        const int row = AppendRow();
        for (int column = 0; column < kColumns; ++column) SetCellText({row, column}, cells[size_t(column)]);
        slots_of_rows_.push_back(slot);
    }

    int InitialColumnCount() const override { return kColumns; }
    bool ColumnIsHierarchical(int) const override { return false; }
    void SetInitialTitles() override {
        constexpr int kWidths[kColumns] = {90, 120, 180, 80, 50, 90};
        for (int column = 0; column < kColumns; ++column)
            SetInitialColumn(column, HardGetString(text_id(kMapTexts, 7 + column)), kJustifyLeft,
                             kWidths[column]);
    }

    std::vector<size_t> slots_of_rows_;
};

class TrackMapDialog : public KCTamsorDialog {
public:
    explicit TrackMapDialog(MidiFile& reader) : KCTamsorDialog(27917), reader_(reader) {}

private:
    enum Item : int16_t {
        kLoad = 3,
        kSave = 4,
        kSpacing = 7,
        kTracks = 8,
        kMap = 17,
        kEdit = 23,
        kByTrack = 24,
        kByChannel = 25,
        kChannels = 28,
    };

    bool OnInitDialog() override {
        SetDlgItemSignedShort(kTracks, reader_.tracks.count());
        table_.OnInitDialog(dialog(), kMap);
        table_.show(reader_.slots);
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        switch (item) {
            case kLoad:
                load();
                break;
            case kSave:
                save();
                break;
            case kSpacing:
                if (SlotSpacingDialog spacing; spacing.DoModal(window()))
                    SetDist_MTrkInfo(reader_.slots, spacing.start, spacing.step);
                break;
            case kMap:
                if (notify != kDoubleClicked) return false;
                [[fallthrough]];
            case kEdit:
                edit(table_.selected_slot());
                break;
            case kByTrack:
            case kByChannel:
                reader_.slots = AutoSetupTracks(reader_.tracks, item == kByChannel, true);
                reader_.SetDist_MTrkInfo();
                break;
            case kChannels:
                ChannelsDialog(reader_.tracks).DoModal(window());
                return true;
            default:
                return false;
        }
        table_.show(reader_.slots);
        return true;
    }

    void edit(int index) {
        if (index < 0) return;
        TrackSlots& slots = reader_.slots;
        const bool is_new = size_t(index) == slots.size();
        MIDI_TRKSLOT slot = is_new ? MIDI_TRKSLOT() : slots[size_t(index)];
        if (!EditTrackSlot(window(), slot, index + 1, reader_.tracks.count())) return;
        if (is_new) slots.emplace_back();
        const bool needs_room = is_new || slot.staves.size() != slots[size_t(index)].staves.size();
        slots[size_t(index)] = std::move(slot);
        if (needs_room) reader_.SetDist_MTrkInfo();
    }
    void load() {
        ORVENAFILE file;
        if (!TamsorFileOpenDlg(file, kOpenMapDialog)) return;
        TrackMapRead map = ReadTrackMap(file);
        if (map.error) return void(HardError(map.error, &file));
        reader_.slots = std::move(map.slots);
    }
    void save() {
        ORVENAFILE file;
        if (!TamsorFileSaveDlg(file, kSaveMapDialog, true)) return;
        if (const ORVENA_ERROR error = WriteTrackMap(file, reader_.slots)) HardError(error, &file);
    }

    static constexpr int32_t kSaveMapDialog = 29590, kOpenMapDialog = 29591;
    WindowRef window() const { return dialog().window(); }

    MidiFile& reader_;
    TrackMapTable table_;
};

}  // namespace

bool MTrkInfo_dialog(WindowRef parent, MidiFile& reader) {
    const TrackSlots before = reader.slots;
    const bool confirmed = TrackMapDialog(reader).DoModal(parent);
    if (!confirmed) reader.slots = before;
    return confirmed;
}
