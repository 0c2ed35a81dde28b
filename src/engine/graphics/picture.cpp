#include "engine/graphics/picture.h"

#include <string_view>

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/utility/texts/unicode.h"

namespace {

// A file with a preview begins with this mark. Pairs of offset and length follow, lowest byte first.
constexpr std::string_view kEpsWithPreview = "\xC5\xD0\xD3\xC6", kPostScript = "%!PS";
enum EpsSection : size_t { kProgramAt = 4, kTiffPreviewAt = 20 };

bool begins_with(std::span<const std::byte> file, std::string_view mark) {
    return std::string_view(reinterpret_cast<const char*>(file.data()), file.size()).starts_with(mark);
}

// Empty unless it lies whole in the file.
std::span<const std::byte> section(std::span<const std::byte> file, EpsSection at) {
    if (file.size() < at + 8) return {};
    const auto number = [&](size_t first) {
        size_t value = 0;
        for (size_t i = 4; i-- > 0;) value = value << 8 | size_t(file[first + i]);
        return value;
    };
    const size_t offset = number(at), length = number(at + 4);
    return offset + length <= file.size() ? file.subspan(offset, length) : std::span<const std::byte>();
}

}  // namespace

Picture::Picture(std::span<const std::byte> file, std::string name) : name_(std::move(name)) {
    if (begins_with(file, kEpsWithPreview))
        read_eps_with_preview(file);
    else if (begins_with(file, kPostScript))
        postscript_.assign(file.begin(), file.end());
    else
        image_ = platform::Image::decode(file).value_or(platform::Image());
}

void Picture::read_eps_with_preview(std::span<const std::byte> file) {
    const std::span<const std::byte> program = section(file, kProgramAt);
    postscript_.assign(program.begin(), program.end());
    image_ = platform::Image::decode(section(file, kTiffPreviewAt)).value_or(platform::Image());
}

EPOINT Picture::size() const {
    if (image_.empty()) return {kOvpuPerInch, kOvpuPerInch};
    const OVPU width = kOvpuPerInch * (image_.width() / image_.dots_per_inch());
    return {width, kOvpuPerInch * (image_.height() / image_.dots_per_inch())};
}

void Picture::draw(const EFRECT& place) const {
    UpdateOrvenaObject(place.top, place.left, place.bottom, place.right);
    if (GState::CurGState.bounds_only) return;
    const SuspendObjects counted;
    if (GetGraphicsContext().TakePicture(*this, place)) return;
    if (!HardContext().DrawImage(image_, place)) draw_placeholder(place);
}

void Picture::draw_placeholder(const EFRECT& place) const {
    constexpr OVPU kLine = 2, kMargin = 12;
    EGraphicsContext& context = GetGraphicsContext();
    context.EGC_Rectangle(place, kLine, false);
    const ClipScope within({OVPU(place.left), OVPU(place.top), OVPU(place.right), OVPU(place.bottom)});
    const SAVEFONT font;
    setfont(kFontTextBlocks);
    context.EGC_StringWide(to_utf16(name_), OVPU(place.left) + kMargin, (place.top + place.bottom) / 2, false,
                           kTextUnicode);
}
