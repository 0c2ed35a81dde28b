#include "engine/postscript/fonts/type1.h"

#include <algorithm>
#include <ctime>
#include <unordered_set>
#include <utility>

#include "engine/postscript/fonts/font_file_stream.h"
#include "engine/postscript/ps_text.h"
#include "engine/records/rounding.h"

namespace {

// Writes an outline as the steps from point to point. Places are rounded before their distance is taken, so
// that no error adds up.
class CharString {
public:
    CharString(CFontFileStream& file, const platform::Path& outline, double advance) : file_(file) {
        const int32_t left = outline.empty() ? 0 : rounded(outline.bounds().left);
        at_ = {left, 0};
        write({left, rounded(advance)}, kSideBearingAndWidth);
        const platform::Point* next = outline.points().data();
        for (const platform::Path::Verb verb : outline.verbs()) {
            switch (verb) {
                case platform::Path::Verb::move:
                    step(*next++, {kMoveRight, kMoveUp, kMove});
                    break;
                case platform::Path::Verb::line:
                    step(*next++, {kLineRight, kLineUp, kLine});
                    break;
                case platform::Path::Verb::cubic:
                    curve(next[0], next[1], next[2]);
                    next += 3;
                    break;
                case platform::Path::Verb::close:
                    write({}, kClose);
                    break;
            }
        }
        write({}, kEnd);
    }

private:
    enum Command : uint8_t {
        kMoveUp = 4,
        kLine = 5,
        kLineRight = 6,
        kLineUp = 7,
        kCurve = 8,
        kClose = 9,
        kSideBearingAndWidth = 13,
        kEnd = 14,
        kMove = 21,
        kMoveRight = 22,
        kCurveFromUpright = 30,  // begins upright and ends level
        kCurveFromLevel = 31,
    };
    struct Step {
        int32_t x, y;
    };
    struct StepCommands {
        Command right, up, any;
    };

    Step to(platform::Point p) {
        const Step end{rounded(p.x), rounded(p.y)}, from = std::exchange(at_, end);
        return {saturated<int32_t>(int64_t(end.x) - from.x), saturated<int32_t>(int64_t(end.y) - from.y)};
    }
    void step(platform::Point p, StepCommands commands) {
        const Step s = to(p);
        if (s.x == 0)
            write({s.y}, commands.up);
        else if (s.y == 0)
            write({s.x}, commands.right);
        else
            write({s.x, s.y}, commands.any);
    }
    void curve(platform::Point control1, platform::Point control2, platform::Point end) {
        const Step a = to(control1), b = to(control2), c = to(end);
        if (a.y == 0 && c.x == 0)
            write({a.x, b.x, b.y, c.y}, kCurveFromLevel);
        else if (a.x == 0 && c.y == 0)
            write({a.y, b.x, b.y, c.x}, kCurveFromUpright);
        else
            write({a.x, a.y, b.x, b.y, c.x, c.y}, kCurve);
    }
    void write(std::initializer_list<int32_t> numbers, Command command) {
        for (const int32_t number : numbers) file_.WriteCSEncodedNumber(number);
        file_.WriteByte(command);
    }

    CFontFileStream& file_;
    Step at_;
};

std::string now() {
    const std::time_t time = std::time(nullptr);
    char text[40];
    std::strftime(text, sizeof text, "%-H:%M %-d-%-m-%Y", std::localtime(&time));
    return text;
}

platform::Rect box_of(const Type1Font& font) {
    platform::Path all = font.missing;
    for (const Type1Font::Character& c : font.characters) all.add(c.outline);
    return all.bounds();
}

void write_header(PSText& text, const Type1Font& font) {
    text.line("%!FontType1-1.1:", font.name, ps_comment(font.version));
    text.line("%%CreationDate:", now());
    if (!font.copyright.empty()) text.line("%%Copyright:", ps_comment(font.copyright));
    text.line("11 dict begin");
    text.line("/FontInfo 5 dict dup begin").line("/ItalicAngle 0 def").line("/FSType 1 def").line("end def");
    text.line("/FontName /" + font.name, "def").line("/PaintType 0 def").line("/FontType 1 def");
    // Four decimals are too few for this.
    const std::string unit = std::to_string(1e6 / font.units_per_em) + "e-6";
    text.line("/FontMatrix [" + unit, "0 0", unit, "0 0] def");
    text.line("/Encoding 256 array").line("0 1 255 {1 index exch /.notdef put} for");
    for (const Type1Font::Character& c : font.characters) text.line("dup", c.code, "/" + c.name, "put");
    text.line("readonly def");
    const platform::Rect box = box_of(font);
    text.line("/FontBBox {" + std::to_string(rounded(box.left)), rounded(box.top), rounded(box.right),
              std::to_string(rounded(box.bottom)) + "} def");
    text.line("currentdict end").line("currentfile eexec");
}

void write_characters(CFontFileStream& file, const Type1Font& font) {
    const auto write = [&file](std::string_view name, const platform::Path& outline, double advance) {
        file.SetMode(CFontFileStream::kCharString);
        CharString(file, outline, advance);
        file.CloseAndWriteCharString(name);
    };
    write(".notdef", font.missing, font.missing_advance);
    std::unordered_set<std::string_view> written{".notdef"};
    for (const Type1Font::Character& c : font.characters)
        if (written.insert(c.name).second) write(c.name, c.outline, c.advance);
}

}  // namespace

std::string WriteType1Font(const Type1Font& font) {
    PSText header;
    write_header(header, font);
    std::string program = header.str();
    CFontFileStream file(program);
    file.SetMode(CFontFileStream::kEncrypted);
    file.WriteString("GGGG");  // four bytes that readers skip
    file.WriteString(
        "dup /Private 6 dict dup begin\n"
        "/RD {string currentfile exch readstring pop} executeonly def\n"
        "/ND {noaccess def} executeonly def\n"
        "/NP {noaccess put} executeonly def\n"
        "/BlueValues [] def\n"
        "/MinFeature {16 16} def\n"
        "/password 5839 def\n"  // every font's, by the format
        "2 index /CharStrings " +
        std::to_string(font.characters.size() + 1) + " dict dup begin\n");
    write_characters(file, font);
    file.WriteString(
        "end\nend\nreadonly put\nnoaccess put\ndup /FontName get exch definefont pop\n"
        "mark currentfile closefile\n");
    file.SetMode(CFontFileStream::kPlain);
    program += '\n';
    constexpr int kZeros = 512, kLine = 64;
    for (int i = 0; i < kZeros / kLine; ++i) program += std::string(kLine, '0') + '\n';
    return program += "cleartomark\n";
}
