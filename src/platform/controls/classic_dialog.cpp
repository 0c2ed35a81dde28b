#include "platform/controls/classic_dialog.h"

#include <algorithm>
#include <cstring>
#include <span>

#include "platform/files/resources.h"

namespace platform {

namespace {

// Thrown when a resource ends too early.
struct CutShort {};

class Reader {
public:
    explicit Reader(std::string_view bytes) : rest_(bytes) {}

    std::string_view take(size_t count) {
        if (count > rest_.size()) throw CutShort();
        const std::string_view taken = rest_.substr(0, count);
        rest_.remove_prefix(count);
        return taken;
    }
    int16_t word() {
        int16_t value;
        std::memcpy(&value, take(sizeof value).data(), sizeof value);
        return value;
    }
    uint8_t byte() { return uint8_t(take(1)[0]); }
    std::string_view counted_text() { return take(byte()); }
    Rect rect() {
        const double top = word(), left = word(), bottom = word(), right = word();
        return {left, top, right, bottom};
    }

private:
    std::string_view rest_;
};

enum ItemType : uint8_t {
    kUserItem = 0,
    kLockedUserItem = 1,
    kButtonItem = 4,
    kCheckItem = 5,
    kRadioItem = 6,
    kControlItem = 7,
    kStaticText = 8,
    kEditText = 16,
    kIconItem = 32,
    kPictureItem = 64,
    kTypeMask = 0x7F,
    kDisabledItem = 0x80,
};

// A hidden item lies so far to the right of its place.
constexpr double kHiddenBeyond = 8192, kHiddenBy = 16384;

constexpr struct {
    int first, last;  // definitions of controls
    const char* kind;
} kControlKinds[] = {
    {0, 0, "button"},    {1, 1, "check"},        {2, 2, "radio"},      {16, 16, "scroller"},
    {32, 47, "button"},  {160, 167, "group"},    {48, 63, "slider"},   {80, 81, "progress"},
    {96, 97, "spinner"}, {144, 144, "line"},     {256, 256, "drawn"},  {272, 287, "edit"},
    {288, 303, "label"}, {352, 353, "list"},     {368, 368, "button"}, {369, 369, "check"},
    {370, 370, "radio"}, {384, 387, "scroller"}, {400, 415, "popup"},  {1008, 1023, "popup"},
};

void read_control(ClassicItem& item, int16_t number) {
    const std::string_view bytes = resource("CNTL", number);
    if (!bytes.data()) throw CutShort();
    Reader control(bytes);
    control.rect();
    item.value = control.word();
    control.take(2);  // whether it is shown
    item.most = control.word();
    item.least = control.word();
    const int definition = control.word();
    control.take(4);
    item.spec.text = control.counted_text();
    const auto* kind = std::ranges::find_if(
        kControlKinds, [&](const auto& one) { return definition >= one.first && definition <= one.last; });
    // One that we don't have leaves its place empty.
    item.spec.kind = kind == std::end(kControlKinds) ? "drawn" : kind->kind;
    if (item.spec.kind == "drawn") item.spec.text.clear(), item.spec.more.emplace_back("frame", "0");
}

void read_kind(ClassicItem& item, uint8_t type, std::string_view data) {
    const auto number = [&] { return Reader(data).word(); };
    item.spec.text = data;
    switch (type) {
        case kUserItem:
        case kLockedUserItem:
            item.spec.kind = "drawn", item.spec.text.clear();
            item.spec.more.emplace_back("frame", "0");
            return;
        case kButtonItem:
            item.spec.kind = "button";
            return;
        case kCheckItem:
            item.spec.kind = "check";
            return;
        case kRadioItem:
            item.spec.kind = "radio";
            return;
        case kControlItem:
            return read_control(item, number());
        case kStaticText:
            item.spec.kind = "label";
            return;
        case kEditText:
            item.spec.kind = "edit";
            return;
        case kIconItem:
        case kPictureItem:
            item.spec.kind = "picture", item.spec.text.clear();
            item.spec.more.emplace_back("icon", std::to_string(number()) + ".png");
            return;
        default:
            throw CutShort();
    }
}

ClassicItem read_item(Reader& list) {
    ClassicItem item;
    list.take(4);
    item.place = list.rect();
    const uint8_t type = list.byte(), length = list.byte();
    const std::string_view data = list.take(length);
    list.take(length % 2);
    read_kind(item, type & kTypeMask, data);
    const bool shows_only = item.spec.kind == "label" || item.spec.kind == "picture";
    if (type & kDisabledItem && !shows_only) item.spec.more.emplace_back("disabled", "1");
    if (item.place.left > kHiddenBeyond) {
        item.place.left -= kHiddenBy, item.place.right -= kHiddenBy;
        item.spec.more.emplace_back("hidden", "1");
    }
    return item;
}

void read_letters(std::vector<ClassicItem>& items, std::string_view table) {
    enum LettersFlag { kHasStyle = 0x0002, kHasSize = 0x0004, kHasFamily = 0x0200 };
    Reader fonts(table);
    if (fonts.word() != 0) return;  // of another version
    const size_t count = std::min<size_t>(uint16_t(fonts.word()), items.size());
    for (ClassicItem& item : std::span(items).first(count)) {
        if (fonts.word() == 0) continue;
        ClassicItem::Letters letters;
        const int flags = fonts.word();
        fonts.take(2);
        const int size = fonts.word(), style = fonts.word();
        fonts.take(16);  // how they are painted
        const std::string_view family = fonts.counted_text();
        if (flags & kHasFamily) letters.family = family;
        if (flags & kHasSize) letters.size = std::clamp(size, 0, 127);
        if (flags & kHasStyle) letters.bold = style & 1, letters.italic = style & 2;
        item.letters = letters;
    }
}

}  // namespace

std::optional<ClassicDialog> read_classic_items(int16_t number) try {
    const std::string_view bytes = resource("DITL", number), fonts = resource("dftb", number);
    if (!bytes.data()) return {};
    ClassicDialog dialog;
    Reader list(bytes);
    for (int left = list.word(); left >= 0; --left) dialog.items.push_back(read_item(list));
    if (fonts.data()) read_letters(dialog.items, fonts);
    return dialog;
} catch (const CutShort&) {
    return {};
}

std::optional<ClassicDialog> read_classic_dialog(int16_t number) try {
    const std::string_view bytes = resource("DLOG", number);
    if (!bytes.data()) return {};
    Reader record(bytes);
    const Rect bounds = record.rect();
    record.take(10);  // its definition, what its window has, and a number for its program
    std::optional<ClassicDialog> dialog = read_classic_items(record.word());
    if (!dialog) return {};
    dialog->title = record.counted_text();
    dialog->width = bounds.width();
    dialog->height = bounds.height();
    return dialog;
} catch (const CutShort&) {
    return {};
}

}  // namespace platform
