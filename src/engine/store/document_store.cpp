#include "engine/store/document_store.h"

#include "engine/store/notices.h"
#include "engine/store/parts/part_records.h"
#include "engine/store/record_kinds.h"

namespace {

// By document number; numbers are never used twice, and 0 is no document. Not destroyed when the program
// ends: graphics would look for their files in a folder that is gone by then.
auto& documents = *new std::vector<std::unique_ptr<eDocRec>>;

}  // namespace

template <int kSize>
RecordManager<kSize>* TagList<kSize>::add(int16_t tag) {
    constexpr int kTags = 999;
    const int place = tag - first_tag_;
    if (place < 0 || place >= kTags || KindOf(tag).parts == Parts::kMeasures) return nullptr;
    if (place >= static_cast<int>(managers_.size())) managers_.resize(place + 1);
    auto& manager = managers_[place];
    switch (KindOf(tag).parts) {
        case Parts::kSeparate:
            manager = std::make_unique<SeparateRecords<kSize>>(history_, tag);
            break;
        case Parts::kLinked:
            manager = std::make_unique<LinkedRecords<kSize>>(history_, tag);
            break;
        default:
            manager = std::make_unique<SharedRecords<kSize>>(history_, tag);
    }
    return manager.get();
}
template class TagList<kOtherSize>;
template class TagList<kDetailSize>;

void eDocRec::restore(const RecordAddress& record, RecordImage image) {
    if (record.tag == kMeasureTag) {
        measures.restore(record, image);
    } else if (record.tag == kEntryTag) {
        entries.restore(int32_t(record.number), image);
    } else if (IsTextKind(record.tag)) {
        texts.restore(record.tag, uint16_t(record.number), image);
    } else if (record.tag == kGraphicTag) {
        graphics.restore(uint16_t(record.number), image);
    } else if (record.tag < kFirstDetailTag) {
        if (auto* manager = others.make(record.tag)) manager->restore(record, image);
    } else if (auto* manager = details.make(record.tag)) {
        manager->restore(record, image);
    }
}

void eDocRec::clear() {
    others.clear();
    details.clear();
    measures.clear();
    entries.clear();
    texts.clear();
    graphics.clear();
    history.DeleteAll();
    NoteLayoutChange(LayoutChange::kOther, 0, 0, 0, 0);
}

eDocRec* FindStore(int16_t document) {
    const auto place = static_cast<size_t>(document);
    return document > 0 && place < documents.size() ? documents[place].get() : nullptr;
}

StoreFigures eDocRec::figures() const {
    StoreFigures figures = measures.figures();
    figures += entries.figures();
    figures += texts.figures();
    figures += graphics.figures();
    const auto add = [&figures](int16_t, const auto& manager) { figures += manager.figures(); };
    others.for_each(add);
    details.for_each(add);
    return figures;
}

eDocRec* FindCurrentStore() { return FindStore(CurrOrvenaDocClass::CurrentOrvenaDocument); }

eDocRec* MakeCurrentStore() {
    const int16_t document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    if (document <= 0) return nullptr;
    if (static_cast<size_t>(document) >= documents.size()) documents.resize(document + 1);
    if (!documents[document]) documents[document] = std::make_unique<eDocRec>();
    return documents[document].get();
}

bool DeleteAllDocumentRecords() {
    eDocRec* store = FindCurrentStore();
    if (store) store->clear();
    return store;
}

void DeleteStore(int16_t document) {
    const StCurrentDocument deleted(document);
    if (DeleteAllDocumentRecords()) documents[document].reset();
}

EDIRTYFLAG GetCurrentOrvenaDocumentDirtyFlag() {
    const eDocRec* store = FindCurrentStore();
    return store ? store->dirty : kDocumentClean;
}

void SetCurrentOrvenaDocumentDirtyFlag(EDIRTYFLAG flag) {
    eDocRec* store = MakeCurrentStore();
    if (!store || store->dirty == flag) return;
    store->dirty = flag;
    notices::dirty_flag_changed(CurrOrvenaDocClass::CurrentOrvenaDocument);
}
