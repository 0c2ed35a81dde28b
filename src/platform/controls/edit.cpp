#include "platform/controls/edit.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenu>
#include <QPlainTextEdit>
#include <QValidator>
#include <algorithm>

#include "platform/controls/control_inside.h"
#include "platform/controls/form_spec.h"
#include "platform/event.h"

namespace platform {

namespace {

constexpr int kUsualDigits = 24;

// Refuses as a whole what would make the text longer than its limit.
class Limit : public QValidator {
public:
    explicit Limit(const EditControl& control) : control_(control) {}
    mutable qsizetype accepted = 0;  // a text of the program's may be longer, and can be shortened

    State validate(QString& text, int&) const override {
        const int limit = control_.limit();
        if (limit > 0 && text.size() > limit && text.size() > accepted) return Invalid;
        accepted = text.size();
        return Acceptable;
    }

private:
    const EditControl& control_;
};

class LineWidget : public QLineEdit {
public:
    LineWidget(int digits, QWidget* parent) : QLineEdit(parent), digits_(digits) {
        setSizePolicy(digits ? QSizePolicy::Fixed : QSizePolicy::Expanding, QSizePolicy::Fixed);
    }

    QSize sizeHint() const override {
        const QSize hint = QLineEdit::sizeHint();
        const int frame = hint.height() - fontMetrics().height() + 10;
        return {digits_wide(*this, digits_ ? digits_ : kUsualDigits) + frame, hint.height()};
    }

private:
    int digits_;
};

class LineControl : public EditControl {
public:
    LineControl(std::unique_ptr<Inside> inside, int limit) : EditControl(std::move(inside)) {
        set_limit(limit);
        edit().setValidator(&refusing_);
        QObject::connect(&edit(), &QLineEdit::textEdited, [this] { report(*this, Act::typed); });
        QObject::connect(&edit(), &QLineEdit::inputRejected, [] { QApplication::beep(); });
        edit().setContextMenuPolicy(Qt::CustomContextMenu);
        QObject::connect(&edit(), &QWidget::customContextMenuRequested, [this](QPoint at) { show_menu(at); });
    }

    bool one_line() const override { return true; }
    void set_alignment(Alignment alignment) override {
        constexpr Qt::AlignmentFlag kFlags[] = {Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight};
        edit().setAlignment(kFlags[int(alignment)]);
    }

    std::string text() const override { return edit().text().toStdString(); }
    void set_text(const std::string& text) override {
        const QString shown = QString::fromStdString(text);
        refusing_.accepted = shown.size();
        edit().setText(shown);
    }

    Selection selection() const override {
        if (edit().hasSelectedText()) return {edit().selectionStart(), edit().selectionEnd()};
        return {edit().cursorPosition(), edit().cursorPosition()};
    }
    void select(Selection wanted) override {
        const int size = int(edit().text().size());
        const int start = std::clamp(wanted.start, 0, size);
        edit().setSelection(start, std::clamp(wanted.end, start, size) - start);
    }

    void cut() override { edit().cut(); }
    void copy() override { edit().copy(); }
    void paste() override { edit().paste(); }

private:
    void show_menu(QPoint at) {
        QMenu* menu = edit().createStandardContextMenu();
        menu->setAttribute(Qt::WA_DeleteOnClose);
        menu->addSeparator();
        for (const Offer& offer : offers ? offers() : std::vector<Offer>())
            menu->addAction(QString::fromStdString(show_ampersands(offer.title)), &edit(),
                            [field = &edit(), text = QString::fromStdString(offer.text)] {
                                field->selectAll();
                                field->insert(text);
                            });
        menu->popup(edit().mapToGlobal(at));
    }

    QLineEdit& edit() const { return static_cast<QLineEdit&>(widget_of(*this)); }
    Limit refusing_{*this};
};

class PageWidget : public QPlainTextEdit {
public:
    PageWidget(int lines, int digits, QWidget* parent)
        : QPlainTextEdit(parent), lines_(lines), digits_(digits) {}

    QSize sizeHint() const override {
        const int margin = 2 * int(document()->documentMargin()) + 2 * frameWidth();
        return {digits_wide(*this, digits_ ? digits_ : 2 * kUsualDigits),
                lines_ * fontMetrics().lineSpacing() + margin};
    }
    QSize minimumSizeHint() const override { return sizeHint(); }

private:
    int lines_, digits_;
};

class PageControl : public EditControl {
public:
    PageControl(std::unique_ptr<Inside> inside, int limit) : EditControl(std::move(inside)) {
        set_limit(limit);
        edit().setTabChangesFocus(true);
        QObject::connect(&edit(), &QPlainTextEdit::textChanged, [this] {
            if (setting_) return;
            if (refuse_too_long()) return;
            before_ = edit().toPlainText();
            report(*this, Act::typed);
        });
    }

    std::string text() const override { return edit().toPlainText().toStdString(); }
    void set_text(const std::string& text) override {
        setting_ = true;
        edit().setPlainText(before_ = QString::fromStdString(text));
        setting_ = false;
        if (!edit().isReadOnly()) edit().moveCursor(QTextCursor::End);  // a person goes on with it
    }

    Selection selection() const override {
        const QTextCursor cursor = edit().textCursor();
        return {cursor.selectionStart(), cursor.selectionEnd()};
    }
    void select(Selection wanted) override {
        const int size = int(before_.size());
        QTextCursor cursor = edit().textCursor();
        cursor.setPosition(std::clamp(wanted.start, 0, size));
        cursor.setPosition(std::clamp(wanted.end, std::clamp(wanted.start, 0, size), size),
                           QTextCursor::KeepAnchor);
        edit().setTextCursor(cursor);
    }

    void cut() override { edit().cut(); }
    void copy() override { edit().copy(); }
    void paste() override { edit().paste(); }
    bool keeps_return() const override { return !edit().isReadOnly(); }

private:
    bool refuse_too_long() {
        const QString text = edit().toPlainText();
        if (limit() == 0 || text.size() <= limit() || text.size() <= before_.size()) return false;
        QApplication::beep();
        setting_ = true;
        put_back(text);
        setting_ = false;
        return true;
    }

    // Only what was typed last: an undo would take back all that was typed without a pause.
    void put_back(const QString& text) {
        const qsizetype start = std::ranges::mismatch(before_, text).in1 - before_.begin();
        qsizetype end = before_.size(), longer = text.size() - end;
        while (end > start && before_[end - 1] == text[end - 1 + longer]) --end;
        QTextCursor cursor(edit().document());
        cursor.joinPreviousEditBlock();
        cursor.setPosition(int(start));
        cursor.setPosition(int(end + longer), QTextCursor::KeepAnchor);
        cursor.insertText(before_.sliced(start, end - start));
        cursor.endEditBlock();
    }

    QPlainTextEdit& edit() const { return static_cast<QPlainTextEdit&>(widget_of(*this)); }
    QString before_;
    bool setting_ = false;
};

}  // namespace

void EditControl::type(const Event& key) {
    constexpr std::pair<uint16_t, Qt::Key> kEditingKeys[] = {
        {kBackspaceKey, Qt::Key_Backspace}, {kDeleteKey, Qt::Key_Delete}, {kLeftKey, Qt::Key_Left},
        {kRightKey, Qt::Key_Right},         {kHomeKey, Qt::Key_Home},     {kEndKey, Qt::Key_End}};
    const auto editing = std::ranges::find(kEditingKeys, key.key, &std::pair<uint16_t, Qt::Key>::first);
    const bool types = editing == std::end(kEditingKeys);
    QKeyEvent event(QEvent::KeyPress, types ? Qt::Key_unknown : editing->second,
                    key.shift() ? Qt::ShiftModifier : Qt::NoModifier,
                    types ? QString::fromUcs4(&key.character, 1) : QString());
    static_cast<QObject&>(widget_of(*this)).event(&event);  // past the form, which has seen it
}

std::unique_ptr<Control> make_edit(const MakerOrder& order) {
    const int lines = order.spec.says("lines", 1), digits = order.spec.says("width", 0);
    const int limit = order.spec.says("limit", 0);
    std::unique_ptr<EditControl> control;
    if (lines > 1)
        control = std::make_unique<PageControl>(
            order.inside(ItemKind::edit, new PageWidget(lines, digits, &order.parent)), limit);
    else
        control = std::make_unique<LineControl>(
            order.inside(ItemKind::edit, new LineWidget(digits, &order.parent)), limit);
    control->set_text(order.spec.text);
    widget_of(*control).setProperty("readOnly", bool(order.spec.says("locked", 0)));
    return control;
}

}  // namespace platform
