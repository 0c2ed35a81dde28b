#include "platform/drawing/tiff_resolution.h"

#include <tiffio.h>

#include <QIODevice>
#include <cstdint>
#include <memory>

namespace platform {

namespace {

QIODevice& device(thandle_t handle) { return *static_cast<QIODevice*>(handle); }

tmsize_t tiff_read(thandle_t file, void* to, tmsize_t count) {
    return device(file).read(static_cast<char*>(to), count);
}
tmsize_t tiff_refuse_to_write(thandle_t, void*, tmsize_t) { return -1; }
toff_t tiff_seek(thandle_t file, toff_t offset, int from) {
    const qint64 start = from == SEEK_CUR ? device(file).pos() : from == SEEK_END ? device(file).size() : 0;
    const qint64 to = start + qint64(offset);
    return to <= device(file).size() && device(file).seek(to) ? toff_t(to) : toff_t(-1);
}
int tiff_leave_open(thandle_t) { return 0; }
toff_t tiff_size(thandle_t file) { return toff_t(device(file).size()); }

}  // namespace

std::optional<DotsPerInch> tiff_resolution(QIODevice& file) {
    constexpr float kCentimetresInInch = 2.54f;
    TIFFSetWarningHandler(nullptr);
    TIFFSetErrorHandler(nullptr);
    const std::unique_ptr<TIFF, void (*)(TIFF*)> tiff(
        TIFFClientOpen("", "rm", &file, tiff_read, tiff_refuse_to_write, tiff_seek, tiff_leave_open,
                       tiff_size, nullptr, nullptr),
        TIFFClose);
    float across = 0, down = 0;
    uint16_t unit = RESUNIT_NONE;
    if (!tiff || !TIFFGetField(tiff.get(), TIFFTAG_XRESOLUTION, &across) ||
        !TIFFGetField(tiff.get(), TIFFTAG_YRESOLUTION, &down) ||
        !TIFFGetFieldDefaulted(tiff.get(), TIFFTAG_RESOLUTIONUNIT, &unit) || unit == RESUNIT_NONE ||
        !(across > 0) || !(down > 0))
        return {};
    const float scale = unit == RESUNIT_CENTIMETER ? kCentimetresInInch : 1;
    return DotsPerInch{across * scale, down * scale};
}

}  // namespace platform
