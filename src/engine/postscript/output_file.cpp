#include "engine/postscript/output_file.h"

#include <cmath>
#include <utility>

#include "engine/graphics/contexts/canvas_context.h"
#include "engine/postscript/context.h"
#include "engine/postscript/page.h"
#include "engine/postscript/prologue.h"

namespace {

void write_comments(PSText& text, const PSFileInfo& info) {
    text.line("%!PS-Adobe-2.0" + std::string(info.eps_flags ? " EPSF-1.2" : ""));
    const auto comment = [&text](std::string_view key, const std::string& value) {
        if (!value.empty()) text.line(key, ps_comment(value));
    };
    comment("%%Title:", info.title);
    comment("%%Creator:", info.creator);
    comment("%%For:", info.recipient);
    comment("%%CreationDate:", info.creation_date);
    text.line("%%Pages:", info.sheets);
    if (info.box && info.sheets == 1) {
        const platform::Rect& r = *info.box;
        text.line("%%BoundingBox:", std::floor(r.left), std::floor(r.top), std::ceil(r.right),
                  std::ceil(r.bottom));
        text.line("%%HiResBoundingBox:", r.left, r.top, r.right, r.bottom);
    }
    text.line("%%DocumentFonts: (atend)").line("%%EndComments");
}

void write_setup(PSText& text, const PSFileInfo& info) {
    if (!info.eps_flags) {
        text.line("%%BeginSetup");
        text.line("<< /PageSize [", info.paper_width, info.paper_length, "] >> setpagedevice");
        if (info.manual_feed) text.line("statusdict begin /manualfeed true def end");
        text.line("%%EndSetup");
    } else if (info.eps_flags & kEPSSetup) {
        text.line("%%BeginSetup").line("%%IncludeFont: (atend)").line("TamsorDict /initialize get exec");
        text.line("%%FontEncodingTable: (atend)").line("%%EndSetup");
    }
}

}  // namespace

PSOutFile::PSOutFile() = default;

PSOutFile::~PSOutFile() {
    if (page_) PostScriptContext().SetPage(nullptr);
}

std::error_code PSOutFile::create_psf(const platform::FilePath& file, const PSFileInfo& info) {
    error_ = replacement_.begin(file);
    if (!error_) error_ = file_.open(replacement_.path(), platform::OpenMode::kRewrite);
    is_eps_ = info.eps_flags != 0;
    fonts_.emplace(info.embed_fonts);
    PSText text;
    write_comments(text, info);
    const KCPostScriptPrologue prologue(is_eps_ ? KCPostScriptPrologue::kEPSFile
                                                : KCPostScriptPrologue::kFile);
    text.line("%%BeginProlog").raw(prologue.GetPrologueString()).line("%%EndProlog");
    write_setup(text, info);
    write(text.str());
    return error_;
}

void PSOutFile::write(const std::string& text) {
    if (!error_) error_ = file_.write(size_, text.data(), text.size());
    if (!error_) size_ += int64_t(text.size());
}

void PSOutFile::start_psp() {
    page_ = std::make_unique<PSPage>(*fonts_);
    PostScriptContext().SetPage(page_.get());
}

bool PSOutFile::end_psp(int16_t number, const psPageInfo& info) {
    PostScriptContext().SetPage(nullptr);
    const std::unique_ptr<PSPage> page = std::move(page_);
    const int tiles = is_eps_ ? 1 : info.tiles();
    for (int tile = 0; tile < tiles; ++tile)
        write_sheet(*page, number, is_eps_ ? PSMove() : doTransformationPS(info, tile));
    return !error_;
}

// Each sheet has all that it needs, so that other programs can take it out.
void PSOutFile::write_sheet(const PSPage& page, int16_t number, const PSMove& move) {
    PSText text;
    text.line("%%Page:", number, ++sheets_).line("TamsorDict begin").line("save /TmxState exch def");
    page.write_fonts(text);
    if (move.degrees != 0) text.line(move.degrees, "rotate");
    if (move.dx != 0 || move.dy != 0) text.line(move.dx, move.dy, "translate");
    const EGraphicsContextHard& device = HardContext();
    text.line("72", device.dots_per_inch_x, "div 72", device.dots_per_inch_y, "div scale");
    text.line("newpath 0 setgray").raw(page.drawing.str());
    if (!is_eps_) text.line("showpage");
    write(text.line("TmxState restore").line("end").str());
}

std::error_code PSOutFile::close_psf() {
    PSText text;
    text.line("%%Trailer").line("%%Pages:", sheets_);
    std::string_view key = "%%DocumentFonts:";
    for (const auto& font : fonts_->all()) text.line(std::exchange(key, "%%+"), font->name());
    write(text.line("%%EOF").str());
    const std::error_code closed = file_.close();
    if (!error_) error_ = closed;
    if (!error_) error_ = replacement_.commit();
    return error_;
}
