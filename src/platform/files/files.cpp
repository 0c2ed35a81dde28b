#include "platform/files/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <random>
#include <utility>

#include "platform/files/process_lock.h"

namespace platform {

namespace fs = std::filesystem;

std::function<std::error_code(FileStep, const FilePath&)> refuse_file_step;

namespace {

std::error_code last_error() { return {errno, std::system_category()}; }

std::error_code refused(FileStep step, const FilePath& path) {
    return refuse_file_step ? refuse_file_step(step, path) : std::error_code();
}

std::string random_digits() {
    static std::random_device random;
    char digits[16];
    std::snprintf(digits, sizeof digits, "%08x", random());
    return digits;
}

// Network folders and memory sticks do what a file's bytes need, but few know modes, groups, syncing and
// every way of renaming. These are their answers to what they don't know; it is done without.
bool is_unknown_there(const std::error_code& error) {
    for (const std::errc answer :
         {std::errc::not_supported, std::errc::function_not_supported, std::errc::invalid_argument,
          std::errc::operation_not_permitted, std::errc::permission_denied})
        if (error == answer) return true;
    return false;
}

// So that no power cut brings the old file back. Without it the new one is no less whole.
void sync_folder(const FilePath& folder) {
    if (refused(FileStep::kSyncFolder, folder)) return;
    const int descriptor = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0) return;
    ::fsync(descriptor);
    ::close(descriptor);
}

// Who shares the file through its group still does, where the system allows it.
std::error_code take_rights(int descriptor, const struct stat& model) {
    [[maybe_unused]] const int refused_group = ::fchown(descriptor, uid_t(-1), model.st_gid);
    const std::error_code error =
        ::fchmod(descriptor, model.st_mode & 07777) == 0 ? std::error_code() : last_error();
    return is_unknown_there(error) ? std::error_code() : error;
}

std::error_code rename_over(const FilePath& from, const FilePath& to) {
    if (auto error = refused(FileStep::kRename, to)) return error;
    return ::rename(from.c_str(), to.c_str()) == 0 ? std::error_code() : last_error();
}

// Where no file can take another's place, the old one steps aside for a moment. Its name there is one that a
// person finds, should the process be killed in that moment.
std::error_code take_place(const FilePath& next, const FilePath& target) {
    const std::error_code error = rename_over(next, target);
    if (error != std::errc::file_exists && !is_unknown_there(error)) return error;
    const FilePath aside = target.string() + ".old-" + random_digits();
    if (rename_file(target, aside)) return error;
    if (rename_over(next, target)) {
        rename_file(aside, target);
        return error;
    }
    ::unlink(aside.c_str());
    return {};
}

// Hidden files that are versions of this one begin with this name.
std::string prefix_beside(const FilePath& target) {
    uint32_t hash = 2166136261;
    for (const char byte : target.filename().string()) hash = (hash ^ static_cast<uint8_t>(byte)) * 16777619;
    char name[32];
    std::snprintf(name, sizeof name, ".quillet-%08x-", hash);
    return name;
}

// The extension stays, since it tells what the file holds.
FilePath name_beside(const FilePath& target) {
    const std::string extension = target.extension().string();
    return target.parent_path() /
           (prefix_beside(target) + random_digits() + (extension.size() <= 16 ? extension : std::string()));
}

}  // namespace

File::File(File&& other) noexcept
    : descriptor_(std::exchange(other.descriptor_, -1)), path_(std::move(other.path_)) {}

File& File::operator=(File&& other) noexcept {
    std::swap(descriptor_, other.descriptor_);
    std::swap(path_, other.path_);
    return *this;
}

File::~File() {
    if (is_open()) ::close(descriptor_);
}

std::error_code File::open(const FilePath& path, OpenMode mode) {
    if (is_open()) {
        if (auto error = close()) return error;
    }
    if (auto error = refused(FileStep::kOpen, path)) return error;
    int flags = O_CLOEXEC | O_NONBLOCK;  // opening a pipe would wait for its other end
    switch (mode) {
        case OpenMode::kRead:
            flags |= O_RDONLY;
            break;
        case OpenMode::kRewrite:
            flags |= O_RDWR | O_CREAT | O_TRUNC | O_NOFOLLOW;
            break;
        case OpenMode::kCreate:
            flags |= O_RDWR | O_CREAT | O_EXCL;
            break;
    }
    const int descriptor = ::open(path.c_str(), flags, 0666);
    if (descriptor < 0) return last_error();
    struct stat status;
    if (::fstat(descriptor, &status) == 0 && (S_ISDIR(status.st_mode) || S_ISFIFO(status.st_mode))) {
        ::close(descriptor);
        return std::make_error_code(S_ISDIR(status.st_mode) ? std::errc::is_a_directory
                                                            : std::errc::invalid_seek);
    }
    descriptor_ = descriptor;
    path_ = path;
    return {};
}

std::error_code File::close() {
    if (!is_open()) return {};
    const std::error_code error = refused(FileStep::kClose, path_);
    if (::close(std::exchange(descriptor_, -1)) != 0 && !error) return last_error();
    return error;
}

std::error_code File::read(std::int64_t position, void* to, std::size_t count, std::size_t& delivered) const {
    delivered = 0;
    while (delivered < count) {
        const ssize_t got = ::pread(descriptor_, static_cast<char*>(to) + delivered, count - delivered,
                                    position + static_cast<std::int64_t>(delivered));
        if (got == 0) break;
        if (got > 0) {
            delivered += static_cast<std::size_t>(got);
        } else if (errno != EINTR) {
            return last_error();
        }
    }
    return {};
}

std::error_code File::write(std::int64_t position, const void* from, std::size_t count) {
    if (auto error = refused(FileStep::kWrite, path_)) return error;
    for (std::size_t done = 0; done < count;) {
        const ssize_t put = ::pwrite(descriptor_, static_cast<const char*>(from) + done, count - done,
                                     position + static_cast<std::int64_t>(done));
        if (put > 0) {
            done += static_cast<std::size_t>(put);
        } else if (put == 0) {
            return std::make_error_code(std::errc::no_space_on_device);
        } else if (errno != EINTR) {
            return last_error();
        }
    }
    return {};
}

std::error_code File::length(std::int64_t& bytes) const {
    struct stat status;
    if (::fstat(descriptor_, &status) != 0) return last_error();
    bytes = status.st_size;
    return {};
}

std::error_code File::set_length(std::int64_t bytes) {
    if (auto error = refused(FileStep::kSetLength, path_)) return error;
    return ::ftruncate(descriptor_, bytes) == 0 ? std::error_code() : last_error();
}

std::error_code File::sync() {
    std::error_code error = refused(FileStep::kSync, path_);
    if (!error && ::fsync(descriptor_) != 0) error = last_error();
    return is_unknown_there(error) ? std::error_code() : error;
}

Replacement::Replacement() = default;

Replacement::~Replacement() {
    if (!beside_.empty()) ::unlink(beside_.c_str());
}

std::error_code Replacement::begin(const FilePath& target) {
    if (!beside_.empty()) ::unlink(std::exchange(beside_, {}).c_str());
    std::error_code error;
    target_ = fs::weakly_canonical(fs::absolute(target, error), error);
    if (error) return error;

    struct stat old;
    const bool exists = ::stat(target_.c_str(), &old) == 0;
    if (!exists && errno != ENOENT) return last_error();
    if (exists) {
        if (S_ISDIR(old.st_mode)) return std::make_error_code(std::errc::is_a_directory);
        if (!S_ISREG(old.st_mode)) return std::make_error_code(std::errc::invalid_argument);
        // Renaming would also replace a file that its owner has locked.
        if (::faccessat(AT_FDCWD, target_.c_str(), W_OK, AT_EACCESS) != 0) return last_error();
    }

    remove_leftover_files(target_.parent_path(), prefix_beside(target_));
    // Another process may take the new file for a leftover before it is locked: then make the next one.
    lock_ = std::make_unique<ProcessLock>();
    int descriptor = -1;
    while (descriptor < 0) {
        const FilePath beside = name_beside(target_);
        if ((error = refused(FileStep::kOpen, beside))) return error;
        descriptor = ::open(beside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, exists ? 0600 : 0666);
        if (descriptor < 0) {
            if (errno != EEXIST) return last_error();
        } else if (lock_->keep(beside)) {
            beside_ = beside;
        } else {
            ::close(std::exchange(descriptor, -1));
        }
    }
    if (exists) error = take_rights(descriptor, old);
    ::close(descriptor);
    return error;
}

std::error_code Replacement::commit(const Check& check) {
    if (beside_.empty()) return std::make_error_code(std::errc::invalid_argument);
    File written;
    if (auto error = written.open(beside_, OpenMode::kRead)) return error;
    if (auto error = written.sync()) return error;
    if (auto error = written.close()) return error;
    if (check && !check(beside_)) return std::make_error_code(std::errc::io_error);
    if (auto error = take_place(beside_, target_)) return error;
    beside_.clear();
    lock_.reset();
    sync_folder(target_.parent_path());
    return {};
}

std::error_code replace_file(const FilePath& target, std::string_view bytes,
                             const Replacement::Check& check) {
    Replacement next;
    if (auto error = next.begin(target)) return error;
    File file;
    if (auto error = file.open(next.path(), OpenMode::kRewrite)) return error;
    if (auto error = file.write(0, bytes.data(), bytes.size())) return error;
    if (auto error = file.close()) return error;
    return next.commit(check);
}

std::error_code read_file(const FilePath& path, std::string& bytes) {
    bytes.clear();
    File file;
    if (auto error = file.open(path, OpenMode::kRead)) return error;
    std::int64_t length = 0;
    if (auto error = file.length(length)) return error;
    bytes.resize(static_cast<std::size_t>(length));
    std::size_t delivered = 0;
    const std::error_code error = file.read(0, bytes.data(), bytes.size(), delivered);
    bytes.resize(delivered);
    return error;
}

std::error_code rename_file(const FilePath& from, const FilePath& to) {
    if (auto error = refused(FileStep::kRename, from)) return error;
    if (::renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return {};
    const std::error_code error = last_error();
    if (!is_unknown_there(error)) return error;
    std::error_code unknown;
    if (fs::exists(fs::symlink_status(to, unknown))) return std::make_error_code(std::errc::file_exists);
    return ::rename(from.c_str(), to.c_str()) == 0 ? std::error_code() : last_error();
}

bool same_file(const FilePath& a, const FilePath& b) {
    std::error_code error_a, error_b;
    const bool a_exists = fs::exists(a, error_a), b_exists = fs::exists(b, error_b);
    if (error_a || error_b || a_exists != b_exists) return false;
    if (a_exists) return fs::equivalent(a, b, error_a) && !error_a;
    return fs::weakly_canonical(fs::absolute(a), error_a) == fs::weakly_canonical(fs::absolute(b), error_b) &&
           !error_a && !error_b;
}

std::optional<FileIdentity> identify_file(const FilePath& path) {
    constexpr std::int64_t kNanoseconds = 1'000'000'000;
    struct stat status;
    if (::stat(path.c_str(), &status) != 0) return {};
    const auto changed =
        std::uint64_t(status.st_mtim.tv_sec) * kNanoseconds + std::uint64_t(status.st_mtim.tv_nsec);
    return FileIdentity{status.st_dev, status.st_ino, status.st_size, std::int64_t(changed)};
}

std::optional<std::uint64_t> free_space(const FilePath& path) {
    std::error_code error;
    FilePath place = fs::absolute(path, error);
    while (!fs::exists(place, error) && place.has_relative_path()) place = place.parent_path();
    const fs::space_info space = fs::space(place, error);
    if (error) return {};
    return space.available;
}

}  // namespace platform
