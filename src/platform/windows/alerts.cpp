#include "platform/windows/alerts.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMessageBox>
#include <QPushButton>
#include <algorithm>
#include <cstdio>
#include <string_view>
#include <utility>

#include "platform/files/resources.h"
#include "platform/texts.h"
#include "platform/windows/auto_dismiss.h"
#include "platform/windows/main_window_inside.h"
#include "platform/windows/notice.h"
#include "platform/windows/windows_inside.h"

namespace platform {

namespace {

AlertAnswerer replacement;

int default_result(const Alert& alert) {
    if (alert.default_result != 0 || alert.buttons.empty()) return alert.default_result;
    return alert.buttons.front().result;
}

int cancel_result(const Alert& alert) {
    if (alert.cancel_result != 0 || alert.buttons.size() != 1) return alert.cancel_result;
    return alert.buttons.front().result;
}

QMessageBox::Icon icon_of(AlertKind kind) {
    switch (kind) {
        case AlertKind::kNote:
            return QMessageBox::Information;
        case AlertKind::kCaution:
            return QMessageBox::Warning;
        case AlertKind::kStop:
            return QMessageBox::Critical;
        case AlertKind::kPlain:
            break;
    }
    return QMessageBox::NoIcon;
}

// Fills the box and answers its buttons, in the order of the alert's.
std::vector<QPushButton*> fill_box(QMessageBox& box, const Alert& alert) {
    box.setWindowTitle(QApplication::applicationName());
    box.setTextFormat(Qt::PlainText);  // a file name may hold "<b>"
    box.setIcon(icon_of(alert.kind));
    box.setText(QString::fromStdString(alert.text));
    box.setInformativeText(QString::fromStdString(alert.explanation));
    std::vector<QPushButton*> buttons;
    for (const AlertButton& button : alert.buttons) {
        const bool cancels = button.result == cancel_result(alert) && alert.buttons.size() > 1;
        const auto role = cancels ? QMessageBox::RejectRole : QMessageBox::AcceptRole;
        buttons.push_back(box.addButton(QString::fromStdString(button.title), role));
        if (button.result == default_result(alert)) box.setDefaultButton(buttons.back());
        if (button.result == cancel_result(alert)) box.setEscapeButton(buttons.back());
    }
    return buttons;
}

// Whether Ctrl is held since before the box came: from Ctrl+Q, say. Asked of the desktop, since a window that
// comes or goes takes all keys as released.
class HeldCtrl : public QObject {
public:
    explicit HeldCtrl(QWidget& box) { box.installEventFilter(this); }
    explicit operator bool() const { return held_; }

protected:
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease) {
            const auto& key = *static_cast<const QKeyEvent*>(event);
            if (key.key() == Qt::Key_Control && !key.isAutoRepeat()) held_ = false;
        }
        return false;
    }

private:
    bool held_ = QGuiApplication::queryKeyboardModifiers() & Qt::ControlModifier;
};

void show_beside(const Alert& alert) {
    MainWindow* main = MainWindow::the();
    auto* const box = new QMessageBox(main ? &main->inside().window : nullptr);
    box->setAttribute(Qt::WA_DeleteOnClose);
    fill_box(*box, alert);
    box->setModal(false);
    stand_above(*box, alert.over);
    box->show();
}

int answer_unseen(const Alert& alert) {
    std::fprintf(stderr, "Alert: %s %s\n", alert.text.c_str(), alert.explanation.c_str());
    const int cancel = cancel_result(alert);
    return cancel != 0 ? cancel : default_result(alert);
}

}  // namespace

Alert alert(int32_t number, std::initializer_list<TextArgument> arguments) {
    std::vector<std::string_view> fields;
    for (std::string_view left = resource("alerts", number); !left.empty();) {
        fields.push_back(left.substr(0, left.find('\0')));
        left.remove_prefix(fields.back().size() + 1);
    }
    Alert alert;
    if (fields.size() < 6) return alert;
    alert.kind = static_cast<AlertKind>(fields[0][0] - '0');
    alert.default_result = fields[1][0] - '0';
    alert.cancel_result = fields[2][0] - '0';
    const std::string both = std::string(fields[3]) + '\0' + std::string(fields[4]);
    const std::string filled = arguments.size() ? fill_text(both, arguments) : both;
    alert.text = filled.substr(0, filled.find('\0'));
    alert.explanation = filled.substr(alert.text.size() + 1);
    alert.buttons.clear();
    for (size_t i = 5; i < fields.size(); ++i)
        alert.buttons.push_back({std::string(fields[i]), static_cast<int>(i) - 4});
    return alert;
}

int show_alert(const Alert& alert) {
    if (replacement) return replacement(alert);
    if (!somebody_can_answer()) return answer_unseen(alert);
    // What only tells something is always shown: it may be that a file wasn't saved.
    const size_t standing = alert.buttons.size() > 1 ? standing_answer() : 0;
    if (standing && standing <= alert.buttons.size()) return alert.buttons[standing - 1].result;
    if (alert.modeless && alert.buttons.size() == 1) {
        show_beside(alert);
        return default_result(alert);
    }
    Notice::hide_all();
    QMessageBox box;
    const std::vector<QPushButton*> buttons = fill_box(box, alert);
    HeldCtrl held_from_before(box);
    bool for_all = false;  // when the box has gone, nothing counts as held
    QObject::connect(&box, &QMessageBox::buttonClicked,
                     [&] { for_all = !held_from_before && answer_is_for_all(); });
    run_above(box, alert.over);
    const size_t pressed = std::ranges::find(buttons, box.clickedButton()) - buttons.begin();
    if (pressed == buttons.size()) return cancel_result(alert);
    if (for_all) let_answer_stand(int(pressed) + 1);
    return alert.buttons[pressed].result;
}

bool somebody_can_answer() {
    const QString display = QGuiApplication::platformName();
    return qApp && display != "offscreen" && display != "minimal";
}

void beep() { QApplication::beep(); }

AlertAnswerer replace_alerts(AlertAnswerer answerer) {
    return std::exchange(replacement, std::move(answerer));
}

AlertRecorder::AlertRecorder(std::vector<int> answers) : answers_(std::move(answers)) {
    before_ = replace_alerts([this](const Alert& alert) {
        alerts.push_back(alert);
        const size_t turn = alerts.size() - 1;
        return turn < answers_.size() ? answers_[turn] : default_result(alert);
    });
}

AlertRecorder::~AlertRecorder() { replace_alerts(std::move(before_)); }

bool save_alert_picture(const Alert& alert, const std::string& path) {
    QMessageBox box;
    fill_box(box, alert);
    box.show();
    return box.grab().save(QString::fromStdString(path), "PNG");
}

}  // namespace platform
