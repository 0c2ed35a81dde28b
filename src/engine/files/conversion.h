#pragma once

#include <cstdint>
#include <string>

#include "engine/files/file_header.h"

// Documents of older versions are read as they lie on disk, then brought up to date in the store.

// The versions that say how a document is laid out; all 0 for one without a header.
struct FileVersions {
    FileVersions() = default;
    explicit FileVersions(const OrvenaFileHeader* header);

    uint32_t file = 0;
    uint32_t compatibility = 0;
    uint32_t program = 0;
};

// 0, or why no document of these versions can be opened: it is too new, or a beta version wrote it in a
// form of its own (kBetaFileNotRead).
ORVENA_ERROR CheckFileVersions(const FileVersions& versions);

// Bits of ConvertOldFile's `skip_flags`, for documents of the second release.
enum : uint8_t { kSkipDynamics = 1, kSkipNoteIDs = 2 };

// Brings the current document up to date after a file was read into it, and checks it if its version is known
// for faults. `platform` is that of the last saver, `info` the line that tells about it in the progress
// window. The header can be null.
ORVENA_ERROR ConvertOldFile(ORVENAFILE& file, OrvenaFileHeader* header, int16_t platform, uint8_t skip_flags,
                            const std::string& info, bool show_progress);
bool GetFileConversionInProgress();
// Whether an open document came from a file of an older form than today's.
bool FileWasConverted(int16_t document);

// What the texts of an old document are written in, by the platforms that created and saved it. When they
// disagree, the texts are looked at if they may be, or else the user is asked.
TEXT_ENCODING GetTextEncodingForOldFile(const OrvenaFileHeader* header, bool may_look_at_texts);

// Whether documents that an early sixth release may have damaged are checked. A setting of the program.
enum R6_WARNING : int16_t { kCheckOldFiles = 0, kLeaveOldFiles = 1, kAskAboutOldFiles = 2 };
R6_WARNING GetShowR6WarningMessage();
void SetShowR6WarningMessage(R6_WARNING setting);

// Shows the window that names the file being brought up to date, from the first of these objects that wants
// it to the end of the outermost one.
class StFileProgress {
public:
    StFileProgress(const ORVENAFILE& file, bool show, const std::string& info);
    ~StFileProgress();
    StFileProgress(const StFileProgress&) = delete;
    StFileProgress& operator=(const StFileProgress&) = delete;
};
