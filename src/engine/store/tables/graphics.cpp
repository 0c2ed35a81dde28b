#include "engine/store/tables/graphics.h"

#include "engine/store/document_store.h"

namespace {

const GraphicPool::Files* seen_graphics() {
    const eDocRec* store = FindCurrentStore();
    return store ? &store->graphics.files() : nullptr;
}

}  // namespace

uint16_t CreateGraphic(ORVENAFILE& source) {
    eDocRec* store = MakeCurrentStore();
    if (!store) return 0;
    const auto copy = std::make_shared<GraphicFile>(source);
    if (copy->file.CreateOrvenaTempFile() || !CopyGraphicData(source, copy->file)) return 0;
    return store->graphics.add(copy);
}

bool LoadGraphic(uint16_t number) {
    const auto* files = seen_graphics();
    return files && files->contains(number);
}

bool LoadGraphic(ORVENAFILE& file, uint16_t number) {
    if (!LoadGraphic(number)) return false;
    file = seen_graphics()->at(number)->file;
    return true;
}

bool NextGraphic(ORVENAFILE& file, uint16_t& number) {
    const auto* files = seen_graphics();
    if (!files) return false;
    const auto next = files->upper_bound(number);
    if (next == files->end()) return false;
    number = next->first;
    file = next->second->file;
    return true;
}

bool CopyGraphicData(ORVENAFILE& source, ORVENAFILE& target) {
    return ORVENAFILE::CopyOrvenaFile(source, target, COPY_BOTH_FORKS, true, true) == 0;
}
