#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <system_error>

#include "engine/postscript/fonts/page_fonts.h"
#include "engine/postscript/placement.h"
#include "platform/files/files.h"
#include "platform/geometry.h"

struct PSPage;
class PSText;

enum EPSFlag : uint16_t {
    kEPS = 4,       // any flag makes the file one picture, to be placed in another document
    kEPSSetup = 8,  // with a section for those who look for fonts there
};

// What a file of PostScript says of itself.
struct PSFileInfo {
    std::string title = {}, creator = {}, recipient = {}, creation_date = {};
    int32_t sheets = 1;
    std::optional<platform::Rect> box = {};  // of its only sheet, in points, y upwards
    uint16_t eps_flags = 0;                  // EPSFlag
    bool manual_feed = false;
    bool embed_fonts = true;
    double paper_width = 612, paper_length = 792;  // points
};

// PostScript on its way into a file. Between start_psp and end_psp, all that PScontext() draws is the page.
// The old file stays until close_psf has put the new one in its place; without that nothing of it is left.
class PSOutFile {
public:
    PSOutFile();
    ~PSOutFile();
    PSOutFile(const PSOutFile&) = delete;
    PSOutFile& operator=(const PSOutFile&) = delete;

    std::error_code create_psf(const platform::FilePath& file, const PSFileInfo& info);
    void start_psp();
    // Writes a sheet for each tile of the page. False when nothing more can be written.
    bool end_psp(int16_t page, const psPageInfo& info);
    std::error_code close_psf();

    std::error_code error() const { return error_; }  // the first one; the rest isn't written
    int64_t size() const { return size_; }

private:
    void write(const std::string& text);
    void write_sheet(const PSPage& page, int16_t number, const PSMove& move);

    platform::Replacement replacement_;
    platform::File file_;
    std::error_code error_;
    int64_t size_ = 0;
    int32_t sheets_ = 0;
    bool is_eps_ = false;
    std::optional<PSFonts> fonts_;
    std::unique_ptr<PSPage> page_;
};
