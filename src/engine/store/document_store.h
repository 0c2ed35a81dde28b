#pragma once

#include <memory>
#include <vector>

#include "engine/store/tables/entry_pool.h"
#include "engine/store/tables/graphic_pool.h"
#include "engine/store/tables/measures.h"
#include "engine/store/tables/record_manager.h"
#include "engine/store/tables/text_pool.h"

// The managers of one document's other records, or of its detail records; each is made when its tag is first
// written to.
template <int kSize>
class TagList {
public:
    TagList(UndoTransactionList& history, int16_t first_tag) : history_(history), first_tag_(first_tag) {}

    // None for a tag that holds nothing yet, is no tag, or is kept elsewhere.
    RecordManager<kSize>* find(int16_t tag) const {
        const size_t place = static_cast<uint16_t>(tag - first_tag_);
        return place < managers_.size() ? managers_[place].get() : nullptr;
    }
    // None for what is no tag.
    RecordManager<kSize>* make(int16_t tag) {
        RecordManager<kSize>* manager = find(tag);
        return manager ? manager : add(tag);
    }

    template <class Visit>
    void for_each(Visit visit) const {
        for (size_t place = 0; place < managers_.size(); ++place)
            if (managers_[place]) visit(static_cast<int16_t>(first_tag_ + place), *managers_[place]);
    }
    void clear() { managers_.clear(); }

private:
    RecordManager<kSize>* add(int16_t tag);

    UndoTransactionList& history_;
    int16_t first_tag_;
    std::vector<std::unique_ptr<RecordManager<kSize>>> managers_;
};

// Everything that one open document holds.
class eDocRec {
public:
    eDocRec() = default;
    eDocRec(const eDocRec&) = delete;
    eDocRec& operator=(const eDocRec&) = delete;

    UndoTransactionList history{*this};
    TagList<kOtherSize> others{history, 1};
    TagList<kDetailSize> details{history, kFirstDetailTag};
    MeasureList measures{history};
    EntryPool entries{history};
    TextPool texts{history};
    GraphicPool graphics{history};
    EDIRTYFLAG dirty = kDocumentClean;

    // Puts a record of any kind back as the image says; nothing is logged.
    void restore(const RecordAddress& record, RecordImage image);
    // Measures come or go in all records; what MoveMeasures does first has happened. Nothing is logged.
    void renumber(MeasureMove move);
    void clear();

    StoreFigures figures() const;  // without the history
};

// The store of the current document. Calls that only read get none while nothing was written to it.
eDocRec* FindCurrentStore();
// None without a current document.
eDocRec* MakeCurrentStore();
eDocRec* FindStore(int16_t document);

// Deletes everything the current document holds, its undo history too; nothing is logged.
bool DeleteAllDocumentRecords();
// The same for a document that is no longer open, or not yet: its tables and its dirty flag go, too.
void DeleteStore(int16_t document);
