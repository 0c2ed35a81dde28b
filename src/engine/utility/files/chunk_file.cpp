#include "engine/utility/files/chunk_file.h"

#include <algorithm>
#include <cstring>

#include "engine/utility/files/hfile.h"

namespace Brightplay {

bool MMFile::BufferRead(const MMFILEHDR* header) {
    chunk_.clear();
    next_ = 0;
    if (header) {
        // A damaged header can claim more than the file has.
        const int64_t rest = std::min<int64_t>(file_.GetEndOfFile() - file_.GetPosition(), INT32_MAX);
        chunk_.resize(std::min<int64_t>(header->size, rest));
        chunk_.resize(file_.Read(chunk_.data(), static_cast<int32_t>(chunk_.size())));
    }
    return !chunk_.empty();
}

int32_t MMFile::Read(void* bytes, int32_t count) {
    if (chunk_.empty()) return file_.Read(bytes, count);
    const size_t taken = std::min<size_t>(std::max(count, 0), chunk_.size() - next_);
    std::memcpy(bytes, chunk_.data() + next_, taken);
    next_ += taken;
    if (next_ == chunk_.size()) chunk_.clear();
    return static_cast<int32_t>(taken);
}

}  // namespace Brightplay
