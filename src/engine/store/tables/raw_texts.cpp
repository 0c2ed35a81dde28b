#include "engine/store/tables/raw_texts.h"

#include "engine/store/document_store.h"
#include "engine/store/tables/text_changes.h"

namespace {

const StoredText* find(int16_t kind, uint16_t number) {
    const eDocRec* store = FindCurrentStore();
    return store ? store->texts.find(kind, number) : nullptr;
}

TextPool* changed_texts(int16_t kind) {
    eDocRec* store = IsTextKind(kind) ? MakeCurrentStore() : nullptr;
    return store ? &store->texts : nullptr;
}

}  // namespace

std::string_view get_text(int16_t kind, uint16_t number) {
    const StoredText* stored = find(kind, number);
    return stored ? stored->text : std::string_view();
}

uint64_t GetTextChange(int16_t kind, uint16_t number) {
    const StoredText* stored = find(kind, number);
    return stored ? stored->change : 0;
}

bool DoesRawTextBlockExist(int16_t kind, uint16_t number) { return find(kind, number); }

bool CompareRawText(int16_t kind, uint16_t number1, uint16_t number2) {
    if (number1 == 0 || number2 == 0) return number1 == number2;
    const StoredText* text1 = find(kind, number1);
    const StoredText* text2 = find(kind, number2);
    return text1 && text2 && text1->text == text2->text;
}

bool put_text(int16_t kind, uint16_t number, std::string_view text) {
    TextPool* pool = number ? changed_texts(kind) : nullptr;
    if (pool) pool->save(kind, number, text);
    return pool;
}

uint16_t CreateRawTextBlock(std::string_view text, int16_t kind) {
    const uint16_t number = GetNewTextBlockNumber(kind);
    return put_text(kind, number, text) ? number : 0;
}

uint16_t CopyRawTextBlock(int16_t kind, uint16_t number) {
    const StoredText* stored = find(kind, number);
    return stored ? CreateRawTextBlock(stored->text, kind) : 0;
}

bool DeleteRawText(int16_t kind, uint16_t number) {
    return find(kind, number) && changed_texts(kind)->erase(kind, number);
}

uint16_t GetNewTextBlockNumber(int16_t kind) {
    const TextPool* pool = changed_texts(kind);
    return pool ? pool->new_number(kind) : 0;
}

uint16_t next_text(int16_t kind, uint16_t number, bool forward) {
    const eDocRec* store = IsTextKind(kind) ? FindCurrentStore() : nullptr;
    if (!store) return 0;
    const TextPool::Texts& texts = store->texts.of(kind);
    if (forward) {
        const auto next = texts.upper_bound(number);
        return next == texts.end() ? 0 : next->first;
    }
    const auto here = texts.lower_bound(number);
    return here == texts.begin() ? 0 : std::prev(here)->first;
}
