#include "platform/clipboard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QPointer>
#include <memory>

#include "platform/drawing/canvas_inside.h"
#include "platform/drawing/images.h"

namespace platform {

namespace {

QString mime_of(const std::string& form) {
    const QString name = QString::fromStdString(form);
    return name.contains('/') ? name : "application/x-tamsor-quillet;form=" + name.toUtf8().toHex();
}

const QMimeData* contents() { return QGuiApplication::clipboard()->mimeData(); }

QPointer<QMimeData> ours;  // gone when another program puts something there

void put_on_clipboard(std::unique_ptr<QMimeData> data) {
    ours = data.get();
    QGuiApplication::clipboard()->setMimeData(data.release());
}

// The clipboard takes its data as a whole, so a new form comes with those that this program put before.
template <class Put>
void add(const Put& put) {
    auto data = std::make_unique<QMimeData>();
    if (ours && ours == contents()) {
        for (const QString& format : contents()->formats()) data->setData(format, contents()->data(format));
        if (contents()->hasImage()) data->setImageData(contents()->imageData());
    }
    put(*data);
    put_on_clipboard(std::move(data));
}

}  // namespace

void clear_clipboard() { put_on_clipboard(std::make_unique<QMimeData>()); }

void put_on_clipboard(const std::string& form, const std::string& bytes) {
    add([&](QMimeData& data) {
        if (form == kPlainText)
            data.setText(QString::fromStdString(bytes));
        else
            data.setData(mime_of(form), QByteArray::fromStdString(bytes));
    });
}

void put_on_clipboard(const Image& image) {
    add([&](QMimeData& data) { data.setImageData(picture_of(image)); });
}

bool clipboard_has(const std::string& form) {
    if (!contents()) return false;
    return form == kPlainText ? contents()->hasText() : contents()->hasFormat(mime_of(form));
}

std::optional<std::string> clipboard_data(const std::string& form) {
    if (!clipboard_has(form)) return {};
    if (form == kPlainText) return contents()->text().toStdString();
    return contents()->data(mime_of(form)).toStdString();
}

std::optional<Image> clipboard_image() {
    const QImage picture = contents() ? qvariant_cast<QImage>(contents()->imageData()) : QImage();
    if (picture.isNull()) return {};
    Image image(picture.width(), picture.height());
    if (image.empty()) return {};
    picture_of(image) = picture.convertToFormat(picture_of(image).format());
    return image;
}

}  // namespace platform
