#include "platform/drawing/fonts.h"

#include <QFontDatabase>
#include <QFontInfo>
#include <QGlyphRun>
#include <QGuiApplication>
#include <QTextLayout>
#include <algorithm>
#include <array>
#include <cctype>
#include <memory>

#include "platform/drawing/fonts_inside.h"
#include "platform/files/resources.h"

namespace platform {

namespace {

// Lines kept for each face before all are dropped and the ones still in use are shaped again.
constexpr size_t kMostLines = 4000;

// The music font comes with the program; it is there before the first look at any family.
void load_music_font() {
    const std::string_view font = resource(kFontResources, kMusicFont);
    QFontDatabase::addApplicationFontFromData(QByteArray::fromRawData(font.data(), qsizetype(font.size())));
}

std::string lower(std::string_view text) {
    std::string result(text);
    for (char& c : result) c = char(std::tolower(uint8_t(c)));
    return result;
}

// The families by their names in small letters: documents write them either way.
constexpr std::string_view kKindsOfFonts[] = {"Monospace", "Sans Serif", "Serif"};

const std::unordered_map<std::string, std::string>& families_by_name() {
    static const auto names = [] {
        std::unordered_map<std::string, std::string> all;
        for (const std::string& family : font_families()) all.emplace(lower(family), family);
        for (const std::string_view kind : kKindsOfFonts) all.emplace(lower(kind), kind);
        return all;
    }();
    return names;
}

const char* replacement(const std::string& name) {
    const auto holds = [&name](const char* part) { return name.find(part) != std::string::npos; };
    constexpr const char* kMonospace[] = {"courier", "monaco", "mono", "typewriter"};
    constexpr const char* kSans[] = {"sans",   "helvetica", "arial",   "geneva",  "verdana",
                                     "tahoma", "gothic",    "grotesk", "chicago", "seattle"};
    if (std::ranges::any_of(kMonospace, holds)) return kMonospaceFamily;
    return std::ranges::any_of(kSans, holds) ? kSansFamily : kSerifFamily;
}

QString text_of(char32_t character) { return QString::fromUcs4(&character, 1); }

QTextLine lay_out(QTextLayout& layout) {
    QTextOption option;
    option.setUseDesignMetrics(true);
    option.setWrapMode(QTextOption::NoWrap);
    option.setFlags(QTextOption::IncludeTrailingSpaces);  // they count in the advance
    layout.setTextOption(option);
    layout.beginLayout();
    QTextLine line = layout.createLine();
    layout.endLayout();
    return line;
}

// The toolkit makes the others bold itself, but not at the size of a whole unit to the dot.
bool has_bold_face(const QString& family) {
    return std::ranges::any_of(QFontDatabase::styles(family), [&](const QString& style) {
        return QFontDatabase::weight(family, style) >= QFont::DemiBold;
    });
}

QPainterPath thicker(const QPainterPath& outline, double em) {
    const double more = em / 48;  // to each side
    QPainterPath all;
    all.setFillRule(Qt::WindingFill);
    for (const double dx : {-more, 0., more}) all.addPath(outline.translated(dx, 0));
    return all;
}

// For a character that no font has; not every font brings one.
QPainterPath empty_box(double advance, double em) {
    const double line = em / 20;
    const QRectF outer(line, -0.7 * em, std::max(advance - 2 * line, 4 * line), 0.7 * em);
    QPainterPath box, hole;
    box.addRect(outer);
    hole.addRect(outer.adjusted(line, line, -line, -line));
    box.addPath(hole.toReversed());
    return box;
}

// A 16-bit number of a font file's table; 0 behind its end.
int word(const std::vector<std::byte>& table, size_t at) {
    return at + 2 > table.size() ? 0 : int(table[at]) << 8 | int(table[at + 1]);
}

double width_of(const QString& text, const QFont& font) {
    QTextLayout layout(text, font);
    const QTextLine line = lay_out(layout);
    return line.isValid() ? line.horizontalAdvance() : 0;
}

}  // namespace

Font::Face::Face(const std::string& family, unsigned style, bool replaced)
    : family(family), replaced(replaced), font(QString::fromStdString(family)) {
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setBold(style & kBold);
    font.setItalic(style & kItalic);
    font.setPixelSize(1000);
    raw = QRawFont::fromFont(font);
    em = raw.unitsPerEm() > 0 ? raw.unitsPerEm() : 1000;
    font.setPixelSize(int(em));
    raw.setPixelSize(em);
    thickened = (style & kBold) && !has_bold_face(raw.familyName());
}

uint32_t Font::Face::number(char32_t character) const {
    const auto [found, is_new] = numbers_.try_emplace(character, 0);
    if (is_new) {
        const auto glyphs = raw.glyphIndexesForString(text_of(character));
        if (!glyphs.isEmpty()) found->second = glyphs[0];
    }
    return found->second;
}

const Font::Face::Glyph& Font::Face::glyph(uint32_t number) const {
    const auto [found, is_new] = glyphs_.try_emplace(number);
    if (is_new) {
        QPointF advance;
        raw.advancesForGlyphIndexes(&number, &advance, 1, QRawFont::UseDesignMetrics);
        QPainterPath outline = raw.pathForGlyph(number);
        if (thickened) outline = thicker(outline, em);
        outline.setFillRule(Qt::WindingFill);
        found->second = {outline, advance.x(), outline.boundingRect()};
    }
    return found->second;
}

Font::Face::Shaped Font::Face::shape(std::u16string_view text) const {
    QTextLayout layout(QString(reinterpret_cast<const QChar*>(text.data()), qsizetype(text.size())), font);
    const QTextLine laid = lay_out(layout);
    if (!laid.isValid()) return {};
    return {layout.glyphRuns(), laid.horizontalAdvance(), laid.ascent()};
}

const Font::Face::Line& Font::Face::line(std::u16string_view text) const {
    std::u16string key(text);
    if (const auto found = lines_.find(key); found != lines_.end()) return found->second;
    if (lines_.size() >= kMostLines) lines_.clear();

    const Shaped shaped = shape(text);
    Line line{{}, shaped.width};
    line.outline.setFillRule(Qt::WindingFill);
    for (const QGlyphRun& run : shaped.runs) {
        const QRawFont lender = run.rawFont();
        const bool thickens = font.bold() && !has_bold_face(lender.familyName());
        const auto numbers = run.glyphIndexes();
        const auto places = run.positions();
        for (qsizetype i = 0; i < numbers.size(); ++i) {
            QPainterPath outline = numbers[i] ? lender.pathForGlyph(numbers[i])
                                              : empty_box(lender.advancesForGlyphIndexes({0})[0].x(), em);
            if (thickens) outline = thicker(outline, em);
            line.outline.addPath(outline.translated(places[i].x(), places[i].y() - shaped.baseline));
        }
    }
    return lines_.emplace(std::move(key), std::move(line)).first->second;
}

double Font::Face::kerning(char32_t first, char32_t second) const {
    const uint64_t key = uint64_t{first} << 32 | second;
    const auto [found, is_new] = kernings_.try_emplace(key, 0);
    if (is_new) {
        // Letters spaced by one dot don't form ligatures, which would pass for kerning.
        QFont spaced = font;
        spaced.setLetterSpacing(QFont::AbsoluteSpacing, 1);
        found->second = width_of(text_of(first) + text_of(second), spaced) -
                        width_of(text_of(first), spaced) - width_of(text_of(second), spaced);
    }
    return found->second;
}

Font::Font(std::string_view family, double size, unsigned style) : size_(size) {
    // Faces live as long as the process, so that a Font can be a plain pointer.
    static auto& faces = *new std::array<std::unordered_map<std::string, std::unique_ptr<const Face>>, 4>;
    thread_local std::string name;
    name.assign(family);
    std::unique_ptr<const Face>& face = faces[style & (kBold | kItalic)][name];
    if (!face) {
        const std::string plain = lower(family);
        const auto found = families_by_name().find(plain);
        const bool missing = found == families_by_name().end();
        face = std::make_unique<Face>(missing ? replacement(plain) : found->second, style, missing);
    }
    face_ = face.get();
}

Font Font::with_size(double size) const { return Font(face_, size); }

const std::string& Font::family() const { return face_->family; }
bool Font::replaced() const { return face_->replaced; }

std::string Font::postscript_name() const {
    // The table "name": a count and the place of the texts, then records of six 16-bit numbers.
    constexpr int kPostScriptName = 6, kHeader = 6, kRecord = 12, kMacintosh = 1;
    const std::vector<std::byte> table = this->table("name");
    for (int i = 0; i < word(table, 2); ++i) {
        const size_t record = kHeader + i * kRecord;
        if (word(table, record + 6) != kPostScriptName) continue;
        const size_t start = word(table, 4) + word(table, record + 10), end = start + word(table, record + 8);
        if (end > table.size()) continue;
        std::string name;
        // The name is ASCII; all platforms but the Macintosh write it in 16 bits.
        const int step = word(table, record) == kMacintosh ? 1 : 2;
        for (size_t at = start + step - 1; at < end; at += step) name += char(table[at]);
        return name;
    }
    return {};
}

double Font::ascent() const { return face_->raw.ascent() * size_ / face_->em; }
double Font::descent() const { return face_->raw.descent() * size_ / face_->em; }
// Newer releases of the toolkit leave the line gap out, so the font itself is asked.
double Font::leading() const {
    constexpr size_t kLineGap = 8;
    const std::vector<std::byte> table = this->table("hhea");
    const double gap = table.empty() ? face_->raw.leading() : int16_t(word(table, kLineGap));
    return gap * size_ / face_->em;
}

uint32_t Font::glyph(char32_t character) const { return face_->number(character); }

double Font::advance(uint32_t glyph) const { return face_->glyph(glyph).advance * size_ / face_->em; }

double Font::kerning(char32_t first, char32_t second) const {
    return face_->kerning(first, second) * size_ / face_->em;
}

Rect Font::box(uint32_t glyph) const {
    const QRectF& box = face_->glyph(glyph).box;
    const double scale = size_ / face_->em;
    return {box.left() * scale, box.top() * scale, box.right() * scale, box.bottom() * scale};
}

static Path scaled_path(const QPainterPath& outline, double scale) {
    Path path;
    for (int i = 0; i < outline.elementCount(); ++i) {
        const QPainterPath::Element at = outline.elementAt(i);
        if (at.isMoveTo()) {
            path.close().move_to(at.x * scale, at.y * scale);
        } else if (at.isLineTo()) {
            path.line_to(at.x * scale, at.y * scale);
        } else {
            const QPainterPath::Element second = outline.elementAt(++i), end = outline.elementAt(++i);
            path.cubic_to(at.x * scale, at.y * scale, second.x * scale, second.y * scale, end.x * scale,
                          end.y * scale);
        }
    }
    return path.close();
}

Path Font::outline(uint32_t glyph) const {
    return scaled_path(face_->glyph(glyph).outline, size_ / face_->em);
}

Path Font::outline(std::u16string_view text) const {
    return scaled_path(face_->line(text).outline, size_ / face_->em);
}

double Font::width(std::u16string_view text) const {
    return text.empty() ? 0 : face_->line(text).width * size_ / face_->em;
}

std::vector<std::byte> Font::table(const char* tag) const {
    const QByteArray table = face_->raw.fontTable(tag);
    const auto* bytes = reinterpret_cast<const std::byte*>(table.constData());
    return {bytes, bytes + table.size()};
}

const Font& window_font() {
    static const Font font = [] {
        const QFontInfo info(QGuiApplication::font());
        return Font(info.family().toStdString(), info.pixelSize(), info.bold() ? kBold : kPlain);
    }();
    return font;
}

const std::vector<std::string>& font_families() {
    static const auto families = [] {
        load_music_font();
        std::vector<std::string> all;
        // The toolkit adds names for kinds of fonts, and the maker's to a family that is there twice.
        for (const QString& family : QFontDatabase::families())
            if (!QFontDatabase::isPrivateFamily(family) &&
                std::ranges::count(kKindsOfFonts, family.toStdString()) == 0)
                all.push_back(family.section(" [", 0, 0).toStdString());
        std::sort(all.begin(), all.end());
        all.erase(std::unique(all.begin(), all.end()), all.end());
        return all;
    }();
    return families;
}

bool has_font_family(std::string_view family) { return families_by_name().contains(lower(family)); }

}  // namespace platform
