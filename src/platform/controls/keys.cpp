#include <QAbstractButton>
#include <QGroupBox>
#include <QLabel>
#include <algorithm>
#include <set>

#include "platform/controls/control_inside.h"
#include "platform/controls/form_inside.h"

namespace platform {

namespace {

// The words of an item that Alt and a letter can reach.
struct KeyWords {
    QString text;
    std::function<void(const QString&)> set;
};

KeyWords words_of(const Control& item) {
    QWidget* widget = &widget_of(item);
    if (auto* button = qobject_cast<QAbstractButton*>(widget))
        return {button->text(), [button](const QString& text) { button->setText(text); }};
    if (auto* label = qobject_cast<QLabel*>(widget); label && label->buddy())
        return {label->text(), [label](const QString& text) { label->setText(text); }};
    return {};
}

// The letter after a single "&", or nothing.
QChar key_of(const QString& text) {
    for (int i = 0; i + 1 < text.size(); ++i)
        if (text[i] == '&' && text[++i] != '&') return text[i].toLower();
    return {};
}

// Where a free letter stands, at the beginning of a word or anywhere; -1 when all are taken.
int place_for_key(const QString& text, const std::set<QChar>& taken, bool beginning) {
    for (int i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        if (c.unicode() > 127 || !c.isLetterOrNumber() || taken.contains(c.toLower())) continue;
        if (!beginning || i == 0 || text[i - 1].isSpace()) return i;
    }
    return -1;
}

}  // namespace

QString with_key_of(const QString& old_words, std::string_view words) {
    QString text = QString::fromStdString(show_ampersands(words));
    const QChar key = key_of(old_words);
    const qsizetype place = key.isNull() ? -1 : text.indexOf(key, 0, Qt::CaseInsensitive);
    return place < 0 ? text : text.insert(place, '&');
}

void give_keys(Form& form, const QWidget* page) {
    std::vector<const Control*> items;
    for (const auto& item : form.parts().items) {
        const auto hides = [&](const Form::Parts::Page& other) {
            return other.holder && other.holder != page && other.holder->isAncestorOf(&widget_of(*item));
        };
        if (!page || std::ranges::none_of(form.parts().added, hides)) items.push_back(item.get());
    }
    std::set<QChar> taken;
    for (const Control* item : items) taken.insert(key_of(words_of(*item).text));
    for (const bool beginning : {true, false}) {
        for (const Control* item : items) {
            if (item->kind() == ItemKind::button && (item->number() == 1 || item->number() == 2))
                continue;  // Return and Escape press them
            KeyWords words = words_of(*item);
            if (!words.set || !key_of(words.text).isNull()) continue;
            const int place = place_for_key(words.text, taken, beginning);
            if (place < 0) continue;
            taken.insert(words.text[place].toLower());
            words.set(words.text.insert(place, '&'));
        }
    }
}

}  // namespace platform
