#include "platform/controls/form.h"

#include <QEvent>
#include <QMouseEvent>
#include <algorithm>

#include "platform/controls/classic_dialog.h"
#include "platform/controls/control_inside.h"
#include "platform/controls/edit.h"
#include "platform/controls/form_inside.h"
#include "platform/controls/form_spec.h"
#include "platform/controls/radio.h"
#include "platform/event_inside.h"
#include "platform/event_loop.h"
#include "platform/files/resources.h"
#include "platform/web.h"
#include "platform/windows/view_inside.h"

namespace platform {

namespace {

std::vector<Form*> forms;  // all that live
uint32_t last_ticket = 0;

// The item that this widget is or belongs to.
Control* item_of(const Form& form, const QObject* widget) {
    for (const QObject* at = widget; at && at != widget_of(form); at = at->parent())
        for (const auto& item : form.parts().items)
            if (&widget_of(*item) == at) return item.get();
    return nullptr;
}

void note_focus(Form& form, Control* to) {
    Control* from = std::exchange(form.parts().focused, to);
    widget_of(form)->setFocusProxy(to ? &widget_of(*to) : nullptr);  // for when the window gets the keys
    if (from != to && form.on_focus) form.on_focus(from, to);
    auto* edit = dynamic_cast<EditControl*>(form.parts().focused);
    if (edit && edit != from && edit->on_focus) edit->on_focus();
}

class FormWidget : public QWidget {
public:
    explicit FormWidget(Form& form) : form_(form) {}

protected:
    bool eventFilter(QObject* target, QEvent* event) override {
        if (event->type() == QEvent::FocusIn) follow_focus(item_of(form_, target));
        const QWidget& widget = static_cast<const QWidget&>(*target);
        if (event->type() == QEvent::MouseButtonPress) return tell_press(widget);
        // The open list of a popup is a window of its own, and keeps its keys.
        if (event->type() != QEvent::KeyPress || window()->focusWidget() != &widget) return false;
        if (static_cast<QKeyEvent*>(event)->key() == Qt::Key_F1 && form_.show_help()) return true;
        const auto* edit = dynamic_cast<EditControl*>(form_.focused());
        if (const auto own = edit ? edit->on_key : nullptr; own && own(event_at_hand())) return true;
        return form_.on_key && form_.on_key(event_at_hand());
    }

    bool focusNextPrevChild(bool next) override {
        Control* to = form_.neighbour(form_.focused(), !next);
        return to && to->take_focus();
    }
    // The form as a whole got the keys, and remembers no item that had them.
    void focusInEvent(QFocusEvent*) override {
        if (Control* first = form_.focused() ? nullptr : form_.first()) first->take_focus();
    }
    void keyPressEvent(QKeyEvent* event) override {
        event->setAccepted(!form_.focused() && form_.on_key && form_.on_key(event_at_hand()));
    }
    void resizeEvent(QResizeEvent*) override {
        if (form_.on_resize) form_.on_resize(width(), height());
    }
    void mousePressEvent(QMouseEvent* event) override {
        if (form_.on_mouse) form_.on_mouse(event_at_hand());
        event->accept();
    }
    void wheelEvent(QWheelEvent* event) override {
        if (!form_.on_wheel) return event->ignore();
        const QPoint place = event->position().toPoint();
        // A touch pad turns it by parts of a notch.
        for (notches_ += event_at_hand().wheel_down; std::abs(notches_) >= 1;) {
            const bool down = notches_ > 0;
            notches_ -= down ? 1 : -1;
            form_.on_wheel(item_of(form_, childAt(place)), down);
        }
    }
    void showEvent(QShowEvent* event) override {
        if (!event->spontaneous() && form_.on_show) form_.on_show(true);
    }
    void hideEvent(QHideEvent* event) override {
        if (!event->spontaneous() && form_.on_show) form_.on_show(false);
    }

private:
    // Once, though the press be passed on to the widgets around.
    bool tell_press(const QWidget& widget) {
        Event press = event_at_hand();
        press.point = form_.from_screen(press.screen);
        if (!form_.on_press || childAt(QPointF(press.point.x, press.point.y).toPoint()) != &widget)
            return false;
        Control* item = item_of(form_, &widget);
        return item && item->enabled() && form_.on_press(*item, press);
    }

    // A click gave an item the keys.
    void follow_focus(Control* to) {
        Control* from = form_.focused();
        if (!to || to == from) return;
        if (form_.may_move_focus && !form_.may_move_focus(from, to)) {
            post([back = from ? QPointer(&widget_of(*from)) : QPointer<QWidget>()] {
                if (back) back->setFocus();
            });
            return;
        }
        note_focus(form_, to);
    }

    Form& form_;
    double notches_ = 0;
};

bool can_have_keys(const Control& item) { return item.takes_focus() && item.enabled() && item.visible(); }

// The Tab key stops once in a group of radio buttons.
bool is_stop(const Form& form, const Control& item) {
    const auto* radio = dynamic_cast<const RadioControl*>(&item);
    if (!radio || radio->value()) return true;
    return std::ranges::none_of(form.parts().items, [&](const auto& other) {
        const auto* same = dynamic_cast<const RadioControl*>(other.get());
        return same && same->group() == radio->group() && same->value() && can_have_keys(*same);
    });
}

void append_rows(Form& form, const FormSpec& spec) {
    auto* holder = new QWidget;
    form.parts().pages->addWidget(holder);
    form.parts().added.push_back({form.item_count(), holder, spec.help});
    lay_out(form, spec, *holder, form.item_count());
    give_keys(form);
}

// Whether a plug-in has it only so.
bool is_classic(std::string_view family, int16_t number) {
    return added_resource(family, number).data() && !added_resource("dialogs", number).data();
}

void append_items(Form& form, const ClassicDialog& items) {
    auto* holder = new QWidget;
    form.parts().pages->addWidget(holder);
    form.parts().added.push_back({form.item_count(), holder, {}});
    place_items(form, items, *holder, form.item_count());
    give_keys(form);
}

void remove_page(Form& form, int16_t after) {
    Form::Parts& parts = form.parts();
    const auto page = std::ranges::find(parts.added, after, &Form::Parts::Page::after);
    if (page == parts.added.end()) return;
    QWidget* holder = page->holder;
    parts.added.erase(page);
    const auto goes = [holder](const Control* item) {
        return item && holder->isAncestorOf(&widget_of(*item));
    };
    if (goes(parts.focused)) parts.focused = nullptr;
    std::erase_if(parts.items, [&](const auto& item) { return goes(item.get()); });
    parts.stack->removeWidget(holder);
    holder->hide();
    holder->deleteLater();
}

}  // namespace

void watch(Form& form, QWidget& widget) {
    QWidget* form_widget = widget_of(form);
    widget.installEventFilter(form_widget);
    for (QWidget* child : widget.findChildren<QWidget*>()) child->installEventFilter(form_widget);
}

bool move_focus(Form& form, Control* to) {
    Control* from = form.focused();
    if (to && !can_have_keys(*to)) return false;
    if (to && to != from && form.may_move_focus && !form.may_move_focus(from, to)) return false;
    const QPointer<QWidget> widget = to ? &widget_of(*to) : nullptr;
    if (to != from) note_focus(form, to);
    auto* edit = dynamic_cast<EditControl*>(to);
    if (edit && to != from && edit->one_line()) edit->select_all();
    if (form.focused() != to) return false;  // whoever was told has moved them on
    if (widget)
        widget->setFocus(Qt::TabFocusReason);
    else if (from)
        widget_of(*from).clearFocus();
    return true;
}

Form::Form() : View(std::make_unique<Inside>()), parts_(std::make_unique<Parts>()) {
    inside().widget = new FormWidget(*this);
    parts_->ticket = ++last_ticket;
    forms.push_back(this);
}

Form::~Form() {
    std::erase(forms, this);
    on_act = {}, on_key = {}, on_focus = {}, may_move_focus = {}, on_press = {}, on_mouse = {}, on_wheel = {},
    on_show = {}, on_resize = {};
    parts_->focused = nullptr;
    parts_->items.clear();
}

std::unique_ptr<Form> Form::read(int16_t dialog) {
    std::unique_ptr<Form> form(new Form);
    if (is_classic("DLOG", dialog)) {
        const std::optional<ClassicDialog> classic = read_classic_dialog(dialog);
        if (!classic) return nullptr;
        form->parts_->title = classic->title;
        auto* rows = new QVBoxLayout(widget_of(*form));
        rows->setContentsMargins(0, 0, 0, 0);
        rows->addLayout(form->parts_->pages = new QVBoxLayout);
        append_items(*form, *classic);
        return form;
    }
    const std::optional<FormSpec> spec = read_form_spec(dialog);
    if (!spec) return nullptr;
    form->parts_->title = spec->title;
    form->parts_->help = spec->help;
    form->parts_->menus = spec->menus;
    lay_out(*form, *spec, *widget_of(*form), 0);
    give_keys(*form);
    return form;
}

std::unique_ptr<Form> Form::field_in(View& view, const Rect& place) {
    std::unique_ptr<Form> form(new Form);
    QWidget& widget = *widget_of(*form);
    widget.setParent(widget_of(view));
    ItemSpec spec;
    spec.kind = "edit";
    spec.number = 1;
    QWidget& field = widget_of(*form->parts_->items.emplace_back(make_control(*form, spec, widget)));
    watch(*form, field);
    field.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    (new QVBoxLayout(&widget))->setContentsMargins(0, 0, 0, 0);
    widget.layout()->addWidget(&field);
    form->move_to(place);
    widget.show();
    return form;
}

void Form::move_to(const Rect& place) {
    widget_of(*this)->setGeometry(QRectF(place.left, place.top, place.width(), place.height()).toRect());
}

uint32_t Form::ticket() const { return parts_->ticket; }

Form* Form::find(uint32_t ticket) {
    for (Form* form : forms)
        if (form->ticket() == ticket) return form;
    return nullptr;
}

void Form::retire() { std::erase(forms, this); }

const std::string& Form::title() const { return parts_->title; }
const std::vector<int16_t>& Form::menus() const { return parts_->menus; }

void Form::set_font(const Font& font) {
    for (const auto& item : parts_->items) item->set_font(font);
}

Control* Form::item(int16_t number) const {
    if (number <= 0) return nullptr;
    for (const auto& item : parts_->items)
        if (item->number() == number) return item.get();
    return nullptr;
}

int16_t Form::item_count() const {
    int16_t last = 0;
    for (const auto& item : parts_->items) last = std::max(last, item->number());
    return last;
}

bool Form::append(int16_t dialog) {
    if (is_classic("DITL", dialog)) {
        const std::optional<ClassicDialog> classic = read_classic_items(dialog);
        if (classic) append_items(*this, *classic);
        return classic.has_value();
    }
    const std::optional<FormSpec> spec = read_form_spec(dialog);
    if (!spec) return false;
    append_rows(*this, *spec);
    return true;
}

Control* Form::append_copy(const Control& model) {
    using enum ItemKind;
    for (const ItemKind kind : {drawn, group, popup, list, table, tabs})
        if (model.kind() == kind) return nullptr;
    FormSpec spec;
    spec.rows.emplace_back(model.inside().spec).number = 1;
    append_rows(*this, spec);
    Control* copy = item(item_count());
    copy->set_text(model.text());
    copy->set_range(model.least(), model.most());
    copy->set_value(model.value());
    const QWidget& from = widget_of(model);
    QWidget& to = widget_of(*copy);
    to.setFont(from.font());
    to.setToolTip(from.toolTip());
    to.setAccessibleDescription(from.accessibleDescription());
    to.setAccessibleName(QString::fromStdString(model.name()));
    return copy;
}

void Form::shorten(int16_t last) {
    const auto goes = [&](const Control& item) {
        if (item.number()) return item.number() > last;
        return std::ranges::any_of(parts_->added, [&](const Parts::Page& page) {
            return page.after >= last && page.holder && page.holder->isAncestorOf(&widget_of(item));
        });
    };
    if (parts_->focused && goes(*parts_->focused)) parts_->focused = nullptr;
    std::erase_if(parts_->items, [&](const auto& item) { return goes(*item); });
    std::erase_if(parts_->added, [&](const Parts::Page& page) {
        if (page.after < last) return false;
        if (page.holder) page.holder->hide(), page.holder->deleteLater();
        return true;
    });
}

std::optional<int16_t> Form::put_page(int16_t dialog, int16_t after) {
    const std::optional<FormSpec> spec = read_form_spec(dialog);
    if (!spec) return {};
    if (!parts_->stack) parts_->pages->addLayout(parts_->stack = new QStackedLayout);
    remove_page(*this, after);
    auto* holder = new QWidget;
    parts_->stack->addWidget(holder);
    parts_->added.push_back({after, holder, spec->help});

    auto& items = parts_->items;
    const size_t first = items.size();
    lay_out(*this, *spec, *holder, after);
    int16_t last = after;
    for (size_t i = first; i < items.size(); ++i) last = std::max(last, items[i]->number());
    // Tab reaches them where they are seen.
    std::rotate(items.begin() + std::min(parts_->items_before_pages, first), items.begin() + first,
                items.end());
    give_keys(*this, holder);
    return int16_t(last - after);
}

void Form::show_page(int16_t after) {
    const auto page = std::ranges::find(parts_->added, after, &Parts::Page::after);
    if (page != parts_->added.end() && parts_->stack) parts_->stack->setCurrentWidget(page->holder);
}

bool Form::show_help() const {
    for (const Parts::Page& page : parts_->added)
        if (page.holder && !page.holder->isHidden() && OpenHelpItem(page.help)) return true;
    return OpenHelpItem(parts_->help);
}

std::string title_of_dialog(int16_t dialog) { return read_form_spec(dialog).value_or(FormSpec()).title; }

Control* Form::focused() const { return parts_->focused; }
void Form::drop_focus() { move_focus(*this, nullptr); }

Control* Form::neighbour(const Control* from, bool backwards) const {
    const auto& items = parts_->items;
    const int count = int(items.size());
    const auto found = std::ranges::find(items, from, [](const auto& item) { return item.get(); });
    int at = found != items.end() ? int(found - items.begin()) : backwards ? 0 : count - 1;
    for (int i = 0; i < count; ++i) {
        at = (at + (backwards ? count - 1 : 1)) % count;
        Control* item = items[at].get();
        if (item != from && can_have_keys(*item) && is_stop(*this, *item)) return item;
    }
    return nullptr;
}

Control* Form::first() const {
    Control* button = nullptr;
    for (const auto& item : parts_->items) {
        if (!can_have_keys(*item) || !is_stop(*this, *item)) continue;
        if (item->kind() != ItemKind::button) return item.get();
        if (!button || item->is_default()) button = item.get();
    }
    return button;
}

}  // namespace platform
