#pragma once

#include <array>
#include <optional>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/popup_classes.h"
#include "app/settings/fretboards/instrument_popup.h"
#include "app/tools/chords/diagram_pane.h"
#include "engine/engraving/fretboards/fretboard_edits.h"
#include "engine/playback/midi/audition.h"
#include "engine/records/tools.h"
#include "engine/score/chords/fret_group.h"

// Edits the diagrams of a group, one for each root. They are stored on OK, as one undoable step, and the
// document then shows fretboards.
//
//     KCFretGroup group;
//     if (group.LoadFretGroup(chord, true, key)) KCFretEditDlg(group, chord.fretStyle).DoModal();
class KCFretEditDlg : public KCTamsorDialog {
public:
    // The style in which they are shown meanwhile.
    KCFretEditDlg(const KCFretGroup& group, uint16_t style);

private:
    // The active diagram, at the size that was chosen.
    class Editor : public DiagramPane {
    public:
        explicit Editor(KCFretEditDlg& dialog) : dialog_(dialog) {}

    private:
        void draw() override;
        bool press(FPOINT place) override;
        void drag(FPOINT place) override;
        void release() override;
        FretPlace hit(FPOINT place) const;
        void draw_hint_barre() const;

        KCFretEditDlg& dialog_;
        std::optional<FPOINT> barre_start_;  // while one is dragged
        FPOINT barre_end_;
    };
    struct Thumbnail {
        KCFretEditDlg* dialog;
        int board;
    };

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void OnOK() override;
    void OnCancel() override;

    void InitFretboardControls(int board);
    void SetMode(TMXTOOLID tool);
    void SetLock(int board, bool lock);
    void show_lock(int board);
    void show_size();
    void show_board(int board);  // after a change
    void show_all();
    void OnEditInstButton();
    void OnPlay();
    void remember() const;
    static intptr_t ThumbnailWndProc(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam,
                                     void* thumbnail);

    KCFretGroup group_;
    uint16_t style_;
    FRET_TOOL_MODE mode_ = kFretHand;
    bool is_large_;
    UPopupValueMenu styles_;
    KCFretInstPopupManager instruments_;
    Editor editor_{*this};
    std::array<Thumbnail, KCFretGroup::kBoards> thumbnails_;
    UOrvenaMidiPlayer player_;
};
