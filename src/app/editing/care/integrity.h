#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/libraries/definitions/pass_status.h"

// The check of a whole document. FileIntegrityCheck (engine/files/asks.h) runs it with its dialogs.

// In the order of the report.
struct FixedFrameInfo {
    int16_t measure = 0, staff = 0, layer = 0;
    auto operator<=>(const FixedFrameInfo&) const = default;
};

// What a check has mended.
struct CLEANUP_STATS {
    std::string title;  // the file's name
    int32_t details_deleted = 0, entries_deleted = 0, links_repaired = 0, frames_repaired = 0,
            cells_repaired = 0;
    std::vector<FixedFrameInfo> touched_frames;
    int32_t measures_repaired = 0, expressions_deleted = 0, staff_lists_removed = 0, clef_lists_repaired = 0;

    bool ProblemsFound() const {
        return details_deleted || entries_deleted || expressions_deleted || is_grave();
    }
    bool MinorProblemsOnly() const { return ProblemsFound() && !is_grave(); }

private:
    bool is_grave() const {
        return links_repaired || frames_repaired || cells_repaired || measures_repaired ||
               staff_lists_removed || clef_lists_repaired;
    }
};

// All passes, within the caller's edit. What was mended before a stop stays so.
OD_STAT MendDocument(CLEANUP_STATS& stats, PassStatus& status);

// Gives each entry to one frame. The chains must have no loops.
OD_STAT CleanFrames(CLEANUP_STATS& stats, PassStatus& status);

void ShowIntegrityReport(const CLEANUP_STATS& stats);
