#include "engine/store/tables/graphic_pool.h"

#include <cstring>

uint16_t GraphicPool::add(std::shared_ptr<const GraphicFile> file) {
    const auto number = static_cast<uint16_t>(files_.empty() ? 1 : files_.rbegin()->first + 1);
    if (number == 0) return 0;
    const LoggedChange change(history_);
    // To the history a graphic is its address, which stays good because the step keeps the file.
    const GraphicFile* address = file.get();
    history_.log({.tag = kGraphicTag, .number = number}, {},
                 {reinterpret_cast<const uint8_t*>(&address), sizeof address});
    history_.keep(file);
    files_[number] = std::move(file);
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentChanged);
    return number;
}

void GraphicPool::restore(uint16_t number, RecordImage image) {
    if (!image.data()) {
        files_.erase(number);
        return;
    }
    const GraphicFile* address;
    std::memcpy(&address, image.data(), sizeof address);
    files_[number] = address->shared_from_this();
}

StoreFigures GraphicPool::figures() const {
    return {.records = files_.size(),
            .bytes = files_.size() * (sizeof(GraphicFile) + sizeof(Files::value_type) + 4 * sizeof(void*))};
}
