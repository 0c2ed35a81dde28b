#pragma once

#include <cstdint>
#include <functional>

// The program comes up stage by stage, and goes down in the opposite order. The main window stands all that
// time. Within a stage no order is promised.
enum class Stage : uint8_t {
    kSettings,   // the stored settings are read
    kFolders,    // the temporary folder is where the settings want it
    kEngine,     // what needs no window: tables, the clipboard, fonts, MIDI, plug-ins
    kMenus,      // the menu bar
    kTools,      // the tools' objects
    kPalettes,   // the floating windows
    kDocuments,  // at the end the documents go here, without a question
    kRunning,    // timers and whatever lets the outside in
};

// What a room does at the start and at the end, registered from its own file:
//
//     const StartUpStep kPalettes(Stage::kPalettes, make_palettes, destroy_palettes);
//
// Either may be empty. Tests start the program many times in one process, so `end` leaves all as `start`
// found it. A `start` that throws ends the start-up: only the steps before it are ended.
class StartUpStep {
public:
    StartUpStep(Stage stage, std::function<void()> start, std::function<void()> end = {});
};

// Makes the main window and runs all stages. No document is open yet.
void InitApp();
// Safe after a start that failed halfway.
void ExitApp();
