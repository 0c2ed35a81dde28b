#include "engine/store/tables/text_pool.h"

#include "engine/store/asks.h"

namespace {

constexpr uint16_t kLastNumber = 0xFFFF;

RecordImage image_of_text(const std::string& text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

void tell_of_text(int16_t kind, uint16_t number) {
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentChanged);
    NoteLayoutChange(LayoutChange::kText, kind, number, 0, 0);
}

}  // namespace

const StoredText* TextPool::find(int16_t kind, uint16_t number) const {
    if (!IsTextKind(kind)) return nullptr;
    const auto text = of(kind).find(number);
    return text == of(kind).end() ? nullptr : &text->second;
}

uint16_t TextPool::new_number(int16_t kind) const {
    const Texts& texts = of(kind);
    if (texts.empty()) return 1;
    if (texts.rbegin()->first < kLastNumber) return uint16_t(texts.rbegin()->first + 1);
    uint16_t gap = 1;
    for (auto text = texts.begin(); text != texts.end() && text->first == gap; ++text) ++gap;
    return gap;
}

void TextPool::put(int16_t kind, uint16_t number, std::string text) {
    static uint64_t changes = 0;
    of(kind)[number] = {std::move(text), ++changes};
}

void TextPool::save(int16_t kind, uint16_t number, std::string_view text) {
    std::string after(text.substr(0, text.find('\0')));
    const StoredText* before = find(kind, number);
    if (before && before->text == after) return;
    const LoggedChange change(history_);
    history_.log({.tag = kind, .number = number}, before ? image_of_text(before->text) : RecordImage(),
                 image_of_text(after));
    put(kind, number, std::move(after));
    tell_of_text(kind, number);
}

bool TextPool::erase(int16_t kind, uint16_t number) {
    const StoredText* before = find(kind, number);
    if (!before) return false;
    const LoggedChange change(history_);
    history_.log({.tag = kind, .number = number}, image_of_text(before->text), {});
    of(kind).erase(number);
    tell_of_text(kind, number);
    return true;
}

void TextPool::restore(int16_t kind, uint16_t number, RecordImage image) {
    if (image.data())
        put(kind, number, std::string(image.begin(), image.end()));
    else
        of(kind).erase(number);
    NoteLayoutChange(LayoutChange::kText, kind, number, 0, 0);
}

StoreFigures TextPool::figures() const {
    constexpr size_t kNode = sizeof(Texts::value_type) + 4 * sizeof(void*);
    const size_t inside = std::string().capacity();
    StoreFigures figures;
    for (const Texts& texts : texts_)
        for (const auto& [number, stored] : texts) {
            const std::string& text = stored.text;
            ++figures.records;
            figures.bytes += kNode + (text.capacity() > inside ? text.capacity() + 1 : 0);
            figures.spare += text.capacity() - text.size();
        }
    return figures;
}
