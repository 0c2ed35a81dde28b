#include "engine/store/file_forms/file_graphics.h"

#include "engine/store/document_store.h"

namespace {

bool read_fork(ORVENAFILE& file, bool data_fork, std::vector<uint8_t>& bytes) {
    int32_t length = 0;
    if (file.OpenOrvenaFileFork(EFILE_READ, data_fork)) return false;
    file.GetOrvenaFileLen(length);
    bytes.resize(size_t(length));
    const bool whole = file.ReadOrvenaFileBuf(bytes.data(), length) == 0;
    file.CloseOrvenaFile();
    return whole;
}

bool write_fork(ORVENAFILE& file, bool data_fork, const std::vector<uint8_t>& bytes) {
    if (bytes.empty()) return true;
    return !file.OpenOrvenaFileFork(EFILE_WRITE, data_fork) &&
           !file.WriteOrvenaFileBuf(bytes.data(), int32_t(bytes.size())) && !file.CloseOrvenaFile();
}

}  // namespace

bool FileGraphic::NextGraphic() {
    const eDocRec* store = FindCurrentStore();
    if (!store || store->graphics.files().upper_bound(number) == store->graphics.files().end()) return false;
    const auto next = uint16_t(number + 1);
    *this = FileGraphic();
    number = next;
    const auto found = store->graphics.files().find(number);
    if (found == store->graphics.files().end()) return true;
    ORVENAFILE file = found->second->file;
    kind = int16_t(file.kind);
    is_lost = !read_fork(file, true, data) || !read_fork(file, false, resources);
    if (is_lost) data.clear(), resources.clear();
    return true;
}

bool FileGraphic::CreateFromFile() const {
    eDocRec* store = MakeCurrentStore();
    if (!store) return false;
    const auto copy = std::make_shared<GraphicFile>(ORVENAFILE());
    copy->file.kind = EFILE_TYPE(kind);
    return !copy->file.CreateOrvenaTempFile() && write_fork(copy->file, true, data) &&
           write_fork(copy->file, false, resources) && store->graphics.add(copy);
}
