#include "support/pictures.h"

#include <cstdlib>
#include <stdexcept>

#include "engine/files/references/xfile.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/store/tables/graphics.h"
#include "platform/child_process.h"

namespace support {

platform::FilePath write_tiff(const platform::FilePath& path, platform::Color color, int width, int height) {
    platform::Image image(width, height);
    image.fill(color);
    const std::vector<std::byte> bytes = image.encode("tif");
    platform::replace_file(path, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    return path;
}

platform::FilePath write_eps(const platform::FilePath& path, const std::string& program, int width,
                             int height) {
    platform::replace_file(path, "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 " + std::to_string(width) +
                                     " " + std::to_string(height) + "\n%%EndComments\n" + program +
                                     "\nshowpage\n%%EOF\n");
    return path;
}

std::string pict(int width, int height, const std::string& color) {
    std::string dots = "P3 " + std::to_string(width) + " " + std::to_string(height) + " 255\n";
    for (int i = 0; i < width * height; ++i) dots += color + "\n";
    const auto file =
        platform::run_child({.command = {"ppmtopict"}, .input = std::as_bytes(std::span(dots))});
    return file ? std::string(reinterpret_cast<const char*>(file->data()), file->size()) : "";
}

GraphicID place_picture(GraphicID id, const platform::FilePath& path, TGRAPHIC record, bool embed) {
    ORVENAFILE file;
    file.SetFSSpec(path);
    record.embedNumber = embed ? CreateGraphic(file) : uint16_t(0);
    XFile reference(XFile::kNotStored, true, record.embedNumber, EFILE_READ, 0, 0, &file, kGraphicFiles);
    reference.SaveRecord(false, false);
    record.fileRef = uint16_t(reference.descriptor());
    if (!record.displayType) record.displayType = kGraphicOnOnePage, record.firstPage = id.cmper;
    if (!record.leftAlign) record.leftAlign = kNewGraphicAlignment;
    if (!CreateRecord(id, record)) throw std::runtime_error("no room for the picture");
    return id;
}

int dots_of(const platform::Image& image, platform::Color color) {
    const auto near = [](uint8_t a, uint8_t b) { return std::abs(a - b) <= 2; };
    int count = 0;
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x) {
            const platform::Color dot = image.dot(x, y);
            count += near(dot.red, color.red) && near(dot.green, color.green) && near(dot.blue, color.blue);
        }
    return count;
}

}  // namespace support
