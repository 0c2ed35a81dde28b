#include "platform/controls/control.h"

#include <QAccessible>
#include <QFontMetrics>
#include <QTextDocument>
#include <ranges>

#include "platform/controls/control_inside.h"
#include "platform/controls/form.h"
#include "platform/controls/form_inside.h"
#include "platform/controls/form_spec.h"
#include "platform/drawing/canvas_inside.h"
#include "platform/drawing/fonts_inside.h"
#include "platform/drawing/images.h"
#include "platform/files/resources.h"
#include "platform/windows/spoken.h"
#include "platform/windows/view_inside.h"

namespace platform {

Control::Control(std::unique_ptr<Inside> inside) : inside_(std::move(inside)) {}

Control::~Control() {
    // The widget may be in the middle of telling what was done to it.
    if (!inside_->widget) return;
    inside_->widget->blockSignals(true);
    // Else the toolkit would hand the keys on, among items that are going.
    if (QWidget* focused = inside_->widget->focusWidget()) focused->clearFocus();
    inside_->widget->hide();
    inside_->widget->deleteLater();
}

ItemKind Control::kind() const { return inside_->kind; }
int16_t Control::number() const { return inside_->number; }
Form& Control::form() const { return inside_->form; }

void Control::set_font(const Font& font) {
    QFont letters(QString::fromStdString(font.family()));
    letters.setPixelSize(std::max(qRound(font.size()), 1));
    letters.setBold(font.face().font.bold());
    letters.setItalic(font.face().font.italic());
    widget_of(*this).setFont(letters);
}

void Control::set_hint(const std::string& hint) {
    widget_of(*this).setToolTip(hint.empty() ? QString()
                                             : Qt::convertFromPlainText(QString::fromStdString(hint)));
    const std::string name(inside_->spec.says("name"));
    // Also where it is the name, which screen readers then leave out: without it they would hear the markup.
    if (kind() != ItemKind::popup && kind() != ItemKind::label) return set_spoken_value(*this, hint);
    // The toolkit calls these by what they show.
    set_spoken_value(*this, name.empty() || hint.empty() ? name + hint : name + ": " + hint);
}

void set_spoken_value(const Control& item, const std::string& words) {
    widget_of(item).setAccessibleDescription(QString::fromStdString(words));
}

bool Control::enabled() const { return widget_of(*this).isEnabled(); }
void Control::set_enabled(bool enabled) { widget_of(*this).setEnabled(enabled); }
bool Control::visible() const { return widget_of(*this).isVisibleTo(platform::widget_of(form())); }

void Control::set_visible(bool visible) {
    widget_of(*this).setVisible(visible);
    if (visible && inside_->label) inside_->label->setBuddy(&widget_of(*this));
}

Rect Control::bounds() const {
    const QWidget& widget = widget_of(*this);
    const QPoint corner = widget.mapTo(platform::widget_of(form()), QPoint(0, 0));
    return {double(corner.x()), double(corner.y()), double(corner.x() + widget.width()),
            double(corner.y() + widget.height())};
}

void Control::invalidate() {
    widget_of(*this).update();
    for (QWidget* part : widget_of(*this).findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) part->update();
}

void Control::paint_now() { widget_of(*this).repaint(); }

bool Control::takes_focus() const { return widget_of(*this).focusPolicy() != Qt::NoFocus; }
void Control::set_takes_focus(bool takes) {
    widget_of(*this).setFocusPolicy(takes ? Qt::StrongFocus : Qt::NoFocus);
}

bool Control::has_focus() const { return form().focused() == this; }
bool Control::take_focus() { return move_focus(form(), this); }

std::string Control::name() const {
    if (const QString given = widget_of(*this).accessibleName(); !given.isEmpty()) return given.toStdString();
    if (const std::string_view given = inside_->spec.says("name"); !given.empty()) return std::string(given);
    QAccessibleInterface* told = QAccessible::queryAccessibleInterface(&widget_of(*this));
    return told ? told->text(QAccessible::Name).toStdString() : std::string();
}

void report(const Control& control, Act act) {
    if (control.form().on_act) control.form().on_act(const_cast<Control&>(control), act);
}

QImage named_picture(std::string_view name) {
    const std::string_view file = resource("icons/" + std::string(name));
    const std::optional<Image> image = Image::decode(std::as_bytes(std::span(file)));
    return image ? picture_of(*image) : QImage();
}

std::vector<std::string> entries_of(const ItemSpec& spec) {
    std::vector<std::string> entries;
    for (const auto entry : std::views::split(spec.says("entries"), '\n'))
        entries.emplace_back(entry.begin(), entry.end());
    return entries;
}

int digits_wide(const QWidget& widget, int digits) {
    return QFontMetrics(widget.font()).horizontalAdvance('0') * digits;
}

}  // namespace platform
