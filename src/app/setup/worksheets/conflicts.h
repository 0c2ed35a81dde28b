#pragma once

// Notation that a worksheet to be answered in notes can't carry.

struct WorksheetsErrorReport {
    bool ignoredEntries = false;     // hidden notes in layer 1
    bool controlledEntries = false;  // a second voice in layer 4
    bool otherTuplets = false;       // than triplets, in layer 4
};

// True when the report names something.
bool WorksheetsFileHasErrors(WorksheetsErrorReport& report);

// Tells what stands in the way. `designated`: the document is marked as a worksheet.
void ShowWorksheetsConflicts(const WorksheetsErrorReport& report, bool designated, bool hides_continue);

// Tells how to keep clear of one kind of conflict; false when cancelled. No command of this edition asks.
enum WorksheetsConflict { kIgnoredEntries = 1, kControlledEntries, kOtherTuplets };
bool ShowWorksheetsConflictToAvoid(WorksheetsConflict conflict);
