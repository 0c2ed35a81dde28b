#include "engine/utility/error_reports.h"

#include "engine/utility/asks.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/windows/alerts.h"
#include "texts/132-engine-errors.h"
#include "texts/304-messages.h"
#include "texts/32000-system-errors.h"
#include "texts/32001-old-files.h"

namespace {

constexpr int32_t kEngineErrorAlert = 32490;
constexpr int32_t kUnexpectedErrorAlert = 32489;

struct Message {
    int32_t error, text;
};

constexpr Message kEngineMessages[] = {
    {kSymbolsLost, kSpecialKeysNotRead},
    {kBeamBreaksLost, kBeamBreaksNotRead},
    {kTemporaryStoreFailed, kNoTemporaryFiles},
    {kClipOfOtherVersion, kCopiedByOtherVersion},
    {kLessonNotRead, kFileHoldsLesson},
    {kTransportableNotRead, kUnknownTextFile},
    {kNotADocument, kFileOfOtherKind},
    {kNotEnoughMemory, kMemoryIsShort},
    {kFileDamaged, kFileIsDamaged},
    {kRecordNotStored, kFileNotStorable},
    {kFileKindUnknown, kUnknownFileKind},
    {kFileTooNew, kSavedByNewerVersion},
    {kFileNotClosed, kFileCantBeWritten},
    {kFileNotWritten, kFileCantBeWritten},
    {kFileEnded, kFileEndsEarly},
    {kBetaFileNotRead, kSavedByEarlyVersion},
    {kFileNotCreated, kFileCantBeWritten},
    {kFileNotRead, kFileCantBeRead},
    {kFileNotOpened, kFileCantBeRead},
};

constexpr Message kSystemMessages[] = {
    {kDiskFull, kDiskIsFull},
    {kDiskWriteProtected, kDiskIsProtected},
    {kTooManyFilesOpen, kTooManyOpenFiles},
    {kNoPermission, kNotPermitted},
    {kFileLocked, kNotPermitted},
    {kFileNotFound, kFileIsGone},
    {kBadName, kNameTooLong},
    {kFileExists, kNameIsTaken},
};

template <size_t n>
std::string message_of(const Message (&messages)[n], int32_t error) {
    for (const Message& message : messages)
        if (message.error == error) return HardGetString(message.text);
    return {};
}

// What a file holds can be wrong though the system refused nothing, and the other way round.
bool is_about_contents(ORVENA_ERROR error) {
    return error <= kFileTooNew && error != kFileNotDeleted && error != kFileNotRenamed;
}

// A person knows no such file by its name.
bool is_temporary(const ORVENAFILE& file) {
    return file.GetFullPath().parent_path() == platform::temporary_folder();
}

}  // namespace

std::string OrvenaErrNumToString(ORVENA_ERROR error) {
    const std::string message = message_of(kEngineMessages, error);
    return message.empty() ? HardGetString(kUnexpectedError) + std::to_string(error) : message;
}

std::string ReasonOfFileError(ORVENA_ERROR error, const ORVENAFILE& file) {
    if (!is_about_contents(error))
        if (std::string said = message_of(kSystemMessages, file.system_error); !said.empty()) return said;
    return OrvenaErrNumToString(error);
}

int16_t HardAlert(int32_t alert, const std::string& first, const std::string& second,
                  const std::string& third, const std::string& fourth) {
    platform::Alert shown = platform::alert(alert, {first, second, third, fourth});
    shown.kind = platform::AlertKind::kStop;
    return static_cast<int16_t>(platform::show_alert(shown));
}

int16_t HardError(ORVENA_ERROR error, const ORVENAFILE* file) {
    if (error == kNoTemporaryFolder) DeathAlert(367, 14);
    if (file && is_temporary(*file)) return HardAlert(kEngineErrorAlert, ReasonOfFileError(error, *file));
    if (file && file->IsSpecified(true))
        return TmxMessageBox(nullptr, kStopSign | kTellBox, kProblemWithFile, file->CopyFileName(),
                             ReasonOfFileError(error, *file));
    if (message_of(kEngineMessages, error).empty())
        return HardAlert(kUnexpectedErrorAlert, std::to_string(error));
    return HardAlert(kEngineErrorAlert, OrvenaErrNumToString(error));
}
