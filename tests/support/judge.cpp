#include "support/judge.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <set>
#include <sstream>
#include <string>

#include "app/editing/care/integrity.h"
#include "engine/files/document_reader.h"
#include "engine/files/document_saving.h"
#include "engine/store/document_store.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/files/file_object.h"
#include "platform/files/files.h"
#include "platform/windows/alerts.h"
#include "support/edit_checks.h"

namespace support {

namespace {

// Alerts that don't name the document speak of this machine: of its fonts, say.
bool opens(ORVENAFILE file) {
    const platform::AlertRecorder recorder;
    EFILE_TYPE kind;
    const ORVENA_ERROR error = ReadMusicFile(file, kind, false);
    if (error) std::cout << "opening failed: " << error << '\n';
    return !error && std::ranges::none_of(recorder.alerts, [&](const platform::Alert& alert) {
        const bool is_ours = alert.text.find(file.CopyFileName()) != std::string::npos;
        if (is_ours) std::cout << alert.text << '\n';
        return is_ours;
    });
}

// The lines that only one of the texts has.
void print_difference(std::istringstream before, std::istringstream after) {
    std::multiset<std::string> gone;
    for (std::string line; std::getline(before, line);) gone.insert(line);
    for (std::string line; std::getline(after, line);) {
        if (const auto same = gone.find(line); same != gone.end())
            gone.erase(same);
        else
            std::cout << "new after saving: " << line << '\n';
    }
    for (const std::string& line : gone) std::cout << "lost by saving: " << line << '\n';
}

}  // namespace

int judge_command(int argc, char** argv) {
    if (argc != 3) {
        std::cerr << "judge DOCUMENT\n";
        return EXIT_FAILURE;
    }
    const StUndoOff no_undo(UndoSettings::kSuspended);
    CurrOrvenaDocClass::CurrentOrvenaDocument = 1;
    if (!opens(ORVENAFILE(std::filesystem::absolute(argv[2])))) return EXIT_FAILURE;
    const std::string lost = lost_by_edits();
    std::cout << lost;

    const std::string before = records_of_all_parts();
    ORVENAFILE copy(platform::temporary_folder() / "judged.tqs");
    const bool is_saved = SaveMusicFile(copy) == 0 && opens(copy);
    copy.DeleteOrvenaFile();
    if (!is_saved) return EXIT_FAILURE;
    const std::string after = records_of_all_parts();
    if (after != before) print_difference(std::istringstream(before), std::istringstream(after));

    CLEANUP_STATS stats;
    PassStatus status;
    MendDocument(stats, status);
    if (stats.ProblemsFound())
        std::cout << "mended: " << stats.details_deleted << " details, " << stats.entries_deleted
                  << " entries, " << stats.links_repaired << " links, " << stats.frames_repaired
                  << " frames, " << stats.cells_repaired << " cells, " << stats.measures_repaired
                  << " measures, " << stats.expressions_deleted << " expressions, "
                  << stats.staff_lists_removed << " lists of staves, " << stats.clef_lists_repaired
                  << " lists of clefs\n";
    return lost.empty() && after == before && !stats.ProblemsFound() ? EXIT_SUCCESS : EXIT_FAILURE;
}

}  // namespace support
