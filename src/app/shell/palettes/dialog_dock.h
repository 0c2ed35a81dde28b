#pragma once

#include <cstdint>
#include <functional>

#include "app/dialogs/dialog.h"
#include "app/shell/commands/commands.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/start_up.h"
#include "platform/windows/windows.h"

// A dialog that is docked to the main window like a palette. It stands from the program's start to its end,
// has a command that shows and hides it, also while music plays, and keeps its place and whether it is shown.
//
//     DialogDock gListDock({.dialog = 2000, .kind = 11, .toggle = command("InsL"), .shown_place = 354,
//                           .home = platform::Edge::bottom, .procedure = ListProc});
//
// The procedure makes what it needs at WM_INITDIALOG and lets it go at WM_DESTROY.
class DialogDock {
public:
    struct Plan {
        int16_t dialog;
        int16_t kind;  // of its window
        Command toggle;
        uint16_t shown_place;  // in the general settings
        platform::Edge home;
        DialogProcedure procedure;
        bool shown_at_first = false;
        // After it was shown, and before it is hidden; not when all palettes go with the last document.
        std::function<void(bool shown)> on_show = {};
    };
    explicit DialogDock(Plan plan);

    EDLG dialog() const { return dialog_; }  // null while the program doesn't run
    bool IsVisible() const;
    void Show(bool show);

    // False: a dock shows only when the settings say so, never at first.
    inline static bool greets = true;

private:
    void open();
    void close();

    static constexpr int16_t kNotRecorded = -1;

    const Plan plan_;
    EDLG dialog_;
    int16_t stored_shown_ = kNotRecorded;
    Commands command_;
    Preferences stored_;
    StartUpStep step_;
};
