#include "app/tools/mirrors/mirror_parts_dialogs.h"

#include <algorithm>
#include <set>

#include "app/dialogs/dialog_class.h"
#include "app/tools/mirrors/frame_pane.h"
#include "engine/score/frames/mirror_choices.h"
#include "engine/utility/texts/texts.h"
#include "texts/10211-mirrors.h"

namespace {

constexpr int16_t kPreview = 4;

// ---- notes

class NotesPane : public FramePane {
public:
    // Entry and note of the frame.
    std::set<std::pair<int16_t, int16_t>> chosen;

private:
    void for_each_note(const std::function<void(int16_t entry, int16_t note)>& use) const {
        for (int16_t entry = 0; entry < music().CountEntries(); ++entry)
            for (int16_t note = 0; music().entry(entry)->is_note() && note < music().entry(entry)->numNotes;
                 ++note)
                use(entry, note);
    }

    void draw() override {
        FramePane::draw();
        for_each_note([this](int16_t entry, int16_t note) {
            draw_handle(handle_of(entry, note), chosen.contains({entry, note}));
        });
    }

    // Right of the notehead, so that it can still be seen.
    FPOINT handle_of(int16_t entry, int16_t note) const {
        const FPOINT head = place_of(entry, note);
        return {head.x + 32, head.y};
    }

    bool press(FPOINT place) override {
        for_each_note([&](int16_t entry, int16_t note) {
            const std::pair key(entry, note);
            if (is_at_handle(place, handle_of(entry, note)) && !chosen.erase(key)) chosen.insert(key);
        });
        Redraw();
        return true;
    }
};

class SelectiveDialog : public KCTamsorDialog {
public:
    SelectiveDialog(int16_t staff, int16_t measure, uint16_t frame, int16_t list)
        : KCTamsorDialog(18334), list(list), staff_(staff), measure_(measure), frame_(frame) {}

    int16_t list;

private:
    enum Item : int16_t { kPreviousList = 5, kNextList = 6, kListNumber = 8 };

    bool OnInitDialog() override {
        pane_.Init(dialog(), kPreview, FramePane::kPercent);
        pane_.Show(staff_, measure_, frame_);
        ShowList();
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (notify != kItemHit || (item != kPreviousList && item != kNextList)) return 0;
        Store();
        list = int16_t(std::max(list + (item == kNextList ? 1 : -1), 0));
        return ShowList(), 1;
    }

    void OnOK() override {
        Store();
        KCTamsorDialog::OnOK();
    }

    void ShowList() {
        SetDlgItemText(kListNumber, list ? std::to_string(list) : HardGetString(kNewMirrorList));
        EnableDlgItem(kPreviousList, list > 0);
        pane_.chosen.clear();
        for (const MirroredNote& note : LoadMirroredNotes(frame_, list)) {
            const int16_t entry = pane_.music().SearchTGF(note.entry);
            const int16_t index =
                entry < 0 ? int16_t(-1) : pane_.music().entry(entry)->FindNoteID(note.noteID);
            if (index >= 0) pane_.chosen.insert({entry, index});
        }
        pane_.Redraw();
    }

    void Store() {
        std::vector<MirroredNote> notes;
        for (const auto& [entry, note] : pane_.chosen) {
            const TENTRY& chosen = *pane_.music().entry(entry);
            notes.push_back({chosen.entnum, int16_t(chosen.notes[note].id())});
        }
        if (list || !notes.empty()) list = SaveMirroredNotes(frame_, list, notes);
    }

    const int16_t staff_, measure_;
    const uint16_t frame_;
    NotesPane pane_;
};

// ---- beams

class BeamsPane : public FramePane {
public:
    std::set<int16_t> starts;  // entries

private:
    static constexpr float kBelowStaff = EFLOAT(kTopLine - 200);

    void draw() override {
        FramePane::draw();
        for (int16_t entry = 0; entry < music().CountEntries(); ++entry)
            draw_handle({x_of(entry), kBelowStaff}, starts.contains(entry));
    }

    bool press(FPOINT place) override {
        for (int16_t entry = 0; entry < music().CountEntries(); ++entry)
            if (is_at_handle(place, {x_of(entry), kBelowStaff}) && !starts.erase(entry)) starts.insert(entry);
        Redraw();
        return true;
    }
};

class BeamsDialog : public KCTamsorDialog {
public:
    BeamsDialog(int16_t staff, int16_t measure, uint16_t frame)
        : KCTamsorDialog(8009), staff_(staff), measure_(measure), frame_(frame) {}

    bool any() const { return !pane_.starts.empty(); }

private:
    bool OnInitDialog() override {
        pane_.Init(dialog(), kPreview, FramePane::kPercent);
        pane_.Show(staff_, measure_, frame_);
        for (const ODU start : LoadBeamStarts(staff_, measure_, frame_))
            if (const int16_t entry = pane_.music().elldur_tgf(start, false); entry >= 0)
                pane_.starts.insert(entry);
        return true;
    }

    void OnOK() override {
        std::vector<ODU> starts;
        for (const int16_t entry : pane_.starts) starts.push_back(pane_.music().entry(entry)->elldur);
        SaveBeamStarts(staff_, measure_, frame_, starts);
        KCTamsorDialog::OnOK();
    }

    const int16_t staff_, measure_;
    const uint16_t frame_;
    BeamsPane pane_;
};

}  // namespace

bool SelectiveMirrorDialog(int16_t staff, int16_t measure, uint16_t frame, int16_t& list) {
    SelectiveDialog dialog(staff, measure, frame, list);
    if (!dialog.DoModal()) return false;
    list = dialog.list;
    return true;
}

bool MirrorBeamsDialog(int16_t staff, int16_t measure, uint16_t frame) {
    BeamsDialog dialog(staff, measure, frame);
    return dialog.DoModal() && dialog.any();
}
