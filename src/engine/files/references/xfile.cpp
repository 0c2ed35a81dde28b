#include "engine/files/references/xfile.h"

#include "engine/store/tables/graphics.h"

XFile::XFile(int16_t descriptor, bool is_new, uint16_t embedded, EFILE_MODE mode, int32_t open_dialog,
             int32_t save_dialog, const ORVENAFILE* file, OthersTagSet set)
    : state_{set, descriptor, embedded, open_dialog, save_dialog, mode, is_new},
      keeps_records_(mode == EFILE_READ) {
    if (file) state_.file = *file;
}

XFile::XFile(const XFile& other) : state_(other.state_), length_(other.length_) {}

XFile& XFile::operator=(const XFile& other) {
    if (this == &other) return *this;
    Close();
    state_ = other.state_;
    length_ = other.length_;
    keeps_records_ = false;
    return *this;
}

std::unique_ptr<XFile> XFile::CreateXFileFromDescriptor(int16_t descriptor, uint16_t embedded,
                                                        OthersTagSet set) {
    if (set < kGraphicFiles || set > kAudioFiles) return nullptr;
    auto file = std::make_unique<XFile>(descriptor, false, embedded, EFILE_READ, 0, 0, nullptr, set);
    return file->LoadRecord(set == kGraphicFiles) ? std::move(file) : nullptr;
}

std::unique_ptr<XFile> XFile::CreateMovieXFileFromEfile(const ORVENAFILE& file) {
    auto movie = std::make_unique<XFile>(int16_t(0), true, uint16_t(0), EFILE_READ, 0, 0, &file, kMovieFiles);
    movie->state_.missing = false;
    return movie;
}

std::unique_ptr<XFile> XFile::CreateXSubFile(const XFile& file, int32_t start, int32_t length) {
    auto part = std::make_unique<XFile>(file);
    const Range whole = file.state_.range.value_or(Range{0, INT32_MAX});
    if (start < 0 || start > whole.length) start = whole.length;
    part->length_ = std::clamp(length, 0, whole.length - start);
    part->state_.range = Range{whole.start + start, part->length_};
    part->state_.mode = EFILE_READ;
    return part;
}

ORVENAFILE XFile::source() const {
    if (!state_.embedded) return state_.file;
    ORVENAFILE copy;
    LoadGraphic(copy, state_.embedded);
    return copy;
}

int16_t XFile::GetFSSpec(FSSpec& path, bool reload) const {
    XFile copy = *this;
    if (reload) copy.LoadRecord(false);
    return copy.source().GetFSSpec(path);
}

std::string XFile::GetFullPath(bool reload, bool of_embedded) const {
    XFile copy = *this;
    if (reload) copy.LoadRecord(false);
    const FSSpec path = (of_embedded ? copy.source() : copy.state_.file).GetFullPath();
    return state_.missing || path.empty() ? copy.GetName() : path.string();
}

bool XFile::Open() {
    if (data_.IsOpen()) return true;
    if (IsMissing()) return false;
    data_ = source();
    if (!is_for_writing() && !data_.OrvenaFileExists()) return false;
    if (data_.OpenOrvenaFile(state_.mode)) return false;
    data_.GetOrvenaFileLen(length_);
    if (const auto& range = state_.range) length_ = std::clamp(length_ - range->start, 0, range->length);
    if (SetPos(0)) return true;
    Close();
    return false;
}

bool XFile::SetPos(int32_t position) {
    if (!data_.IsOpen() || position < 0 || (position > length_ && !is_for_writing())) return false;
    if (data_.SetOrvenaFilePos(position + (state_.range ? state_.range->start : 0))) return false;
    position_ = position;
    return true;
}

bool XFile::Read(int32_t count, void* buffer) {
    if (!data_.IsOpen() || count < 0) return false;
    int32_t delivered = 0;
    data_.ReadOrvenaFileBuf(buffer, std::clamp(length_ - position_, 0, count), &delivered);
    position_ += delivered;
    return delivered == count;
}

bool XFile::Write(int32_t count, const void* buffer) {
    if (data_.WriteOrvenaFileBuf(buffer, count)) return false;
    position_ += count;
    length_ = std::max(length_, position_);
    return true;
}

bool XFile::DeleteFile() {
    if (state_.range || state_.embedded) return false;
    Close();
    return state_.file.DeleteOrvenaFile() == 0;
}

std::optional<std::string> XFile::ScanFile(std::string_view key, size_t most) {
    const int32_t start = GetPos();
    std::string seen;  // the last bytes while the key hasn't come, then what follows it
    bool found = false;
    for (char byte; Read(1, &byte);) {
        if (byte == '\r' || byte == '\n') {
            if (found && SetPos(position_ - 1)) return seen;
            continue;
        }
        if (found && seen.size() == most) break;
        seen += byte;
        if (found) continue;
        if (seen.size() > key.size()) seen.erase(0, 1);
        found = seen == key;
        if (found) seen.clear();
    }
    SetPos(start);
    return {};
}
