#include "engine/store/undo/open_edit.h"

#include "engine/store/document_store.h"

const EditChanges* ChangesOfOpenEdit() {
    const eDocRec* store = FindCurrentStore();
    return store ? store->history.open_changes() : nullptr;
}

void NoteChangedMusic(int16_t staff, int16_t measure) {
    if (eDocRec* store = FindCurrentStore())
        store->history.log({.tag = kMusicMark, .number = uint32_t{uint16_t(staff)} << 16 | uint16_t(measure)},
                           {}, {});
}
