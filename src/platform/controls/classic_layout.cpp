#include <QFontMetrics>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <algorithm>

#include "platform/controls/classic_dialog.h"
#include "platform/controls/control_inside.h"
#include "platform/controls/form_inside.h"

namespace platform {

namespace {

// What such dialogs were drawn for: the width of a digit, the heights of a line, a button and a field.
constexpr double kDigit = 7, kLine = 16, kButton = 20, kField = 22;
constexpr double kFieldFrame = 3;  // a field's frame lies outside of its place

// As large as the desktop's letters and buttons need it.
struct Scale {
    double x, y;

    explicit Scale(QWidget& holder) {
        const QFontMetrics letters(holder.font());
        const QPushButton button("OK", &holder);
        const QLineEdit field(&holder);
        x = std::max(1.0, letters.horizontalAdvance('0') / kDigit);
        y = std::max({1.0, letters.height() / kLine, button.sizeHint().height() / kButton,
                      field.sizeHint().height() / kField});
    }
    QRect operator()(const Rect& place) const {
        return QRectF(place.left * x, place.top * y, place.width() * x, place.height() * y).toAlignedRect();
    }
};

void set_letters(QWidget& widget, const ClassicItem::Letters& letters) {
    QFont font = widget.font();
    if (!letters.family.empty()) font.setFamily(QString::fromStdString(letters.family));
    if (letters.size > 0) font.setPixelSize(letters.size);
    font.setBold(letters.bold);
    font.setItalic(letters.italic);
    widget.setFont(font);
}

}  // namespace

void place_items(Form& form, const ClassicDialog& dialog, QWidget& holder, int16_t after) {
    const Scale scale(holder);
    QRect around = scale({0, 0, dialog.width, dialog.height});
    for (const ClassicItem& item : dialog.items) {
        ItemSpec spec = item.spec;
        spec.number = ++after;
        Rect place = item.place;
        if (spec.kind == "edit") {
            place = {place.left - kFieldFrame, place.top - kFieldFrame, place.right + kFieldFrame,
                     place.bottom + kFieldFrame};
            const int lines = int(item.place.height() / kLine);
            if (lines > 1) spec.more.emplace_back("lines", std::to_string(lines));
        }
        if (item.place.height() >= item.place.width()) spec.more.emplace_back("upright", "1");
        Control& control = *form.parts().items.emplace_back(make_control(form, spec, holder));
        if (item.most > item.least) control.set_range(item.least, item.most);
        if (item.value) control.set_value(item.value);
        QWidget& widget = widget_of(control);
        watch(form, widget);
        if (control.kind() == ItemKind::group)
            widget.lower();  // what it frames may stand before it in the list
        if (item.letters) set_letters(widget, *item.letters);
        if (auto* words = qobject_cast<QLabel*>(&widget)) {
            words->setWordWrap(true);
            words->setAlignment(Qt::AlignLeft | Qt::AlignTop);
        }
        widget.setGeometry(scale(place));
        around |= widget.geometry();
    }
    holder.setMinimumSize(around.right() + 1, around.bottom() + 1);
}

}  // namespace platform
