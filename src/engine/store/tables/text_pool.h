#pragma once

#include <array>
#include <map>
#include <string>

#include "engine/records/text_kinds.h"
#include "engine/store/figures.h"
#include "engine/store/undo/undo_history.h"

constexpr bool IsTextKind(int16_t kind) { return kind >= kVerseText && kind <= kFileInfoText; }

struct StoredText {
    std::string text;
    uint64_t change = 0;  // that made it so; no other state of any text has this number
};

// The texts of a document by kind and number. A text keeps its place in memory until it changes.
class TextPool {
public:
    using Texts = std::map<uint16_t, StoredText>;

    explicit TextPool(UndoTransactionList& history) : history_(history) {}

    // Those of one kind, which must be one.
    const Texts& of(int16_t kind) const { return texts_[kind - kVerseText]; }
    const StoredText* find(int16_t kind, uint16_t number) const;
    // Above all others, or else a gap; 0 when all are used.
    uint16_t new_number(int16_t kind) const;

    void save(int16_t kind, uint16_t number, std::string_view text);
    bool erase(int16_t kind, uint16_t number);
    void clear() { texts_ = {}; }

    // Puts a text back as it was, or takes it away; without logging.
    void restore(int16_t kind, uint16_t number, RecordImage image);

    StoreFigures figures() const;

private:
    Texts& of(int16_t kind) { return texts_[kind - kVerseText]; }
    void put(int16_t kind, uint16_t number, std::string text);

    std::array<Texts, kFileInfoText - kVerseText + 1> texts_;
    UndoTransactionList& history_;
};
