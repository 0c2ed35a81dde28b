#pragma once

// Documents for the tests of the running program.

#include <filesystem>
#include <functional>

#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "engine/files/document_saving.h"
#include "engine/score/measures/measure.h"
#include "engine/store/undo/edits.h"
#include "platform/event_loop.h"

inline Document& new_score() { return *Document::OpenDocument({}, kNewFromDefaults); }

// Adds a measure.
inline void change(Document& document) {
    document.front_window().Activate();
    StartTamsorEdit(0, false, kNoTool, nullptr, 0, "Add Measure");
    MSPEC(1).CreateMSPEC();
    EndTamsorEdit();
}

inline platform::FilePath write_score(const platform::FilePath& path) {
    std::filesystem::create_directories(path.parent_path());
    Document& document = new_score();
    ORVENAFILE file(path);
    SaveMusicFileCopy(file);
    document.Close();
    return path;
}

// Lets the program run until the condition holds; false when the time is over before.
inline bool happens(const std::function<bool()>& condition, int milliseconds = 30'000) {
    bool late = false;
    platform::Timer limit([&late] { late = true; }), look([] {});
    limit.once(milliseconds);
    look.repeat(10);
    platform::run_until([&] { return late || condition(); });
    return condition();
}
