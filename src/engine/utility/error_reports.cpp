#include "engine/utility/error_reports.h"

#include "engine/utility/asks.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/windows/alerts.h"

namespace {

constexpr int32_t kEngineErrorAlert = 32490;
constexpr int32_t kUnexpectedErrorAlert = 32489;

struct Message {
    int32_t error, text;
};

constexpr Message kEngineMessages[] = {
    {kSymbolsLost, text_id(32001, 1)},        {kBeamBreaksLost, text_id(32001, 2)},
    {kTemporaryStoreFailed, text_id(132, 5)}, {kClipOfOtherVersion, text_id(132, 10)},
    {kLessonNotRead, text_id(132, 9)},        {kTransportableNotRead, text_id(132, 7)},
    {kNotADocument, text_id(132, 16)},        {kNotEnoughMemory, text_id(132, 6)},
    {kFileDamaged, text_id(132, 15)},         {kRecordNotStored, text_id(132, 14)},
    {kFileKindUnknown, text_id(132, 13)},     {kFileTooNew, text_id(132, 4)},
    {kFileNotClosed, text_id(132, 17)},       {kFileNotWritten, text_id(132, 17)},
    {kFileEnded, text_id(132, 12)},           {kBetaFileNotRead, text_id(132, 18)},
    {kFileNotCreated, text_id(132, 17)},      {kFileNotRead, text_id(132, 11)},
    {kFileNotOpened, text_id(132, 11)},
};

constexpr Message kSystemMessages[] = {
    {kDiskFull, text_id(32000, 1)},         {kDiskWriteProtected, text_id(32000, 2)},
    {kTooManyFilesOpen, text_id(32000, 3)}, {kNoPermission, text_id(32000, 4)},
    {kFileLocked, text_id(32000, 4)},       {kFileNotFound, text_id(32000, 5)},
    {kBadName, text_id(32000, 6)},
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
    return message.empty() ? HardGetString(text_id(132, 3)) + std::to_string(error) : message;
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
        return TmxMessageBox(nullptr, kStopSign | kTellBox, text_id(304, 84), file->CopyFileName(),
                             ReasonOfFileError(error, *file));
    if (message_of(kEngineMessages, error).empty())
        return HardAlert(kUnexpectedErrorAlert, std::to_string(error));
    return HardAlert(kEngineErrorAlert, OrvenaErrNumToString(error));
}
