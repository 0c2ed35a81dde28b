#include "app/dialogs/items/pictures.h"

#include <algorithm>

#include "app/dialogs/items/items.h"
#include "app/dialogs/record.h"
#include "platform/controls/control.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/images.h"
#include "platform/files/resources.h"

namespace {

platform::Image load_picture(int16_t number) {
    for (const char* ending : {".svg", ".png"}) {
        const std::string_view file = platform::resource("icons/picture-" + std::to_string(number) + ending);
        if (file.data())
            return platform::Image::decode(std::as_bytes(std::span(file))).value_or(platform::Image());
    }
    return {};
}

}  // namespace

void SetDlgItemPictID(EDLG dialog, int16_t item, int16_t picture) {
    if (platform::Control* control = GetDlgItem(dialog, item)) control->set_picture(load_picture(picture));
}

void PlotPICT(platform::Canvas& canvas, int16_t picture, const EHRECT& rect) {
    const platform::Image image = load_picture(picture);
    if (image.empty()) return;
    const double scale = std::min(double(rect.right - rect.left) / image.width(),
                                  double(rect.bottom - rect.top) / image.height());
    const double left = (double(rect.left + rect.right) - scale * image.width()) / 2;
    const double top = (double(rect.top + rect.bottom) - scale * image.height()) / 2;
    canvas.image(image, {left, top, left + scale * image.width(), top + scale * image.height()});
}
