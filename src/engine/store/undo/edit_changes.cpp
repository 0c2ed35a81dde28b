#include "engine/store/undo/edit_changes.h"

void EditChanges::finish() {
    for (Phase& phase : phases_) phase.changes.finish();
    phases_.shrink_to_fit();
    bytes_ = figures().bytes;
}

void EditChanges::merge(const EditChanges& later) {
    phases_.back().changes.merge(later.phases_.front().changes);
    phases_.insert(phases_.end(), later.phases_.begin() + 1, later.phases_.end());
    bytes_ = figures().bytes;
}

bool EditChanges::empty() const { return phases_.size() == 1 && phases_.front().changes.size() == 0; }

StoreFigures EditChanges::figures() const {
    StoreFigures figures{.bytes = phases_.capacity() * sizeof(Phase)};
    for (const Phase& phase : phases_) figures += phase.changes.figures();
    return figures;
}
