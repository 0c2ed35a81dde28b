#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/records/file_kinds.h"
#include "engine/utility/errors.h"

class ORVENAFILE;
class OrvenaFileHeader;
enum R6_WARNING : int16_t;
enum TEXT_ENCODING : int16_t;

// What this room asks of those above it.

// ---- app/shell

// Nothing is painted in the documents' windows until as many calls of the second came.
void DisablePaint();
void EnablePaint();
// While this is alive no view draws a score that is half read or half built.
struct StNoPainting {
    StNoPainting() { DisablePaint(); }
    ~StNoPainting() { EnablePaint(); }
    StNoPainting(const StNoPainting&) = delete;
    StNoPainting& operator=(const StNoPainting&) = delete;
};

// ---- engine/playback

// The instrument of a layer, or of a staff's chords or expressions.
struct PlayedThrough {
    int16_t instrument = -1;
    bool plays = false, solo = false;
};
void SaveStaffPlayback(int16_t staff, const PlayedThrough (&entries)[6]);  // the layers come first

// ---- app/mixer

// A document without a style of lively playback gets the one that the settings ask for.
void StoreLivelyPlaybackStyle();

// ---- app/editing

// Checks the current document record by record and repairs it. Answers 0; 1 or 2 when it was
// stopped, by the user or for lack of space; 3 when it has reported problems.
int FileIntegrityCheck(const ORVENAFILE& file, bool show_progress, bool report_always, bool report_problems,
                       bool check_text_references);
// Brings the document's texts into the encoding that the program works with, if the user wants that. Answers
// the encoding that they have then.
TEXT_ENCODING ConvertFileFromForeignOS(int16_t platform, TEXT_ENCODING encoding, OrvenaFileHeader& header);
// What that would do to the texts of an old document.
enum PreflightResult : int { kNotLookedAt = 0, kTextsChange = 1, kTextsUnchanged = 2 };
PreflightResult PreflightEncodeText();

// What older documents need.
void DropLostTextReferences();  // of staves, groups, pages and measures, to texts that are gone or show
                                // nothing
void DropUnusedFonts();
void GiveFontsSizes();  // those without one get the usual size
// Removes those from these numbers on that are like another one; their uses go to that.
void MergeLikeExpressions(int16_t first_text, int16_t first_shape);
// Quarter notes in all measures of the tap-tempo staff.
void AddTapTempoNotes();
// Wherever it is used without bold, italics and the like, whatever its size.
void ScaleDocumentFont(int16_t font, int16_t numerator, int16_t denominator);

// ---- app/documents

// The window that names the file which is being brought up to date. Once hidden it stays until two seconds
// have passed, long enough to be read.
void ShowFileProgress(const std::string& message, const std::string& info);
void HideFileProgress();
// The same for a document in text form: the window also says which part of it is being read or written.
void OpenOXFStatusDialog(const std::string& message);
void ShowOXFStatus(const std::string& section);  // nothing happens unless it is open
void CloseOXFStatusDialog();
// Asks the user, who can make the answer a setting: kCheckOldFiles or kLeaveOldFiles.
R6_WARNING AskWhetherToCheck(const ORVENAFILE& file);
// The dialogs of resources/file_dialogs. False when cancelled.
bool TamsorFileOpenDlg(ORVENAFILE& file, int32_t dialog, const std::string& checkbox);
bool TamsorFileSaveDlg(ORVENAFILE& file, int32_t dialog, bool propose_name);

// ---- app/pictures

// The kind of picture that a file holds, by its first bytes and its type; kUnknownFile for none.
EFILE_TYPE IdentifyGraphicFile(const ORVENAFILE& file, std::string_view first_bytes);
// Whether a movie or sound file can be played here.
bool CanOpenMovie(const ORVENAFILE& file);

// ---- app/midi

// Reads a Standard MIDI File into the current document. Tells the user itself what goes wrong.
ORVENA_ERROR ReadMidiFile(ORVENAFILE& file);
