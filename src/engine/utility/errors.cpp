#include "engine/utility/errors.h"

#include <cerrno>

int16_t system_error_number(const std::error_code& error) {
    if (!error) return 0;
    const struct {
        std::errc said;
        int16_t number;
    } numbers[] = {
        {std::errc::no_such_file_or_directory, kFileNotFound},
        {std::errc::not_a_directory, kFileNotFound},
        {std::errc::no_space_on_device, kDiskFull},
        {std::errc::permission_denied, kNoPermission},
        {std::errc::operation_not_permitted, kFileLocked},
        {std::errc::text_file_busy, kFileLocked},
        {std::errc::read_only_file_system, kDiskWriteProtected},
        {std::errc::too_many_files_open, kTooManyFilesOpen},
        {std::errc::too_many_files_open_in_system, kTooManyFilesOpen},
        {std::errc::file_exists, kFileExists},
        {std::errc::is_a_directory, kFileExists},
        {std::errc::filename_too_long, kBadName},
        {std::errc::file_too_large, kFileTooBig},
    };
    for (const auto& [said, number] : numbers)
        if (error == said) return number;
    return error == std::error_code(EDQUOT, std::system_category()) ? kDiskFull : kInputOutput;
}
