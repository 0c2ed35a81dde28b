#include "engine/utility/files/file_object.h"

#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <utility>
#include <vector>

#include "engine/utility/files/copied_mode.h"
#include "engine/utility/files/file_names.h"
#include "engine/utility/files/file_types.h"

namespace fs = std::filesystem;

namespace {

constexpr uint32_t kTemporaryType = file_type("Tmp3");

// The file that holds a fork; an empty path when it can't have one.
FSSpec fork_path(const FSSpec& file, bool data_fork) {
    if (data_fork || file.empty()) return file;
    if (file.parent_path() != platform::temporary_folder()) return {};
    return file.string() + ".resources";
}

std::error_code copy_bytes(const platform::File& from, platform::File& to) {
    std::vector<char> block(256 * 1024);
    size_t delivered = 0;
    for (int64_t position = 0;; position += static_cast<int64_t>(delivered)) {
        if (auto error = from.read(position, block.data(), block.size(), delivered)) return error;
        if (delivered == 0) return {};
        if (auto error = to.write(position, block.data(), delivered)) return error;
    }
}

}  // namespace

// An open fork and the window of it that the buffer holds.
struct ORVENAFILE::Fork {
    platform::File file;
    bool exists = true;  // false: an empty fork that has no file
    std::vector<char> buffer = std::vector<char>(kBufferSize);
    int32_t start = 0;  // position of the buffer's first byte
    int32_t valid = 0;
    bool dirty = false;

    ~Fork() { write_out(); }

    std::error_code write_out() {
        if (!dirty) return {};
        const std::error_code error = file.write(start, buffer.data(), static_cast<size_t>(valid));
        dirty = static_cast<bool>(error);
        return error;
    }

    std::error_code read(int32_t position, void* to, int32_t count, int32_t& delivered) {
        delivered = 0;
        if (!exists) return {};
        size_t got = 0;
        const std::error_code error = file.read(position, to, static_cast<size_t>(count), got);
        delivered = static_cast<int32_t>(got);
        return error;
    }

    // Lets the window begin at a position, filled with the file's bytes there.
    std::error_code refill(int32_t position) {
        start = position;
        return read(position, buffer.data(), kBufferSize, valid);
    }

    // How many bytes the buffer holds from a position on.
    int32_t held(int32_t position) const {
        return position >= start && position < start + valid ? start + valid - position : 0;
    }

    // How many bytes the buffer can take at a position: right after the valid ones, or over them.
    int32_t room(int32_t position) const {
        return position >= start && position <= start + valid ? kBufferSize - (position - start) : 0;
    }
};

ORVENAFILE::OpenFork::OpenFork() = default;
ORVENAFILE::OpenFork::OpenFork(const OpenFork&) {}
ORVENAFILE::OpenFork::OpenFork(OpenFork&&) noexcept = default;
ORVENAFILE::OpenFork& ORVENAFILE::OpenFork::operator=(OpenFork other) noexcept {
    fork = std::move(other.fork);
    return *this;
}
ORVENAFILE::OpenFork::~OpenFork() = default;

ORVENA_ERROR ORVENAFILE::result(const std::error_code& said, ORVENA_ERROR failure) {
    system_error = system_error_number(said);
    return said ? failure : 0;
}

// --- the name ---

void ORVENAFILE::SetFSSpec(const FSSpec& path) {
    folder_ = path.parent_path();
    name_ = path.filename().string();
}

void ORVENAFILE::SetFSSpec(const FolderSpec& folder, std::string_view name) {
    folder_ = folder;
    SetFileName(name);
}

void ORVENAFILE::SetFileName(std::string_view name) { name_ = safe_file_name(name); }

bool ORVENAFILE::GetInitialFolder(FolderSpec& folder) const {
    folder = folder_;
    return !folder_.empty();
}

FSSpec ORVENAFILE::GetFullPath() const {
    return folder_.empty() || name_.empty() ? FSSpec() : folder_ / name_;
}

int16_t ORVENAFILE::GetFSSpec(FSSpec& path) const {
    path = GetFullPath();
    return IsSpecified(false) ? 0 : kFileNotFound;
}

bool ORVENAFILE::IsSpecified(bool name_is_enough) const {
    if (name_is_enough) return !name_.empty();
    std::error_code error;
    return fs::is_regular_file(GetFullPath(), error);
}

bool ORVENAFILE::OrvenaFileIsLocked() const {
    return OrvenaFileExists() && ::access(GetFullPath().c_str(), W_OK) != 0;
}

bool ORVENAFILE::CompareOrvenaFile(const ORVENAFILE& a, const ORVENAFILE& b) {
    const FSSpec path_a = a.GetFullPath(), path_b = b.GetFullPath();
    return !path_a.empty() && !path_b.empty() && platform::same_file(path_a, path_b);
}

// --- its bytes ---

ORVENA_ERROR ORVENAFILE::OpenOrvenaFile(EFILE_MODE mode) {
    const ORVENA_ERROR failure = OpenOrvenaFileFork(mode, true);
    const FSSpec resources = fork_path(GetFullPath(), false);
    std::error_code ignored;
    if (!failure && mode != EFILE_READ && !resources.empty()) fs::remove(resources, ignored);
    return failure;
}

ORVENA_ERROR ORVENAFILE::OpenOrvenaFileFork(EFILE_MODE mode, bool data_fork) {
    if (IsOpen()) CloseOrvenaFile();
    const FSSpec file = GetFullPath(), path = fork_path(file, data_fork);
    auto fork = std::make_unique<Fork>();
    std::error_code said;
    if (file.empty() || (!data_fork && mode == EFILE_READ && !OrvenaFileExists())) {
        said = std::make_error_code(std::errc::no_such_file_or_directory);
    } else if (path.empty() && mode != EFILE_READ) {
        said = std::make_error_code(std::errc::permission_denied);
    } else if (!data_fork && mode == EFILE_READ && !fs::exists(path, said)) {
        fork->exists = false;
        said.clear();
    } else {
        said = fork->file.open(path,
                               mode == EFILE_READ ? platform::OpenMode::kRead : platform::OpenMode::kRewrite);
    }
    int64_t length = 0;
    if (!said && fork->exists) said = fork->file.length(length);
    if (!said && length > INT32_MAX) said = std::make_error_code(std::errc::file_too_large);
    if (said) return result(said, kFileNotOpened);
    open_.fork = std::move(fork);
    position_ = 0;
    length_ = static_cast<int32_t>(length);
    mode_ = mode;
    return result({}, 0);
}

ORVENA_ERROR ORVENAFILE::CloseOrvenaFile() {
    if (!IsOpen()) return 0;
    const std::unique_ptr<Fork> fork = std::move(open_.fork);
    std::error_code said = fork->write_out();
    fork->dirty = false;
    if (const std::error_code closing = fork->file.close(); !said) said = closing;
    position_ = length_ = 0;
    return result(said, kFileNotClosed);
}

ORVENA_ERROR ORVENAFILE::ReadOrvenaFileBuf(void* to, int32_t count, int32_t* delivered) {
    if (delivered) *delivered = 0;
    if (count == 0) return 0;
    if (!IsOpen() || count < 0) return kFileNotRead;
    Fork& fork = *open_.fork;
    char* out = static_cast<char*>(to);
    int32_t left = count;
    const auto take = [&] {
        const int32_t n = std::min(left, fork.held(position_));
        std::memcpy(out, fork.buffer.data() + (n ? position_ - fork.start : 0), static_cast<size_t>(n));
        out += n, position_ += n, left -= n;
    };
    take();
    std::error_code said;
    if (left > 0 && !(said = fork.write_out())) {
        if (left < kBufferSize) {
            said = fork.refill(position_);
            take();
        } else {
            int32_t got = 0;
            said = fork.read(position_, out, left, got);
            position_ += got, left -= got;
        }
    }
    if (delivered) *delivered = count - left;
    if (said) return result(said, kFileNotRead);
    system_error = left > 0 ? kEndOfFile : 0;
    return left > 0 ? kFileEnded : 0;
}

ORVENA_ERROR ORVENAFILE::WriteOrvenaFileBuf(const void* from, int32_t count) {
    if (!IsOpen() || mode_ == EFILE_READ || count < 0 || count > INT32_MAX - position_)
        return error = kFileNotWritten;
    if (count == 0) return 0;
    Fork& fork = *open_.fork;
    const char* in = static_cast<const char*>(from);
    int32_t left = count;
    const auto put = [&] {
        const int32_t n = std::min(left, fork.room(position_));
        if (n == 0) return;
        std::memcpy(fork.buffer.data() + (position_ - fork.start), in, static_cast<size_t>(n));
        fork.dirty = true;
        in += n, position_ += n, left -= n;
        fork.valid = std::max(fork.valid, position_ - fork.start);
    };
    put();
    std::error_code said;
    if (left > 0 && !(said = fork.write_out())) {
        fork.start = position_;  // whatever the buffer held is in the file now
        fork.valid = 0;
        if (left < kBufferSize) {
            put();
        } else if (!(said = fork.file.write(position_, in, static_cast<size_t>(left)))) {
            fork.start = position_ += left;
            left = 0;
        }
    }
    length_ = std::max(length_, position_);
    if (said) error = kFileNotWritten;
    return result(said, kFileNotWritten);
}

int32_t ORVENAFILE::GetOrvenaFilePos() {
    error = 0;
    system_error = 0;
    return position_;
}

ORVENA_ERROR ORVENAFILE::GetOrvenaFilePos(int32_t& position) {
    position = GetOrvenaFilePos();
    return 0;
}

ORVENA_ERROR ORVENAFILE::SetOrvenaFilePos(int32_t position) {
    const bool inside = position <= length_ || (IsOpen() && mode_ != EFILE_READ);
    if (position < 0 || !inside) return error = kPositionBeyondEnd;
    position_ = position;
    return error = 0;
}

ORVENA_ERROR ORVENAFILE::GetOrvenaFileLen(int32_t& length) const {
    length = length_;
    return 0;
}

ORVENA_ERROR ORVENAFILE::SetOrvenaFileLen(int32_t length) {
    if (!IsOpen() || length < 0 || mode_ == EFILE_READ) return kFileEnded;
    Fork& fork = *open_.fork;
    std::error_code said = fork.write_out();
    if (!said) said = fork.file.set_length(length);
    if (said) return result(said, kFileEnded);
    fork.valid = std::clamp(length - fork.start, 0, fork.valid);
    length_ = length;
    return result({}, 0);
}

// --- the file as a whole ---

ORVENA_ERROR ORVENAFILE::CreateOrvenaFile() {
    platform::File created;
    return result(created.open(GetFullPath(), platform::OpenMode::kCreate), kFileNotCreated);
}

ORVENA_ERROR ORVENAFILE::DeleteOrvenaFile() {
    const FSSpec path = GetFullPath(), resources = fork_path(path, false);
    std::error_code said, ignored;
    if (path.empty() || !fs::remove(path, said)) {
        if (!said) said = std::make_error_code(std::errc::no_such_file_or_directory);
    } else if (!resources.empty()) {
        fs::remove(resources, ignored);
    }
    return result(said, kFileNotDeleted);
}

ORVENA_ERROR ORVENAFILE::RenameOrvenaFile(ORVENAFILE& file, const ORVENAFILE& renamed) {
    const FSSpec from = file.GetFullPath(), to = file.folder_ / renamed.name_;
    std::error_code said;
    if (from.empty() || renamed.name_.empty()) {
        said = std::make_error_code(std::errc::no_such_file_or_directory);
    } else if (fs::exists(fs::symlink_status(to, said)) && !platform::same_file(from, to)) {
        said = std::make_error_code(std::errc::file_exists);
    } else {
        fs::rename(from, to, said);
    }
    if (!said) file.name_ = renamed.name_;
    return file.result(said, kFileNotRenamed);
}

ORVENA_ERROR ORVENAFILE::CopyOrvenaFileFork(ORVENAFILE& source, ORVENAFILE& target, bool data_fork) {
    const FSSpec from = fork_path(source.GetFullPath(), data_fork),
                 to = fork_path(target.GetFullPath(), data_fork);
    const auto answer = [&](const std::error_code& said, ORVENA_ERROR failure) {
        target.system_error = system_error_number(said);
        return source.result(said, failure);
    };
    platform::File reading, writing;
    if (auto said = reading.open(from, platform::OpenMode::kRead)) return answer(said, kFileNotOpened);
    platform::Replacement next;
    if (auto said = next.begin(to)) return answer(said, kFileNotOpened);
    if (auto said = writing.open(next.path(), platform::OpenMode::kRewrite))
        return answer(said, kFileNotOpened);
    CopyFileMode(from, next.path());
    if (auto said = copy_bytes(reading, writing)) return answer(said, kFileNotWritten);
    if (auto said = writing.close()) return answer(said, kFileNotClosed);
    return answer(next.commit(), kFileNotWritten);
}

ORVENA_ERROR ORVENAFILE::CopyOrvenaFile(ORVENAFILE& source, ORVENAFILE& target, COPY_EFILE_MODE mode,
                                        bool skip_same, bool copy_kind) {
    if (skip_same && CompareOrvenaFile(source, target)) return 0;
    if (copy_kind) target.kind = source.kind;
    if (mode != COPY_RESOURCE_FORK)
        if (const ORVENA_ERROR failure = CopyOrvenaFileFork(source, target, true)) return failure;
    if (mode == COPY_DATA_FORK) return 0;
    const FSSpec from = fork_path(source.GetFullPath(), false), to = fork_path(target.GetFullPath(), false);
    std::error_code ignored;
    if (to.empty() && mode == COPY_BOTH_FORKS)
        return 0;                                      // outside the temporary folder there is but one fork
    if (from.empty() || !fs::exists(from, ignored)) {  // an empty fork has no file
        if (!to.empty()) fs::remove(to, ignored);
        return 0;
    }
    return CopyOrvenaFileFork(source, target, false);
}

ORVENA_ERROR ORVENAFILE::ReplaceOrvenaFile(const std::function<ORVENA_ERROR(ORVENAFILE& next)>& write,
                                           const platform::Replacement::Check& check) {
    CloseOrvenaFile();
    platform::Replacement replacement;
    if (const std::error_code said = replacement.begin(GetFullPath()))
        return error = result(said, kFileNotWritten);
    ORVENAFILE next(replacement.path());
    next.kind = kind;
    error = next.OpenOrvenaFile(EFILE_WRITE);
    try {
        if (!error) error = write(next);
    } catch (const std::bad_alloc&) {
        error = kNotEnoughMemory;
    }
    if (!error) error = next.CloseOrvenaFile();
    if (!error) return error = result(replacement.commit(check), kFileNotWritten);
    system_error = next.system_error;
    return error;
}

ORVENA_ERROR ORVENAFILE::GetOrvenaTempFileName() {
    static int32_t counter = 0;
    std::error_code said;
    do {
        SetFSSpec(platform::temporary_folder(), "OrvenaTemp" + std::to_string(++counter));
    } while (fs::exists(fs::symlink_status(GetFullPath(), said)));
    creator = kProgramCreator;
    type = kTemporaryType;
    return 0;
}

ORVENA_ERROR ORVENAFILE::CreateOrvenaTempFile() {
    GetOrvenaTempFileName();
    error = CreateOrvenaFile();
    return error;
}

bool SetOrvenaFileInfoFromFSSpec(ORVENAFILE& file, const FSSpec& path, bool look, uint32_t creator,
                                 uint32_t type) {
    file.SetFSSpec(path);
    file.creator = look ? kProgramCreator : creator;
    file.type = look ? FSGetFileFDType(path) : type;
    file.system_error = look && !file.OrvenaFileExists() ? kFileNotFound : int16_t{0};
    return file.system_error == 0;
}
