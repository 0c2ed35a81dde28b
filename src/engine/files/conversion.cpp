#include "engine/files/conversion.h"

#include <utility>

#include "engine/files/asks.h"
#include "engine/files/conversion/steps.h"
#include "engine/files/version_text.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/message_box.h"
#include "engine/utility/scoped_value.h"
#include "engine/utility/texts/texts.h"
#include "platform/texts.h"
#include "texts/10015-questions-about-files.h"
#include "texts/136-old-documents.h"

namespace {

// Betas whose documents no other version reads. Bit 15 of a program version only marks a debug build.
constexpr uint32_t kFirstLoneBeta = 0x0C000223, kLastLoneBeta = 0x0C000226;
constexpr uint32_t kDebugBuild = 0x8000;

// Early versions of the sixth release damaged documents; the later ones didn't notice.
constexpr uint32_t kLastSoundVersion = 0x06000108;
constexpr uint32_t kLastOfCreators = 0x06000109;
constexpr uint32_t kFirstRepairedVersion = 0x06010000;

bool conversion_in_progress = false;
R6_WARNING check_old_files = kAskAboutOldFiles;

void check_integrity(ORVENAFILE& file, OrvenaFileHeader& header, uint32_t saved_by) {
    if (header.GetApplication(kLastSavedRecord) != kThisProgram) return;
    const uint32_t created_by = header.versions[kCreatedRecord].program_version;
    int result = 0;
    if (saved_by > kLastSoundVersion && saved_by < kFirstRepairedVersion) {
        result = FileIntegrityCheck(file, true, false, true, false);
    } else if (saved_by > kFirstRepairedVersion) {
        if (created_by > kLastOfCreators || header.flags & OrvenaFileHeader::kChecked) return;
        const R6_WARNING setting = GetShowR6WarningMessage();
        if ((setting == kAskAboutOldFiles ? AskWhetherToCheck(file) : setting) != kCheckOldFiles) return;
        result = FileIntegrityCheck(file, true, true, true, false);
    } else if (saved_by == kFirstRepairedVersion) {
        return;
    }
    constexpr int kReported = 3;
    if (!result || result == kReported) header.flags |= OrvenaFileHeader::kChecked;
}

}  // namespace

FileVersions::FileVersions(const OrvenaFileHeader* header) {
    if (!header) return;
    const EFILEVERSIONINFO& saved = header->versions[kLastSavedRecord];
    file = saved.file_version;
    compatibility = saved.compatibility;
    program = saved.program_version;
}

ORVENA_ERROR CheckFileVersions(const FileVersions& versions) {
    const uint32_t program = versions.program & ~kDebugBuild;
    if (program >= kFirstLoneBeta && program <= kLastLoneBeta) return kBetaFileNotRead;
    return versions.file > kCurrentFileVersion ? kFileTooNew : 0;
}

ORVENA_ERROR ConvertOldFile(ORVENAFILE& file, OrvenaFileHeader* header, int16_t platform, uint8_t skip_flags,
                            const std::string& info, bool show_progress) {
    const FileVersions versions(header);
    if (const ORVENA_ERROR error = CheckFileVersions(versions)) return error;
    const StUndoOff no_undo(UndoSettings::kSuspended);
    const StNoPainting unseen;
    const StValue in_progress(conversion_in_progress, true);
    if (versions.file < kCurrentFileVersion || versions.compatibility < kCurrentFileVersion) {
        const StFileProgress progress(file, show_progress && versions.file < kCurrentFileVersion, info);
        ResetGlobals();  // what acts find in the variables isn't another document's
        Conversion conversion{file, header, versions, platform, skip_flags};
        for (const ConversionStep& step : conversion_steps())
            if (step.gate.holds(versions)) RunConversionAct(step.act, conversion);
    }
    if (header) check_integrity(file, *header, versions.program);
    return 0;
}

bool GetFileConversionInProgress() { return conversion_in_progress; }

bool FileWasConverted(int16_t document) {
    const EFILE_TYPE kind = ORVENA_DOCUMENT(document).file.kind;
    if (kind == kOldestDocumentFile || kind == kOldTransportableFile) return true;
    const StCurrentDocument asked(document);
    OrvenaFileHeader header;
    header.GetOrvenaFileHeader();
    const uint32_t version = FileVersions(&header).file;
    return version && version < kCurrentFileVersion;  // 0: it never was a file
}

TEXT_ENCODING GetTextEncodingForOldFile(const OrvenaFileHeader* header, bool may_look_at_texts) {
    if (!header) return kMacEncoding;
    const int16_t created = header->GetPlatform(kCreatedRecord),
                  saved = header->GetPlatform(kLastSavedRecord);
    if (created == saved && saved == kMacPlatform) return kMacEncoding;
    if (created == saved && saved == kWindowsPlatform) return kWindowsEncoding;
    if (may_look_at_texts && created == kMacPlatform && saved == kWindowsPlatform)
        return PreflightEncodeText() == kTextsUnchanged ? kMacEncoding : kWindowsEncoding;
    if (may_look_at_texts && created == kWindowsPlatform && saved == kMacPlatform) return kMacEncoding;
    return TmxMessageBox(nullptr, kYesNoBox | kCautionSign, kAskWhetherFromMac) == kYesAnswer
               ? kMacEncoding
               : kWindowsEncoding;
}

R6_WARNING GetShowR6WarningMessage() { return check_old_files; }
void SetShowR6WarningMessage(R6_WARNING setting) { check_old_files = setting; }

// ---- the progress window

namespace {
int progress_objects = 0;
bool progress_shown = false;
}  // namespace

StFileProgress::StFileProgress(const ORVENAFILE& file, bool show, const std::string& info) {
    ++progress_objects;
    progress_shown = progress_shown || show;
    if (progress_shown)
        ShowFileProgress(platform::fill_text(HardGetString(kUpdatingDocument), {file.CopyFileName()}), info);
}

StFileProgress::~StFileProgress() {
    if (--progress_objects == 0 && std::exchange(progress_shown, false)) HideFileProgress();
}
