#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>

namespace platform {

// A file or folder by its path. Names are bytes, UTF-8 wherever a person sees them.
using FilePath = std::filesystem::path;

class ProcessLock;

enum class OpenMode {
    kRead,
    kRewrite,  // empties the file, or creates it; follows no link
    kCreate,   // fails with std::errc::file_exists when something has this name, even a broken link
};

// One open file whose bytes are reached by position. Closed when it goes; only close() tells whether the
// last bytes arrived.
class File {
public:
    File() = default;
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;
    ~File();

    std::error_code open(const FilePath& path, OpenMode mode);
    std::error_code close();
    bool is_open() const { return descriptor_ >= 0; }

    // Reads up to `count` bytes; `delivered` is smaller only at the end of the file or after an error.
    std::error_code read(std::int64_t position, void* to, std::size_t count, std::size_t& delivered) const;
    // Writes all bytes or answers why not.
    std::error_code write(std::int64_t position, const void* from, std::size_t count);
    std::error_code length(std::int64_t& bytes) const;
    std::error_code set_length(std::int64_t bytes);
    // Waits until the bytes are on the disk, where that can be asked for.
    std::error_code sync();

private:
    int descriptor_ = -1;
    FilePath path_;
};

// The next version of a file, written beside it under a name of its own. The old file stays whole until
// commit() has put the new one in its place; without that, nothing of the new one is left. What a process
// that was killed left there goes when the file is next replaced.
class Replacement {
public:
    Replacement();
    Replacement(const Replacement&) = delete;
    Replacement& operator=(const Replacement&) = delete;
    ~Replacement();

    // Creates the empty file beside `target`, with the target's mode. A link is followed: its target is
    // replaced.
    std::error_code begin(const FilePath& target);
    // Where the new bytes belong. Who writes there closes the file before commit().
    const FilePath& path() const { return beside_; }
    // Asked of the written file just before it takes the old one's place; false keeps the old one.
    using Check = std::function<bool(const FilePath& written)>;
    // Syncs, checks and renames. Once the new version stands in its place all is well, even when the folder
    // can't be synced: only a power cut in the next seconds could bring the old one back.
    std::error_code commit(const Check& check = {});

private:
    FilePath target_;
    FilePath beside_;
    std::unique_ptr<ProcessLock> lock_;  // tells other processes that `beside_` is in use
};

// Replaces the whole file, or creates it, in one step.
std::error_code replace_file(const FilePath& target, std::string_view bytes,
                             const Replacement::Check& check = {});
std::error_code read_file(const FilePath& path, std::string& bytes);
// Fails with std::errc::file_exists when something has the new name already.
std::error_code rename_file(const FilePath& from, const FilePath& to);

// Whether both names lead to one and the same file, through links too. Two missing files are the same when
// folder and name are.
bool same_file(const FilePath& a, const FilePath& b);

// What stays the same when a file is given another name.
struct FileIdentity {
    std::uint64_t device, node;
    std::int64_t bytes, changed;  // these tell it from a later file that got the same node
    bool operator==(const FileIdentity&) const = default;
};
std::optional<FileIdentity> identify_file(const FilePath& path);

// Bytes that this user can still write in the file system that holds `path` (which may be missing).
std::optional<std::uint64_t> free_space(const FilePath& path);

// The folder for this process's temporary files: nobody else can read it, and it goes when the process ends.
const FilePath& temporary_folder();
// From now on it is a new one inside `parent`, if that can be made. Empty: the first one again.
void move_temporary_folder(const FilePath& parent);

// Where this user's files of the program lie; created when missing.
FilePath settings_folder();
FilePath data_folder();
FilePath log_folder();
// Where the program's own file lies.
FilePath program_folder();
// What comes with the program and is only read: the folder `data` beside it.
FilePath installed_data_folder();

// What a full or failing disk can refuse. A test puts a function here that answers an error for the step
// it wants to see fail; the step is then not done.
enum class FileStep { kOpen, kWrite, kSetLength, kSync, kClose, kRename, kSyncFolder };
extern std::function<std::error_code(FileStep, const FilePath&)> refuse_file_step;

}  // namespace platform

// The three names that the engine has for a place on disk.
using FSSpec = platform::FilePath;
using FSRef = platform::FilePath;
using FolderSpec = platform::FilePath;
